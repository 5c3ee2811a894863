import { placedOn } from '@/core/brains';
import { choicePhone, type SttProvider } from '@/core/db';
import { speechRecognitionKind } from '@/core/platform';

/** What this device listens with while it is not linked; the settings know of linked ones. */
export const sttEarsKey = 'stt:ears';

/** Whether this device understands speech by itself. */
export const hasPhoneRecognizer = async (): Promise<boolean> =>
  (await speechRecognitionKind()) !== 'none';

/** What listens on a device: its own recognizer, if it has one, or a speech server. */
export type EarsPick = { kind: 'phone' } | { kind: 'stt'; provider: SttProvider };

interface EarsQuestion {
  /** `choicePhone`, a provider's id, or nothing for what fits best. */
  choice?: string;
  providers: readonly SttProvider[];
  /** Whether the device understands speech by itself. */
  recognizer: boolean;
  /** The device's id, once it is linked. */
  me?: string;
}

export function chooseEars({ choice, providers, recognizer, me }: EarsQuestion): EarsPick {
  if (choice === choicePhone) return { kind: 'phone' };
  const chosen = choice && providers.find(({ id }) => id === choice);
  if (chosen) return { kind: 'stt', provider: chosen };
  if (recognizer) return { kind: 'phone' };
  const placeOf = (provider: SttProvider) => placedOn('stt', provider)?.deviceId;
  const provider =
    (me && providers.find((each) => placeOf(each) === me)) ||
    providers.find((each) => !placeOf(each)) ||
    providers[0];
  return provider ? { kind: 'stt', provider } : { kind: 'phone' };
}
