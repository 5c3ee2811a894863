import { sleep } from '@/core/flow';
import type { PhoneVoice } from './phone';
import { isNative, plugin } from './shell';

export interface DeviceVoice {
  id: string;
  name: string;
  language: string;
  /** Works without a network. */
  local: boolean;
}

export interface SpeechRequest {
  text: string;
  language?: string;
  voiceId?: string;
  rate?: number;
  pitch?: number;
  volume?: number;
  /** Runs when the line was spoken to its end, not when another one replaced it. */
  onCompleted?: () => void;
}

const engine = plugin('TextToSpeech');
const readyRetries = 15;
const readyRetryMs = 250;

let known: PhoneVoice[] | undefined;
/** Raised by every `speak` and `stop`: only the latest one counts. */
let latest = 0;
const waiting = new Set<() => void>();

/** The phone's engine starts on its first call and refuses until it is up. */
async function whenReady<Value>(call: () => Promise<Value>): Promise<Value> {
  for (let retry = 0; ; retry++) {
    try {
      return await call();
    } catch (error) {
      const { code, message } = error as { code?: string; message?: string };
      const starting = code === 'UNAVAILABLE' || /not yet initialized/i.test(message ?? '');
      if (!starting || retry === readyRetries)
        throw error instanceof Error ? error : new Error(message ?? 'The device could not speak');
      await sleep(readyRetryMs);
    }
  }
}

async function phoneVoices(refresh = false): Promise<PhoneVoice[]> {
  if (!engine) return [];
  if (!known || refresh) known = (await whenReady(() => engine.getSupportedVoices())).voices;
  return known;
}

function voiceLabel({ lang, name, voiceURI }: PhoneVoice): string {
  let label = name.trim() || lang;
  if (/^[a-z]{2,3}(-[a-z\d]+)*$/i.test(lang)) {
    try {
      const names = new Intl.DisplayNames(globalThis.navigator?.language, { type: 'language' });
      label = names.of(lang) ?? label;
    } catch {
      // Well formed, but no language the platform knows: the voice's own name serves.
    }
  }
  const variant = /-x-([^-]+)/i.exec(voiceURI)?.[1]?.toUpperCase();
  return variant && !label.toUpperCase().includes(variant) ? `${label} · ${variant}` : label;
}

function releaseWaiting(): void {
  for (const release of waiting) release();
  waiting.clear();
}

const clamp = (value: number | undefined, low: number, high: number) =>
  value !== undefined && Number.isFinite(value) ? Math.min(high, Math.max(low, value)) : 1;

export const nativeSpeech = {
  available: isNative,

  async voices({ language = '', refresh = false } = {}): Promise<DeviceVoice[]> {
    const wanted = language.toLowerCase();
    return (await phoneVoices(refresh))
      .filter((voice) => voice.lang.toLowerCase().startsWith(wanted))
      .map((voice) => ({
        id: voice.voiceURI,
        name: voiceLabel(voice),
        language: voice.lang,
        local: voice.localService,
      }))
      .sort(
        (a, b) =>
          Number(b.local) - Number(a.local) ||
          a.language.localeCompare(b.language) ||
          a.name.localeCompare(b.name),
      );
  },

  /** Resolves when the line was spoken or replaced. */
  async speak(request: SpeechRequest): Promise<void> {
    const text = request.text.trim();
    if (!engine || !text) return;
    const own = ++latest;
    const { voiceId } = request;
    const find = (voices: PhoneVoice[]) => voices.findIndex((voice) => voice.voiceURI === voiceId);
    let voice = voiceId ? find(await phoneVoices()) : -1;
    if (voiceId && voice < 0) voice = find(await phoneVoices(true));
    // Two lines asked for at once: the first one must see the second before it reaches the engine.
    await Promise.resolve();
    if (own !== latest) return;
    releaseWaiting();
    const spoken = whenReady(async () => {
      if (own !== latest) return;
      await engine.speak({
        text,
        lang: known?.[voice]?.lang ?? request.language ?? 'en-US',
        rate: clamp(request.rate, 0.5, 2),
        pitch: clamp(request.pitch, 0.5, 2),
        volume: clamp(request.volume, 0, 1),
        voice,
        category: 'playback',
        queueStrategy: 0,
      });
    });
    await new Promise<void>((resolve, reject) => {
      waiting.add(resolve);
      spoken
        .then(() => {
          if (waiting.delete(resolve) && own === latest) request.onCompleted?.();
          resolve();
        })
        .catch((error) => {
          waiting.delete(resolve);
          reject(error);
        });
    });
  },

  async stop(): Promise<void> {
    latest++;
    releaseWaiting();
    await engine?.stop().catch(() => {});
  },
};
