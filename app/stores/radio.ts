import type { RadioState } from '@/core/radio';
import { createStore } from '@/core/state';

/** The radio as it is before its engine has loaded. */
export const radioStore = createStore<RadioState>(() => ({
  onAir: false,
  phase: 'off',
  nextBreakIn: 0,
}));

/** The engine comes after the first screen: nothing can be on air before it. */
export async function startRadio(): Promise<() => void> {
  const { radio } = await import('@/core/radio');
  radioStore.setState(radio.state, true);
  return radio.on('state', (state) => radioStore.setState(state, true));
}
