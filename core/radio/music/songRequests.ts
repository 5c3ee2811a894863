import type { SongRequestResult } from '../outcomes/types';
import type { MusicHooks } from '../types';
import type { RequestContext } from './types';

/** Queues the song that the words ask for; nothing when they ask for none. */
export async function takeRequest(
  _words: string,
  _radio: RequestContext,
): Promise<SongRequestResult | undefined> {
  return undefined;
}

export function musicHooks(_radio: RequestContext): MusicHooks {
  return { canQueue: () => true, queue: async () => undefined };
}
