import { createEmitter } from '@/core/flow';
import type { AccountSync } from '../types';

/** An app whose records stay on this device. */
export const accountSync: AccountSync = {
  state: { status: 'off' },
  on: createEmitter<never>().on,
  start() {},
  stop: async () => {},
  flush: async () => true,
  syncNow: async () => {},
  chooseJoin: async () => {},
  holdsAccountData: async () => false,
};
