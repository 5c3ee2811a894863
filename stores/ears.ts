import { useEffect, useState } from 'react';
import { useAsync } from '@/components';
import { chosenEars, getKv, type SttProvider, watchQuery } from '@/core/db';
import { chooseEars, hasPhoneRecognizer, sttEarsKey } from '@/core/voice';
import { useMyDeviceId } from './devices';
import { providersStore } from './providers';
import { settingsStore } from './settings';

/** The listener's choice for this device: `choicePhone`, a provider's id, or nothing. */
export function useEarsChoice(): string | undefined {
  const me = useMyDeviceId();
  const linked = settingsStore(({ settings }) => chosenEars(settings.deviceChoices, me));
  const [own, setOwn] = useState<string>();
  useEffect(() => {
    if (me) return;
    return watchQuery(
      () => getKv<string>(sttEarsKey),
      (record) => setOwn(record?.value || undefined),
    );
  }, [me]);
  return me ? linked : own;
}

interface EarsHere {
  /** What turns the listener's speech into text, where this device does not do it itself. */
  provider?: SttProvider;
  /** Whether this device could do it itself; unknown for a moment. */
  recognizer?: boolean;
}

/** What a call from this device listens with. */
export function useEars(): EarsHere {
  const choice = useEarsChoice();
  const me = useMyDeviceId();
  const providers = providersStore((state) => state.stt);
  const recognizer = useAsync(() => hasPhoneRecognizer().catch(() => false), []).data;
  if (recognizer === undefined) return {};
  const pick = chooseEars({ choice, providers, recognizer, me });
  return { recognizer, ...(pick.kind === 'stt' && { provider: pick.provider }) };
}
