import { nativeSpeech } from '@/core/platform';

export interface DeviceVoiceEntry {
  id: string;
  name: string;
  language: string;
}

export interface DeviceLine {
  text: string;
  /** Empty: the best voice the device has for the language. */
  voiceId: string;
  rate: number;
  pitch: number;
  lang: string;
  /** 0 to 1. */
  volume?: number;
  /** The text was read to its end. */
  onCompleted?: () => void;
}

const noVoiceText = 'This browser has no voice of its own';
const voicesWaitMs = 1500;
/** An engine that is silent for this much longer than it should be is stuck. */
const stuckMs = 8000;
const slowestMsPerCharacter = 120;
/** Engines cut long texts off, or fall silent over them. */
const chunkLimit = 180;

/** Raised by every stop and every new line: what began before is over. */
let generation = 0;
/** Ends the wait for what is being said; some engines tell nothing when they are stopped. */
let release: (() => void) | undefined;
let voicesWait: Promise<SpeechSynthesisVoice[]> | undefined;

const synthesizer = (): SpeechSynthesis | undefined => globalThis.speechSynthesis;

export const deviceSpeechAvailable = (): boolean =>
  nativeSpeech.available || synthesizer() !== undefined;

/** Browsers fetch their voices when first asked, and hand them out a moment later. */
export async function browserVoices(): Promise<SpeechSynthesisVoice[]> {
  const engine = synthesizer();
  const voices = engine?.getVoices() ?? [];
  if (!engine || voices.length) return voices;
  voicesWait ??= new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, voicesWaitMs);
    engine.addEventListener(
      'voiceschanged',
      () => {
        clearTimeout(timer);
        resolve();
      },
      { once: true },
    );
  }).then(() => {
    voicesWait = undefined;
    return engine.getVoices();
  });
  return voicesWait;
}

export async function deviceVoices(): Promise<DeviceVoiceEntry[]> {
  if (nativeSpeech.available) {
    const voices = await nativeSpeech.voices();
    return voices.map(({ id, name, language }) => ({ id, name, language }));
  }
  return (await browserVoices()).map(({ voiceURI, name, lang }) => ({
    id: voiceURI,
    name: name.replace(/^(Microsoft|Google) /, ''),
    language: lang,
  }));
}

type Voice = Pick<SpeechSynthesisVoice, 'voiceURI' | 'name' | 'lang' | 'default'>;

export function pickBrowserVoice<V extends Voice>(
  voices: readonly V[],
  voiceId: string,
  language: string,
): V | undefined {
  const chosen = voices.find(({ voiceURI, name }) => voiceURI === voiceId || name === voiceId);
  if (voiceId && chosen) return chosen;
  const tongue = language.split('-')[0]?.toLowerCase() ?? '';
  const fitting = voices.filter(({ lang }) => lang.toLowerCase().startsWith(tongue));
  return (
    fitting.find(({ name }) => /natural|neural|premium|enhanced/i.test(name)) ??
    fitting.find((voice) => voice.default) ??
    fitting[0]
  );
}

/** Whole sentences, as many together as the limit allows. */
export function speechChunks(text: string, limit = chunkLimit): string[] {
  // A sentence ends before a space: "88.1" is one number.
  const sentences = text.match(/\S.*?(?:[.!?]+["'”’)\]]*(?=\s|$)|$)/gs) ?? [];
  const chunks: string[] = [];
  for (const sentence of sentences) {
    const last = chunks.at(-1);
    if (last && last.length + 1 + sentence.length <= limit) {
      chunks[chunks.length - 1] = `${last} ${sentence}`;
    } else chunks.push(sentence);
  }
  return chunks;
}

export function stopDeviceSpeech(): void {
  if (nativeSpeech.available) void nativeSpeech.stop();
  else silence();
}

function silence(): void {
  generation++;
  synthesizer()?.cancel();
  release?.();
}

/**
 * Resolves when the text was spoken, and also when it was stopped or the engine is stuck, so that
 * nobody waits for ever. Rejects when the engine refuses: then nobody heard anything.
 */
export async function speakOnDevice(line: DeviceLine): Promise<void> {
  const text = line.text.trim();
  if (!text) return;
  if (nativeSpeech.available) {
    const { voiceId, rate, pitch, lang: language, volume, onCompleted } = line;
    await nativeSpeech.speak({ text, voiceId, rate, pitch, language, volume, onCompleted });
    return;
  }
  const engine = synthesizer();
  if (!engine) throw new Error(noVoiceText);
  silence();
  const own = generation;
  const voices = await browserVoices();
  const voice = pickBrowserVoice(voices, line.voiceId, line.lang);
  for (const chunk of speechChunks(text)) {
    if (own !== generation) return;
    const utterance = new SpeechSynthesisUtterance(chunk);
    utterance.voice = voice ?? null;
    utterance.lang = voice?.lang ?? line.lang;
    utterance.rate = line.rate;
    utterance.pitch = line.pitch;
    utterance.volume = line.volume ?? 1;
    if (!(await say(engine, utterance, voices.length > 0))) return;
  }
  if (own === generation) line.onCompleted?.();
}

/** False: it was stopped, or the engine never came to an end. */
function say(
  engine: SpeechSynthesis,
  utterance: SpeechSynthesisUtterance,
  hasVoices: boolean,
): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const spoken = new Promise<boolean>((resolve, reject) => {
    const expectWithin = (ms: number) => {
      clearTimeout(timer);
      timer = setTimeout(silence, ms);
    };
    release = () => resolve(false);
    utterance.onstart = () => {
      const longest = (utterance.text.length * slowestMsPerCharacter) / utterance.rate;
      expectWithin(stuckMs + longest);
    };
    utterance.onend = () => resolve(true);
    utterance.onerror = ({ error }) => {
      if (error === 'canceled' || error === 'interrupted') resolve(false);
      else reject(new Error(`This device could not speak (${error})`));
    };
    if (hasVoices) expectWithin(stuckMs);
    // Some engines name no voices and speak all the same. One that stays silent has none.
    else timer = setTimeout(() => reject(new Error(noVoiceText)), voicesWaitMs);
    engine.speak(utterance);
  });
  return spoken.finally(() => clearTimeout(timer));
}
