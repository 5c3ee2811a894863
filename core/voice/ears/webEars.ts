/*
 * Listens through the browser's own speech recognition. Each listen makes a new recognizer, whose
 * events gather the words in one local text; the end event settles the wait and the text is
 * returned. A time limit and the finish signal stop it gently and keep the words, while the main
 * signal aborts it.
 */
import { abortable } from '@/core/flow';
import { type Ears, type ListenRequest, MicBlocked, NoSpeech } from './types';
import { waitLimit } from './waitLimit';

/** The browser's recognizer, as far as it is used here; the DOM types leave it out. */
interface Recognizer {
  lang: string;
  interimResults: boolean;
  maxAlternatives: number;
  continuous: boolean;
  onresult: ((event: { results: SpeechRecognitionResultList }) => void) | null;
  onerror: ((event: { error: string }) => void) | null;
  onend: (() => void) | null;
  start(): void;
  stop(): void;
  abort(): void;
}

type RecognizerClass = new () => Recognizer;

const recognizerClass = (): RecognizerClass | undefined => {
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as {
    SpeechRecognition?: RecognizerClass;
    webkitSpeechRecognition?: RecognizerClass;
  };
  // The standard name goes first; some browsers have just the prefixed one.
  return SpeechRecognition ?? webkitSpeechRecognition;
};

/** Their recognizers take the microphone away from everything else that plays. */
export const isMobileTouch = (): boolean =>
  navigator.maxTouchPoints > 0 && /Mobi|Android|iPhone|iPad/.test(navigator.userAgent);

export const webEars = (language: string): Ears => ({
  kind: 'web',
  overlap: !isMobileTouch(),
  listen: (request) => recognize(language, request),
});

async function recognize(
  language: string,
  { signal, finish, maxMs, onPartial }: ListenRequest,
): Promise<string> {
  signal.throwIfAborted();
  const Recognizer = recognizerClass();
  if (!Recognizer) throw new NoSpeech('no recognizer');
  const recognizer = new Recognizer();
  recognizer.lang = language;
  recognizer.interimResults = true;
  recognizer.maxAlternatives = 1;
  // It ends by itself after one utterance, which fires onend and so completes the listen.
  recognizer.continuous = false;

  // After stop the recognizer may still deliver what it has heard; abort drops it.
  const stop = () => recognizer.stop();
  const abort = () => recognizer.abort();
  const limit = waitLimit(maxMs, stop);
  let text = '';
  try {
    const ended = new Promise<void>((resolve, reject) => {
      recognizer.onresult = ({ results }) => {
        // The event carries the whole list of results, so the text is built anew each time and a
        // corrected guess replaces the earlier one.
        text = Array.from(results, ([best]) => best?.transcript ?? '')
          .join(' ')
          .replace(/\s+/g, ' ')
          .trim();
        // A result that comes after the abort must not start the timer again, since the cleanup
        // may already have run.
        if (signal.aborted) return;
        if (text) limit.heard();
        onPartial?.(text);
      };
      // Other errors, such as hearing no speech, don't reject: the end event follows and the text
      // so far, perhaps empty, is the answer.
      recognizer.onerror = ({ error }) => {
        if (error === 'not-allowed' || error === 'service-not-allowed')
          reject(new MicBlocked('Microphone access was blocked'));
        else if (['network', 'audio-capture', 'language-not-supported'].includes(error))
          reject(new NoSpeech(error));
      };
      recognizer.onend = () => resolve();
    });
    signal.addEventListener('abort', abort);
    finish?.addEventListener('abort', stop);
    recognizer.start();
    // A signal that has already fired sends no event to a new listener, so it is checked by hand,
    // once there is something to stop.
    if (finish?.aborted) stop();
    await abortable(ended, signal);
    return text;
  } finally {
    // Otherwise the timer would later stop a recognizer that is done.
    limit.end();
    signal.removeEventListener('abort', abort);
    finish?.removeEventListener('abort', stop);
  }
}
