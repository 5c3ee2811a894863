/*
 * Fills the gaps in the listener's saved news choices and picks the feeds for a station. The
 * station's own feeds come first, then the listener's, then those of the region.
 */
import type { ConnectionSettings, Station } from '@/core/db';
import { newsRegion } from './newsRegions';
import { guessNewsRegion, type LocaleInfo } from './regionGuess';

export interface NewsSettings {
  enabled: boolean;
  region: string;
  /** The listener chose feeds of their own. */
  custom: boolean;
  /** Addresses. */
  feeds: string[];
}

export function newsSettings(news: ConnectionSettings['news'], info: LocaleInfo): NewsSettings {
  // A saved region that the table doesn't have counts as none, and the guess decides.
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
