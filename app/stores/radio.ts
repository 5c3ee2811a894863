import type { RadioState } from '@/core/radio';
import { createStore } from '@/core/state';

/** The radio as it is before its engine has loaded. */
export const radioStore = createStore<RadioState>(() => ({
  onAir: false,
  phase: 'off',
  nextBreakIn: 0,
}));
