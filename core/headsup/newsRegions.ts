import type { ConnectionSettings, Place, Station } from '@/core/db';

export interface NewsFeed {
  name: string;
  url: string;
}

export interface NewsRegion {
  id: string;
  label: string;
  feeds: NewsFeed[];
}

const bbcWorld = { name: 'BBC World', url: 'https://feeds.bbci.co.uk/news/world/rss.xml' };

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

const tableFeeds = new Map(
  newsRegions.flatMap(({ feeds }) => feeds.map(({ name, url }) => [url, name] as const)),
);

/** The name of a feed of the table. */
export const tableFeedName = (url: string): string | undefined => tableFeeds.get(url);

export function feedName(url: string): string {
  const host = URL.canParse(url) ? new URL(url).host.replace(/^www\./, '') : url;
  return tableFeedName(url) ?? host;
}

type Bounds = [south: number, north: number, west: number, east: number];

const inside = ({ lat, lon }: Place, [south, north, west, east]: Bounds) =>
  lat >= south && lat <= north && lon >= west && lon <= east;

/** Rough boxes, each without the corner that belongs to a neighbour; the first match counts. */
const places: readonly [region: string, bounds: Bounds, except?: Bounds][] = [
  ['au', [-44, -10, 112, 154]],
  ['nz', [-47.5, -34, 166, 179]],
  ['in', [6, 36, 68, 97.5], [23.5, 37, 60, 75.5]],
  ['ie', [51.3, 55.5, -10.7, -6], [54.000001, 90, -8.199999, 180]],
  ['uk', [49.9, 61, -8.2, 1.8], [51.3, 55.5, -10.7, -6.3]],
];

const regionOfPlace = (place: Place) =>
  places.find(
    ([, bounds, except]) => inside(place, bounds) && !(except && inside(place, except)),
  )?.[0];

const cities = (names: string) => names.trim().split(/\s+/).join('|');

const zones: readonly [region: string, zone: RegExp][] = [
  [
    'us',
    new RegExp(
      `^(?:America/(?:${cities(`
        New_York Chicago Denver Los_Angeles Phoenix Anchorage Adak Boise Detroit Indiana/.+
        Kentucky/.+ North_Dakota/.+ Menominee Metlakatla Nome Sitka Yakutat Juneau Indianapolis
        Louisville`)})|Pacific/Honolulu|US/.+)$`,
    ),
  ],
  [
    'ca',
    new RegExp(
      `^(?:America/(?:${cities(`
        Toronto Vancouver Edmonton Winnipeg Halifax St_Johns Regina Moncton Glace_Bay Goose_Bay
        Whitehorse Dawson Dawson_Creek Yellowknife Iqaluit Rankin_Inlet Resolute Cambridge_Bay
        Inuvik Swift_Current Creston Fort_Nelson Atikokan Blanc-Sablon Nipigon Thunder_Bay
        Rainy_River Pangnirtung Montreal`)})|Canada/.+)$`,
    ),
  ],
  ['uk', /^(?:Europe\/(?:London|Belfast|Guernsey|Jersey|Isle_of_Man)|GB)$/],
  ['ie', /^(?:Europe\/Dublin|Eire)$/],
  ['au', /^Australia\/.+$/],
  ['nz', /^(?:Pacific\/(?:Auckland|Chatham)|NZ)$/],
  ['in', /^Asia\/(?:Kolkata|Calcutta)$/],
];

export const regionFromTimeZone = (timeZone: string | undefined): string | undefined =>
  zones.find(([, zone]) => zone.test(timeZone ?? ''))?.[0];

const countries: Record<string, string> = { GB: 'uk' };

function regionOfLocale(locale: string): string | undefined {
  const country = /[-_]([a-z]{2})(?![a-z\d])/i.exec(locale)?.[1]?.toUpperCase() ?? '';
  const id = countries[country] ?? country.toLowerCase();
  return id && newsRegion(id)?.id;
}

export interface LocaleInfo {
  place?: Place;
  timeZone?: string;
  locales?: readonly string[];
}

export function localeInfo(): Pick<LocaleInfo, 'timeZone' | 'locales'> {
  const { languages, language } = globalThis.navigator ?? {};
  return {
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    locales: languages?.length ? languages : language ? [language] : [],
  };
}

export function guessNewsRegion({ place, timeZone, locales = [] }: LocaleInfo): string {
  return (
    (place && regionOfPlace(place)) ??
    regionFromTimeZone(timeZone) ??
    locales.map(regionOfLocale).find(Boolean) ??
    'world'
  );
}

export interface NewsSettings {
  enabled: boolean;
  region: string;
  /** The listener chose feeds of their own. */
  custom: boolean;
  /** Addresses. */
  feeds: string[];
}

export function newsSettings(news: ConnectionSettings['news'], info: LocaleInfo): NewsSettings {
  const region = newsRegion(news?.region)?.id ?? guessNewsRegion(info);
  const own = news?.feeds ?? [];
  return {
    enabled: news?.enabled !== false,
    region,
    custom: own.length > 0,
    feeds: own.length > 0 ? own : (newsRegion(region)?.feeds ?? []).map(({ url }) => url),
  };
}

export const stationFeeds = (
  station: Pick<Station, 'newsFeeds'>,
  settings: Pick<NewsSettings, 'feeds'>,
): string[] => (station.newsFeeds.length > 0 ? station.newsFeeds : settings.feeds);
