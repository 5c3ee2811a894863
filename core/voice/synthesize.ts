/*
 * Turns one line of a host's script into an audio blob. synthesizeSpeech is the way in: it settles
 * whether the host leads the station, strips the text, and hands one Line to one of three request
 * builders, for the Tembrel server, ElevenLabs or an OpenAI-style endpoint. The server route is
 * tested before the provider's kind, so an ElevenLabs provider can go through the server too.
 * Small helpers hold the rules for routing, addresses and keys.
 */
import { isPlaced, withRoute } from '@/core/brains';
import { getSettings, getStation, type Host, type VoiceProvider } from '@/core/db';
import { signalWithTimeout } from '@/core/flow';
import {
  joinUrl,
  ProviderError,
  providerPostBlob,
  type ServerSpeech,
  serverClient,
  serverVoices,
} from '@/core/server';
import { clamp } from '@/core/text';
import { defaultVoiceModels, elevenLabsBase, openAiBase } from './presets';
import { speechText } from './speechText';

export interface SpeechOptions {
  stationId?: string;
  signal?: AbortSignal;
  timeoutMs?: number;
}

const defaultTimeoutMs = 40_000;
const elevenLabsDefaultVoice = '21m00Tcm4TlvDq8ikWAM';
/**
 * Looked up by energy - 1, so the order matters: 1 is 'very calm and low-key', 4 is 'upbeat'.
 * Outside 1 to 5 voiceInstructions says 'warm' instead.
 */
const energyWords = [
  'very calm and low-key',
  'relaxed',
  'warm and steady',
  'upbeat',
  'high-energy and lively',
];
const humorWords = ['earnest', 'mostly sincere', 'lightly playful', 'playful', 'cheeky and funny'];

/**
 * A class of its own lets a caller tell this refusal from other provider errors, while a catch for
 * ProviderError still takes it.
 */
export class LeadOnlyVoiceError extends ProviderError {
  override name = 'LeadOnlyVoiceError';

  constructor() {
    super('Only the station’s lead host can use ElevenLabs.');
  }
}

/** How the host sounds, for voices that take direction. */
export function voiceInstructions({ name, style, energy, humor, voice }: Host): string {
  const own = voice.instructions?.trim();
  if (own) return own;
  // A blank style is dropped by the filter below. Otherwise it ends in a full stop either way:
  // 'dry wit' and 'dry wit.' both give 'Style: dry wit.'
  const manner = style.trim();
  return [
    `You are ${name}, a radio host speaking live on air.`,
    manner && `Style: ${manner.replace(/\.?$/, '.')}`,
    `Delivery: ${energyWords[energy - 1] ?? 'warm'}, ${humorWords[humor - 1] ?? 'friendly'}, natural pacing with real radio warmth.`,
    'Sound like a real person talking to one listener, not reading.',
  ]
    .filter(Boolean)
    .join(' ');
}

export const usesServer = (provider: VoiceProvider): boolean =>
  provider.kind === 'tembrel' || (provider.transport === 'server' && !isPlaced('voice', provider));

const knownBases: Partial<Record<VoiceProvider['kind'], string>> = {
  elevenlabs: elevenLabsBase,
  openai: openAiBase,
};

/**
 * An empty baseUrl falls back too; a kind without a known address yields '', which fromOpenAi
 * refuses.
 */
export const voiceBaseUrl = ({ baseUrl, kind }: VoiceProvider): string =>
  baseUrl || (knownBases[kind] ?? '');

export const bearer = (apiKey?: string): Record<string, string> =>
  apiKey ? { Authorization: `Bearer ${apiKey}` } : {};

/**
 * A model such as 'elevenlabs/x' counts under any provider kind, so the lead-host rule holds for
 * it as well.
 */
export const isElevenLabs = ({ kind, model }: Pick<VoiceProvider, 'kind' | 'model'>): boolean =>
  kind === 'elevenlabs' || /^elevenlabs\//i.test(model);

/** The recording of one line. ElevenLabs speaks for a station's lead host alone. */
export async function synthesizeSpeech(
  provider: VoiceProvider,
  host: Host,
  text: string,
  { stationId, signal, timeoutMs = defaultTimeoutMs }: SpeechOptions = {},
): Promise<Blob> {
  const knowsLeads = provider.kind === 'tembrel' || isElevenLabs(provider);
  const station = knowsLeads
    ? await getStation(stationId ?? (await getSettings()).activeStationId)
    : undefined;
  // The first id in hostIds leads. Without a station nobody does, so ElevenLabs is refused and the
  // Tembrel server is told standardOnly.
  const leads = station?.hostIds[0] === host.id;
  if (isElevenLabs(provider) && !leads) throw new LeadOnlyVoiceError();

  // A speed of 0 or none becomes 1.
  const line = { provider, host, text: speechText(text), speed: host.voice.speed || 1 };
  const options = { signal, timeoutMs };
  if (usesServer(provider)) {
    const role = knowsLeads && {
      ...(station && { stationId: station.id }),
      hostId: host.id,
      ...(!leads && { standardOnly: true }),
    };
    return fromServer(line, role || {}, signalWithTimeout(options));
  }
  // Chosen by kind alone: an 'elevenlabs/' model under another kind is still asked for in the
  // OpenAI shape.
  return provider.kind === 'elevenlabs' ? fromElevenLabs(line, options) : fromOpenAi(line, options);
}

interface Line {
  provider: VoiceProvider;
  host: Host;
  text: string;
  speed: number;
}

type Limits = { signal?: AbortSignal; timeoutMs: number };

function fromServer(
  { provider, host, text, speed }: Line,
  role: Partial<ServerSpeech>,
  signal?: AbortSignal,
): Promise<Blob> {
  if (!serverClient.available) {
    throw new ProviderError(
      `${provider.name} runs through your Tembrel server, which is not reachable`,
    );
  }
  const request = {
    ...role,
    voiceProviderId: provider.id,
    voiceId: host.voice.voiceId,
    text,
    speed,
    instructions: voiceInstructions(host),
  };
  return serverVoices.speak(request, { signal, provider });
}

function fromElevenLabs({ provider, host, text, speed }: Line, limits: Limits): Promise<Blob> {
  const voice = encodeURIComponent(host.voice.voiceId || elevenLabsDefaultVoice);
  const path = `v1/text-to-speech/${voice}?output_format=mp3_44100_128`;
  // Energy 1 gives stability 0.54 and energy 5 gives 0.3; humor 1 gives style 0 and humor 5 gives
  // 0.32.
  const body = {
    text,
    model_id: provider.model || defaultVoiceModels.elevenlabs,
    voice_settings: {
      stability: 0.6 - 0.06 * host.energy,
      similarity_boost: 0.8,
      style: 0.08 * (host.humor - 1),
      speed: clamp(speed, 0.7, 1.2),
    },
  };
  const headers = { 'xi-api-key': provider.apiKey ?? '', Accept: 'audio/mpeg' };
  return providerPostBlob(joinUrl(voiceBaseUrl(provider), path), body, headers, limits);
}

function fromOpenAi({ provider, host, text, speed }: Line, limits: Limits): Promise<Blob> {
  const base = voiceBaseUrl(provider);
  if (!base) throw new ProviderError(`${provider.name} has no server address`);
  const model = provider.model || defaultVoiceModels[provider.kind];
  // 'gpt-4o-mini-tts' matches and gets instructions; 'tts-1' does not, and the field is left out
  // of its body.
  const takesDirection = /gpt-4o.*tts|instruct/i.test(model);
  const body = {
    model,
    voice: host.voice.voiceId || (provider.kind === 'openai' ? 'coral' : 'alloy'),
    input: text,
    response_format: 'mp3',
    speed: clamp(speed, 0.25, 4),
    ...(takesDirection && { instructions: voiceInstructions(host) }),
  };
  return providerPostBlob(
    joinUrl(base, 'audio/speech'),
    body,
    bearer(provider.apiKey),
    withRoute('voice', provider, limits),
  );
}
