/*
 * Mirrors three database lists into one store, which also carries the functions that save and
 * remove their entries. Each list has a watch of its own, so one can fill or change without the
 * others.
 */
import {
  type Brain,
  listBrains,
  listSttProviders,
  listVoiceProviders,
  removeBrain,
  removeStt,
  removeVoice,
  type SttProvider,
  saveBrain,
  saveStt,
  saveVoice,
  type VoiceProvider,
  watchQuery,
} from '@/core/db';
import { createStore } from '@/core/state';

const operations = { saveBrain, removeBrain, saveVoice, removeVoice, saveStt, removeStt };

export type ProvidersState = typeof operations & {
  brains: Brain[];
  voices: VoiceProvider[];
  stt: SttProvider[];
  /** True once the brains are read. */
  ready: boolean;
};

export const providersStore = createStore<ProvidersState>(() => ({
  brains: [],
  voices: [],
  stt: [],
  ready: false,
  ...operations,
}));

export function startProviders(): () => void {
  // `ready` comes with the brains alone: `voices` and `stt` may still be empty then.
  const watches = [
    watchQuery(listBrains, (brains) => providersStore.setState({ brains, ready: true })),
    watchQuery(listVoiceProviders, (voices) => providersStore.setState({ voices })),
    watchQuery(listSttProviders, (stt) => providersStore.setState({ stt })),
  ];
  return () => {
    for (const stop of watches) stop();
  };
}
