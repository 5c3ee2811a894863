import { type DevicesState, devicesManager } from '@/core/devices';
import { sessionStore } from '@/stores';

/** For a moment after the start nobody knows yet whether somebody is signed in. */
export function useDevicesState(): DevicesState {
  const state = devicesManager.store();
  const isStarting = sessionStore(({ ready, session }) => !ready || session !== undefined);
  return state.phase === 'signed-out' && isStarting ? { ...state, phase: 'loading' } : state;
}
