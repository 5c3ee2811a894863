import type { SttProvider } from '@/core/db';

/** What other rooms will put on Home. */

interface Ears {
  /** What understands the listener's speech, where this device does not do it itself. */
  provider?: SttProvider;
  /** Whether this device could do it itself. */
  recognizer?: boolean;
}

const unknown: Ears = {};
export const useEars = (): Ears => unknown;
