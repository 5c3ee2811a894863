/*
 * Records one short sentence, has an engine turn it into text and reports what was heard and how
 * long it took. Progress goes out through a callback, and the outcome is a status either way:
 * failures while listening are turned into text, not thrown.
 */
import { errorText, type StatusLineProps } from '@/components';
import type { SttProvider } from '@/core/db';
import { type ListenRequest, MicBlocked, NoSpeech, RecordedEars, transcribe } from '@/core/voice';

export interface SampleStatus {
  tone: StatusLineProps['tone'];
  text: string;
}

interface SampleOptions extends Pick<ListenRequest, 'signal' | 'finish'> {
  /** The other device that runs the engine. */
  through?: string;
  onProgress(text: string): void;
}

/**
 * Longest recording in milliseconds, so 12 seconds.
 */
const longestMs = 12_000;

/** Lets an engine hear one sentence. */
export async function hearSample(
  engine: SttProvider,
  { signal, finish, through, onProgress }: SampleOptions,
): Promise<SampleStatus> {
  let sentAt = 0;
  const ears = new RecordedEars({
    name: engine.name,
    // This signal is the one the recorder hands over, and it shadows the caller's.
    transcribe(clip, signal) {
      sentAt = performance.now();
      onProgress(`Turning it into text${through ? ` on ${through}` : ''}...`);
      return transcribe(engine, clip, { signal, language: navigator.language });
    },
  });
  onProgress('Say a few words...');
  try {
    const onVoice = () => onProgress('Listening...');
    const text = await ears.listen({ signal, finish, maxMs: longestMs, onVoice });
    if (!text) return { tone: 'error', text: 'Nothing heard. Tap Test and say a few words.' };
    // Counts from when the clip was sent, not from when recording began. The floor keeps a 30 ms
    // answer from reading "0.0 s".
    const seconds = Math.max(0.1, (performance.now() - sentAt) / 1000);
    return { tone: 'ok', text: `Heard “${text}” in ${seconds.toFixed(1)} s.` };
  } catch (error) {
    return { tone: 'error', text: failureText(error) };
  } finally {
    // Runs after success, failure and abort alike, so the recorder isn't held on to after a test.
    ears.release();
  }
}

function failureText(error: unknown): string {
  if (error instanceof MicBlocked) return 'Allow the microphone for Tembrel, then try again.';
  // A NoSpeech error may carry a note of its own; if that is empty, the general text is used.
  return (error instanceof NoSpeech && error.note) || errorText(error);
}
