/*
 * Gathers the voices a listener can pick from and brings them all into the form of VoiceEntry. The
 * provider decides the source: the device, the Tembrel server, a fixed list, ElevenLabs or a local
 * speech server. Answers from outside are read field by field. A failing local server gives way to
 * the usual OpenAI names, while failures of the Tembrel server or ElevenLabs reach the caller.
 */
import { withRoute } from '@/core/brains';
import type { VoiceProvider } from '@/core/db';
import {
  answerList,
  joinUrl,
  ProviderError,
  providerGetJson,
  type ServerVoice,
  serverClient,
  serverVoices,
} from '@/core/server';
import { deviceVoices } from './deviceSpeech';
import { kokoroVoiceEntry, openAiVoices, type VoiceEntry } from './presets';
import { bearer, usesServer, voiceBaseUrl } from './synthesize';

const elevenLabsTimeoutMs = 15_000;
const openAiTimeoutMs = 10_000;

/** The voices to choose from: of a provider, or of this device. */
export async function listVoices(provider: VoiceProvider | 'device'): Promise<VoiceEntry[]> {
  // The cast is needed because the type doesn't list this kind, though a stored record may have
  // it.
  if (provider === 'device' || (provider.kind as string) === 'device') return deviceVoices();
  // Comes before the checks of the kind, so a provider that goes through the server is listed
  // there whatever its kind.
  if (usesServer(provider)) return serverList(provider);
  if (provider.kind === 'openai') return openAiVoices;
  return provider.kind === 'elevenlabs' ? elevenLabsList(provider) : localList(provider);
}

/**
 * Makes each field optional and unknown, so that the compiler demands a check before a value is
 * used.
 */
type Loose<Type> = { [Key in keyof Type]?: unknown };

/**
 * Something other than a list gives undefined, and the caller then leaves the field out. Entries
 * that aren't strings are dropped: ['en', 1] becomes ['en'].
 */
const texts = (value: unknown): string[] | undefined =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : undefined;

async function serverList(provider: VoiceProvider): Promise<VoiceEntry[]> {
  if (!serverClient.available) throw new ProviderError('Your Tembrel server is not reachable');
  const { voices } = await serverVoices.voices(provider.id, provider);
  return voices.map(readServerVoice);
}

/**
 * Copies known fields only. A check that fails spreads a falsy value, which adds nothing, so an
 * optional field is absent instead of undefined. An empty replaces is left out, an empty languages
 * is kept.
 */
function readServerVoice(voice: ServerVoice & Loose<VoiceEntry>): VoiceEntry {
  const { id, name, language, gender, premium } = voice;
  const languages = texts(voice.languages);
  const replaces = texts(voice.replaces);
  const standIn = voice.standIn as Loose<NonNullable<VoiceEntry['standIn']>> | null | undefined;
  return {
    id,
    name,
    ...(typeof voice.provider === 'string' && { provider: voice.provider }),
    ...(language && { language }),
    ...(languages && { languages }),
    ...((gender === 'female' || gender === 'male' || gender === 'neutral') && { gender }),
    ...(premium === true && { premium }),
    ...(replaces?.length && { replaces }),
    ...(typeof standIn?.id === 'string' &&
      typeof standIn.name === 'string' && { standIn: { id: standIn.id, name: standIn.name } }),
  };
}

interface ElevenLabsVoice {
  voice_id: string;
  name: string;
  labels?: { gender?: string };
}

async function elevenLabsList(provider: VoiceProvider): Promise<VoiceEntry[]> {
  const { voices } = await providerGetJson<{ voices: ElevenLabsVoice[] }>(
    joinUrl(voiceBaseUrl(provider), 'v1/voices'),
    { 'xi-api-key': provider.apiKey ?? '' },
    { timeoutMs: elevenLabsTimeoutMs },
  );
  // Labels may be missing, and a gender other than these two is left out.
  return answerList<ElevenLabsVoice>(voices).map(({ voice_id: id, name, labels }) => {
    const gender = labels?.gender;
    return { id, name, ...((gender === 'female' || gender === 'male') && { gender }) };
  });
}

/** Local servers tell their voices in several forms, or not at all. */
async function localList(provider: VoiceProvider): Promise<VoiceEntry[]> {
  // Covers the reading too: an answer without a voices list throws at the map and ends in the same
  // fallback as a failed request.
  try {
    const { voices } = await providerGetJson<{ voices: unknown[] }>(
      joinUrl(voiceBaseUrl(provider), 'audio/voices'),
      bearer(provider.apiKey),
      withRoute('voice', provider, { timeoutMs: openAiTimeoutMs }),
    );
    const entries = voices.map(readLocalVoice).filter(({ id }) => id);
    // Counts what the server sent, not what was usable: [{}] gives an empty list, [] gives the
    // usual names.
    if (voices.length) return entries;
  } catch {
    // Then it takes the names that everyone takes.
  }
  return openAiVoices;
}

/**
 * Takes a bare name or an object. Empty strings are passed over like missing ones, so { name:
 * 'Tara' } gets the id 'Tara', and {} gets an empty id, which the caller filters out.
 */
function readLocalVoice(voice: unknown): VoiceEntry {
  if (typeof voice === 'string') return kokoroVoiceEntry(voice);
  const { id, voice_id, name } = (voice ?? {}) as Record<string, string | undefined>;
  return { id: id || voice_id || name || '', name: name || id || '' };
}
