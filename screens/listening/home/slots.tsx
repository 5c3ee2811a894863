import type { SttProvider } from '@/core/db';

/**
 * What other rooms will put on Home. Each slot is one import away:
 * `export { HomeYourList } from '../list/homeYourList';`
 */
const Nothing = () => null;

/** What the hosts keep track of for the listener, and an action of theirs that waits for a yes. */
export const HomeYourList = Nothing;

interface Ears {
  /** What understands the listener's speech, where this device does not do it itself. */
  provider?: SttProvider;
  /** Whether this device could do it itself. */
  recognizer?: boolean;
}

const unknown: Ears = {};
export const useEars = (): Ears => unknown;
