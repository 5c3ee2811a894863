import type { FocusOutcome } from '../outcomes/types';
import type { AppMusicRequest } from './types';

/** Takes the song request that the listener's AI app left, if any. */
export async function appSongRequest(
  _avoid?: string,
  _handleFocus?: (words: string) => Promise<FocusOutcome | undefined>,
): Promise<AppMusicRequest | undefined> {
  return undefined;
}
