import { getSettings } from '@/core/db';
import { markInboxUsed, pollInbox } from '@/core/headsup';
import type { FocusOutcome } from '../outcomes/types';
import { readSongWords } from './parseSong';
import { requestByWords } from './songRequests';
import type { AppMusicRequest } from './types';

/** Takes the song request that the listener's AI app left, if any. */
export async function appSongRequest(
  avoid?: string,
  handleFocus?: (words: string) => Promise<FocusOutcome | undefined>,
): Promise<AppMusicRequest | undefined> {
  const { connections } = await getSettings();
  const items = await pollInbox(connections.aiApps?.enabled !== false);
  const item = items.find(({ kind }) => kind === 'song_request');
  if (!item) return undefined;
  // At once: a request that fails is not tried again at every break.
  await markInboxUsed([item.id]);
  const { text } = item;
  const focus = await handleFocus?.(text).catch(() => undefined);
  if (focus) return { focus };
  const result = await requestByWords(readSongWords(`play ${text}`), avoid);
  return { request: result.found ? result : { ...result, query: text } };
}
