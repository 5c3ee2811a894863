/*
 * Turns a recorded clip into text through a provider's speech server. transcribe settles address,
 * model and language, posts the clip as a form and hands the answer to parseTranscript.
 * transcribeWithFallback wraps it and repeats the request with another provider when the error
 * allows for one.
 */
import { fallbackBrainId, markFellBack, withRoute } from '@/core/brains';
import { getSttProvider, type SttProvider } from '@/core/db';
import { joinUrl, ProviderError, providerPostForm } from '@/core/server';
import { openAiBase } from '../presets';
import { bearer } from '../synthesize';
import { defaultSttModels } from './sttPresets';

export interface TranscribeOptions {
  /** A language tag, as in "en-US". */
  language?: string;
  signal?: AbortSignal;
  timeoutMs?: number;
}

export const sttModel = ({ kind, model }: Pick<SttProvider, 'kind' | 'model'>): string =>
  model?.trim() || defaultSttModels[kind];

/** By part of its type; servers tell the form of a recording by its name. */
const fileNames: readonly [RegExp, string][] = [
  [/webm/i, 'speech.webm'],
  [/ogg/i, 'speech.ogg'],
  [/mp4|aac|m4a/i, 'speech.m4a'],
  [/mpeg|mp3/i, 'speech.mp3'],
];

/**
 * The first pattern that fits wins: "audio/webm;codecs=opus" becomes speech.webm. A type that fits
 * none, also a blank one, is named as a wav.
 */
const clipFileName = (type: string): string =>
  fileNames.find(([pattern]) => pattern.test(type))?.[1] ?? 'speech.wav';

function sttLanguage(model: string, language = ''): string | undefined {
  // Only the part before the first hyphen or underscore is sent: "pt-BR" gives "pt". A code that
  // isn't two letters, such as "yue", is left out, and so is the language for models whose name
  // starts with gpt-transcribe.
  const [code = ''] = language.toLowerCase().split(/[-_]/);
  return /^[a-z]{2}$/.test(code) && !model.startsWith('gpt-transcribe') ? code : undefined;
}

/** What a recording says, by a speech server of the listener's. */
export async function transcribe(
  provider: SttProvider,
  clip: Blob,
  { language, signal, timeoutMs = 30_000 }: TranscribeOptions = {},
): Promise<string> {
  const { name, kind, apiKey } = provider;
  // Only the openai kind has an address to fall back on; others without one fail before anything
  // is sent.
  const base = provider.baseUrl?.trim() || (kind === 'openai' ? openAiBase : '');
  if (!base) throw new ProviderError(`Add the address of ${name}`);

  const model = sttModel(provider);
  const code = sttLanguage(model, language);
  const form = new FormData();
  form.append('file', clip, clipFileName(clip.type));
  form.append('model', model);
  if (code) form.append('language', code);
  if (kind !== 'openai') form.append('response_format', 'json');
  const answer = await providerPostForm(
    joinUrl(base, 'audio/transcriptions'),
    form,
    { Accept: 'application/json', ...bearer(apiKey) },
    withRoute('stt', provider, { signal, timeoutMs }),
  );
  return parseTranscript(answer);
}

const collapsed = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** Servers answer with the text in a field, in pieces, or alone. */
export function parseTranscript(body: string): string {
  const text = body.trim();
  if (!text.startsWith('{')) return collapsed(text);
  let answer: { text?: unknown; segments?: unknown };
  try {
    answer = JSON.parse(text);
  } catch {
    // Text that merely starts with a brace is still a transcript, so a failed parse is no error.
    return collapsed(text);
  }
  // A text field wins over segments, even when it is empty.
  if (typeof answer.text === 'string') return collapsed(answer.text);
  // JSON with neither field counts as silence. Segments without text add only a space, which
  // collapsed removes: " play ", nothing and "it" become "play it".
  if (!Array.isArray(answer.segments)) return '';
  const pieces = answer.segments.map((segment) =>
    typeof segment?.text === 'string' ? segment.text : '',
  );
  return collapsed(pieces.join(' '));
}

/** Asks the provider's stand-in while the device that runs it can't be reached. */
export async function transcribeWithFallback(
  provider: SttProvider,
  clip: Blob,
  options: TranscribeOptions = {},
): Promise<string> {
  try {
    return await transcribe(provider, clip, options);
  } catch (error) {
    const id = fallbackBrainId(provider, error);
    const fallback = id && (await getSttProvider(id));
    if (!fallback) throw error;
    markFellBack('stt', provider.id);
    return transcribe(fallback, clip, options);
  }
}
