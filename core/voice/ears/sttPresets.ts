/*
 * Lists the speech servers a listener can start from, with the default model for each kind of
 * provider. The same defaults serve transcribe when a provider's own model is blank, so a change
 * here reaches those providers too.
 */
import type { SttProvider } from '@/core/db';
import { openAiBase } from '../presets';

export interface SttPreset {
  id: string;
  name: string;
  kind: SttProvider['kind'];
  /**
   * Holds the version path as well: transcribe adds only audio/transcriptions to a provider's
   * address.
   */
  baseUrl: string;
  model: string;
  keyRequired: boolean;
  /** Where the listener gets a key. */
  keyUrl?: string;
  note: string;
}

/** The model of a provider that names none. */
export const defaultSttModels: Record<SttProvider['kind'], string> = {
  openai: 'gpt-transcribe',
  'openai-compatible': 'whisper-1',
};

/**
 * The entries read defaultSttModels while the module loads, so that table has to stay above.
 */
export const sttPresets: readonly SttPreset[] = [
  {
    id: 'speaches',
    name: 'Speaches',
    kind: 'openai-compatible',
    baseUrl: 'http://localhost:8000/v1',
    model: 'Systran/faster-whisper-small',
    keyRequired: false,
    note: 'Free and local (faster-whisper). Download the model in Speaches first.',
  },
  {
    id: 'localai',
    name: 'LocalAI',
    kind: 'openai-compatible',
    baseUrl: 'http://localhost:8080/v1',
    model: defaultSttModels['openai-compatible'],
    keyRequired: false,
    note: 'Free and local (whisper.cpp and other engines).',
  },
  {
    id: 'openai',
    name: 'OpenAI',
    kind: 'openai',
    baseUrl: openAiBase,
    model: defaultSttModels.openai,
    keyRequired: true,
    keyUrl: 'https://platform.openai.com/api-keys',
    note: 'Accurate in many languages, in the cloud.',
  },
  {
    id: 'custom',
    name: 'Other server',
    kind: 'openai-compatible',
    baseUrl: '',
    model: defaultSttModels['openai-compatible'],
    keyRequired: false,
    note: 'Any OpenAI-compatible server with /v1/audio/transcriptions.',
  },
];

/**
 * An id that is missing or unknown gives undefined. The first match wins, so ids must be unique.
 */
export const findSttPreset = (id: string | undefined): SttPreset | undefined =>
  sttPresets.find((preset) => preset.id === id);
