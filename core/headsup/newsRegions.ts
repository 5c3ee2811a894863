/**
 * Holds the table of regions with their default news feeds and answers lookups by region id or
 * feed address. The map from address to name is built once from that table, so a feed added there
 * gets its name without a second entry. An address outside the table is named by its host.
 */
export interface NewsFeed {
  name: string;
  url: string;
}

/**
 * Saved settings and region guesses are matched by id. After a renamed id, a stored choice would
 * no longer be found and a guess would take its place.
 */
export interface NewsRegion {
  id: string;
  label: string;
  feeds: NewsFeed[];
}

/**
 * Shared by two regions, so its address has the same name in both.
 */
const bbcWorld = { name: 'BBC World', url: 'https://feeds.bbci.co.uk/news/world/rss.xml' };

/**
 * Ids are lower case because the guess from a locale looks up a lower-cased country code. 'world'
 * is the guess of last resort and has to stay.
 */
export const newsRegions: readonly NewsRegion[] = [
  {
    id: 'us',
    label: 'United States',
    feeds: [
      { name: 'NPR News', url: 'https://feeds.npr.org/1001/rss.xml' },
      { name: 'PBS NewsHour', url: 'https://www.pbs.org/newshour/feeds/rss/headlines' },
      { name: 'CBS News', url: 'https://www.cbsnews.com/latest/rss/main' },
    ],
  },
  {
    id: 'uk',
    label: 'United Kingdom',
    feeds: [
      { name: 'BBC News', url: 'https://feeds.bbci.co.uk/news/rss.xml' },
      { name: 'Sky News', url: 'https://feeds.skynews.com/feeds/rss/home.xml' },
      { name: 'The Guardian', url: 'https://www.theguardian.com/uk/rss' },
    ],
  },
  {
    id: 'ca',
    label: 'Canada',
    feeds: [
      { name: 'CBC News', url: 'https://www.cbc.ca/webfeed/rss/rss-topstories' },
      { name: 'Global News', url: 'https://globalnews.ca/feed/' },
    ],
  },
  {
    id: 'au',
    label: 'Australia',
    feeds: [
      { name: 'ABC News', url: 'https://www.abc.net.au/news/feed/51120/rss.xml' },
      { name: 'Guardian Australia', url: 'https://www.theguardian.com/au/rss' },
    ],
  },
  {
    id: 'in',
    label: 'India',
    feeds: [
      { name: 'NDTV', url: 'https://feeds.feedburner.com/ndtvnews-top-stories' },
      {
        name: 'The Times of India',
        url: 'https://timesofindia.indiatimes.com/rssfeedstopstories.cms',
      },
    ],
  },
  {
    id: 'ie',
    label: 'Ireland',
    feeds: [
      { name: 'RTÉ News', url: 'https://www.rte.ie/feeds/rss/?index=/news/' },
      { name: 'TheJournal.ie', url: 'https://www.thejournal.ie/feed/' },
    ],
  },
  {
    id: 'nz',
    label: 'New Zealand',
    feeds: [{ name: 'RNZ News', url: 'https://www.rnz.co.nz/rss/national.xml' }, bbcWorld],
  },
  {
    id: 'world',
    label: 'World',
    feeds: [
      bbcWorld,
      { name: 'Al Jazeera', url: 'https://www.aljazeera.com/xml/rss/all.xml' },
      { name: 'DW News', url: 'https://rss.dw.com/rdf/rss-en-all' },
    ],
  },
];

export const newsRegion = (id: string | undefined): NewsRegion | undefined =>
  newsRegions.find((region) => region.id === id);

/**
 * Keyed by the exact address: another scheme or an added slash finds nothing here.
 */
const tableFeeds = new Map(
  newsRegions.flatMap(({ feeds }) => feeds.map(({ name, url }) => [url, name] as const)),
);

/** The name of a feed of the table. */
export const tableFeedName = (url: string): string | undefined => tableFeeds.get(url);

export function feedName(url: string): string {
  // Text that is no address would make the URL constructor throw, so it serves as its own name.
  const host = URL.canParse(url) ? new URL(url).host.replace(/^www\./, '') : url;
  return tableFeedName(url) ?? host;
}
