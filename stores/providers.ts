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
import { createStore } from '@/core/flow';

const operations = { saveBrain, removeBrain, saveVoice, removeVoice, saveStt, removeStt };

export type ProvidersState = typeof operations & {
  brains: Brain[];
  voices: VoiceProvider[];
  stt: SttProvider[];
  /** True once all of them are read. */
  ready: boolean;
};

export const providersStore = createStore<ProvidersState>(() => ({
  brains: [],
  voices: [],
  stt: [],
  ready: false,
  ...operations,
}));

/** Read together: a new host takes its voice as soon as the providers are ready. */
export const startProviders = (): (() => void) =>
  watchQuery(
    async () => ({
      brains: await listBrains(),
      voices: await listVoiceProviders(),
      stt: await listSttProviders(),
    }),
    (providers) => providersStore.setState({ ...providers, ready: true }),
  );
