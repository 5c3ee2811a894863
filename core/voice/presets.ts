/*
 * Holds the catalogue of voice providers and the voices known without asking them. A preset
 * carries what is needed to set up a provider: its kind, address, model and first voice. The
 * service's own preset stands apart from the list of the others, and the lookup by id joins them.
 * Voice ids of local servers are turned into entries by their pattern.
 */
import type { VoiceProvider } from '@/core/db';

/** One voice that a provider offers. */
export interface VoiceEntry {
  id: string;
  name: string;
  provider?: string;
  /**
   * A code such as 'en-US'; absent when the source tells none.
   */
  language?: string;
  languages?: string[];
  gender?: 'female' | 'male' | 'neutral';
  /**
   * Either true or absent, never false.
   */
  premium?: true;
  /** Ids of the voices it takes the place of. */
  replaces?: string[];
  /** Speaks while this voice can't. */
  standIn?: { id: string; name: string };
}

export interface VoicePreset {
  id: string;
  name: string;
  /**
   * Also the key into defaultVoiceModels, so a new kind needs a model there before this compiles.
   */
  kind: VoiceProvider['kind'];
  /**
   * Empty in the service's preset and in the custom one, which have no fixed address.
   */
  baseUrl: string;
  model: string;
  keyRequired: boolean;
  /** Where the listener gets a key. */
  keyUrl?: string;
  /**
   * Belongs to this provider's own ids; empty where the preset suggests no voice.
   */
  defaultVoice: string;
  note?: string;
}

export const openAiBase = 'https://api.openai.com/v1';
/**
 * Has no version in it, unlike the OpenAI base: the listing of voices adds 'v1/voices' to this one
 * itself.
 */
export const elevenLabsBase = 'https://api.elevenlabs.io';

/** The model of a provider that names none. */
export const defaultVoiceModels: Record<VoiceProvider['kind'], string> = {
  tembrel: '',
  openai: 'gpt-4o-mini-tts',
  elevenlabs: 'eleven_flash_v2_5',
  'openai-compatible': 'tts-1',
};

/**
 * Not part of voicePresets, so code that goes through that list has to add it; findVoicePreset
 * does.
 */
export const serviceVoicePreset: VoicePreset = {
  id: 'tembrel',
  name: 'Tembrel Voices',
  kind: 'tembrel',
  baseUrl: '',
  model: '',
  keyRequired: false,
  defaultVoice: 'qwen-betty',
};

/** A speech server on this computer. */
const local = (
  id: string,
  name: string,
  port: number,
  defaultVoice = '',
  note?: string,
): VoicePreset => ({
  id,
  name,
  kind: 'openai-compatible',
  baseUrl: `http://localhost:${port}/v1`,
  model: id,
  keyRequired: false,
  defaultVoice,
  ...(note && { note }),
});

/**
 * Ids must be unique, here and against the service's preset, because the lookup returns the first
 * match.
 */
export const voicePresets: VoicePreset[] = [
  {
    id: 'openai',
    name: 'OpenAI',
    kind: 'openai',
    baseUrl: openAiBase,
    model: defaultVoiceModels.openai,
    keyRequired: true,
    keyUrl: 'https://platform.openai.com/api-keys',
    defaultVoice: 'coral',
    note: 'Natural voices that follow each host’s style.',
  },
  {
    id: 'elevenlabs',
    name: 'ElevenLabs',
    kind: 'elevenlabs',
    baseUrl: elevenLabsBase,
    model: defaultVoiceModels.elevenlabs,
    keyRequired: true,
    keyUrl: 'https://elevenlabs.io/app/settings/api-keys',
    defaultVoice: '',
    note: 'Studio voices, including your own cloned ones.',
  },
  local('kokoro', 'Kokoro', 8880, 'af_heart', 'Free, fast and local (Kokoro-FastAPI).'),
  local('chatterbox', 'Chatterbox', 8004, '', 'Expressive local voices.'),
  local('qwen3-tts', 'Qwen3-TTS', 8001),
  local('orpheus', 'Orpheus', 5005, 'tara'),
  {
    id: 'custom',
    name: 'Custom (OpenAI-compatible)',
    kind: 'openai-compatible',
    baseUrl: '',
    model: defaultVoiceModels['openai-compatible'],
    keyRequired: false,
    defaultVoice: '',
    note: 'Any server with /v1/audio/speech (openedai-speech, LocalAI ...).',
  },
];

/**
 * Searches the service's preset first. An unknown id gives undefined, which callers must handle.
 */
export const findVoicePreset = (id: string): VoicePreset | undefined =>
  [serviceVoicePreset, ...voicePresets].find((preset) => preset.id === id);

/** The voices of OpenAI's speech models. */
export const openAiVoices: VoiceEntry[] = (
  [
    ['Alloy', 'neutral'],
    ['Ash', 'male'],
    ['Ballad', 'male'],
    ['Coral', 'female'],
    ['Echo', 'male'],
    ['Fable', 'neutral'],
    ['Nova', 'female'],
    ['Onyx', 'male'],
    ['Sage', 'female'],
    ['Shimmer', 'female'],
    ['Verse', 'male'],
    ['Marin', 'female'],
    ['Cedar', 'male'],
  ] as const
).map(([name, gender]) => ({ id: name.toLowerCase(), name, gender }));

/**
 * The first letter of a voice id, as kokoroVoiceEntry reads it. A letter that isn't here still
 * gives a name and a gender, just no language.
 */
const kokoroLanguages: Record<string, string> = {
  a: 'en-US',
  b: 'en-GB',
  e: 'es',
  f: 'fr',
  h: 'hi',
  i: 'it',
  j: 'ja',
  p: 'pt-BR',
  z: 'zh',
};

/** Local servers name their voices like "af_heart": language, gender and name. */
export function kokoroVoiceEntry(id: string): VoiceEntry {
  // 'af_heart' gives the letter a, the gender f and the rest 'heart'. Without a match the empty
  // list leaves rest undefined, and the default keeps letter a string for the lookup below.
  const [, letter = '', gender, rest] = /^([a-z])([fm])_(.+)$/.exec(id) ?? [];
  // Any other id is a valid voice too, and is shown as it is.
  if (!rest) return { id, name: id };
  const language = kokoroLanguages[letter];
  return {
    id,
    name: rest.replaceAll('_', ' ').replace(/(^|\s)\S/g, (first) => first.toUpperCase()),
    gender: gender === 'f' ? 'female' : 'male',
    ...(language && { language }),
  };
}
