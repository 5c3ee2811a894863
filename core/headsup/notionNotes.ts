import { type NotionNote, notionCacheKey, notionClient } from '@/core/server';
import { cachedFetch } from './cachedFetch';
import { fromServer } from './readSource';

const maxAgeMs = 10 * 60_000;

/** What the pages say that the listener shared with the hosts. */
export async function notionNotes(now = Date.now(), { fresh = false } = {}): Promise<NotionNote[]> {
  const load = async () => (await fromServer(notionClient.context)).notes;
  return (await cachedFetch(notionCacheKey, fresh ? 0 : maxAgeMs, load, now)).value ?? [];
}
