import { createStore } from '@/core/flow';
import type { Director, RadioState } from '@/core/radio';

/** Before the radio's engine has loaded, nothing is on air. */
export const radioStore = createStore<RadioState>(() => ({
  onAir: false,
  phase: 'off',
  nextBreakIn: 0,
}));

let loading: Promise<Director> | undefined;

/** The radio's engine is large: it comes with the first one who needs it. */
export function loadRadio(): Promise<Director> {
  loading ??= import('./onDemand').then(
    ({ radio }) => {
      const follow = (state: RadioState) => radioStore.setState(state, true);
      follow(radio.state);
      radio.on('state', follow);
      return radio;
    },
    (error) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
}

/** Off air, also when a start is still under way. */
export async function stopRadio(): Promise<void> {
  (await loading)?.stop();
}
