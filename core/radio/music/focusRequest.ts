import type { Station } from '@/core/db';
import type { FocusOutcome } from '../outcomes/types';

export interface FocusRequestOptions {
  from?: 'listener' | 'app';
  /** Whether the device of a remote song's ref can be reached. */
  available?: (ref: string) => boolean;
  /** The words are known to ask for music. */
  intent?: boolean;
}

/** Does what words like "only play the album Coastlines" ask; nothing when they ask nothing of the kind. */
export async function handleFocusRequest(
  _words: string,
  _station: Station | undefined,
  _options: FocusRequestOptions = {},
): Promise<FocusOutcome | undefined> {
  return undefined;
}

/** The listener's answer to the hosts' offer; nothing when it is gone. */
export async function answerFocusOffer(
  _offerId: string,
  _yes: boolean,
): Promise<FocusOutcome | undefined> {
  return undefined;
}
