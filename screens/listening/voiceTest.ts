/*
 * Runs a voice test that can be aborted and reports its progress and error to the screen. The
 * controller in the ref marks the current run, and start, stop and the unmount cleanup all go by
 * it.
 */
import { useEffect, useRef, useState } from 'react';
import { errorText } from '@/components';
import { stopVoicePreview } from '@/core/voice';

/** Lets a host be heard beside the music: one test at a time, silent when stopped or left. */
export function useVoiceTest() {
  const running = useRef<AbortController>(undefined);
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState('');

  const stop = () => {
    if (!running.current) return;
    running.current.abort();
    running.current = undefined;
    stopVoicePreview();
    setBusy(false);
  };

  const start = async (speak: (signal: AbortSignal) => Promise<unknown>) => {
    const test = new AbortController();
    running.current = test;
    setBusy(true);
    setProblem('');
    try {
      await speak(test.signal);
    } catch (error) {
      // An abort makes speak fail on purpose, so that is no problem to show.
      if (!test.signal.aborted) setProblem(errorText(error));
    }
    // A stop or a newer start has taken over, and busy is now theirs to set.
    if (running.current !== test) return;
    running.current = undefined;
    setBusy(false);
  };

  useEffect(
    () => () => {
      if (!running.current) return;
      running.current.abort();
      stopVoicePreview();
    },
    [],
  );

  return { busy, problem, start, stop };
}
