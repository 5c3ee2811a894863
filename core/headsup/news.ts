import { cachedFetch } from './cachedFetch';
import { type Headline, parseFeed } from './feed';
import { feedName, tableFeedName } from './newsRegions';
import { fetchFeedText } from './readSource';

const maxAgeMs = 30 * 60_000;
const perFeed = 6;
const maxHeadlines = 10;

/** More feeds than these are not read. */
export const maxFeeds = 6;

export const newsKey = (link: string): string => `news:${link}`;

async function readFeed(link: string, fresh: boolean): Promise<Headline[]> {
  const load = async () => {
    const text = await fetchFeedText(link);
    // An ordinary page has no headlines either, but the listener should hear why.
    if (!/<(?:rss|rdf:rdf|feed|channel|item|entry)[\s>]/i.test(text)) {
      throw new Error('That link does not give a news feed');
    }
    return parseFeed(text, feedName(link));
  };
  const { value = [] } = await cachedFetch(newsKey(link), fresh ? 0 : maxAgeMs, load);
  const source = tableFeedName(link);
  return value.slice(0, perFeed).map((headline) => (source ? { ...headline, source } : headline));
}

const newestFirst = (a: Headline, b: Headline) => (b.at ?? 0) - (a.at ?? 0);

/** Each feed's lead story first, so that one busy feed can't push the others out. */
export async function fetchNews(
  links: readonly string[],
  { fresh = false } = {},
): Promise<Headline[]> {
  const feeds = await Promise.all(links.slice(0, maxFeeds).map((link) => readFeed(link, fresh)));
  const leads = feeds.flatMap((feed) => feed.slice(0, 1)).sort(newestFirst);
  const others = feeds.flatMap((feed) => feed.slice(1)).sort(newestFirst);
  const byId = new Map<string, Headline>();
  for (const headline of [...leads, ...others])
    if (!byId.has(headline.id)) byId.set(headline.id, headline);
  return [...byId.values()].slice(0, maxHeadlines);
}
