/*
 * Tries an engine with one spoken sentence from inside its sheet. The unsaved edits are tested
 * directly when this device asks the engine, but an engine reached through another device must be
 * saved first. Each run has two ways to end: finishing early still shows a result, while closing
 * the sheet drops it.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, StatusLine } from '@/components';
import { placedOn } from '@/core/brains';
import type { SttProvider } from '@/core/db';
import { devicesStore, knownDeviceName } from '@/stores';
import { FieldNote } from '../fieldNote';
import { hearSample, type SampleStatus } from './hearSample';
import { sameSttEngine } from './speechDraft';

interface SpeechTrialProps {
  /** Whether the sheet it is in is open: a trial ends with it. */
  open: boolean;
  /** As edited. */
  engine: SttProvider;
  /**
   * Missing for a new engine, which therefore can't be tested through another device yet.
   */
  saved?: SttProvider;
}

/** Says a sentence to an engine before a call depends on it. */
export function SpeechTrial({ open, engine, saved }: SpeechTrialProps) {
  const [status, setStatus] = useState<SampleStatus>();
  const [running, setRunning] = useState(false);
  // Kept in a ref because the cleanup and the Done button need the current run, and changing it
  // needn't draw anything.
  const trial = useRef<{ stop: AbortController; finish: AbortController }>(undefined);
  useEffect(() => {
    // The cleanup runs when `open` turns false or the component unmounts, and aborts a trial still
    // under way.
    if (open) return () => trial.current?.stop.abort();
  }, [open]);

  const deviceId = placedOn('stt', engine)?.deviceId;
  // Stays undefined when the engine has no device set or is set to this one. A device without a
  // known name still gets a wording, so `through` remains set and the save-first rule holds.
  const through = devicesStore((state) =>
    deviceId && deviceId !== state.me?.id
      ? (knownDeviceName(state, deviceId) ?? 'the device it runs on')
      : undefined,
  );
  // The other device asks the engine that is saved.
  const asSaved =
    saved && placedOn('stt', saved)?.deviceId === deviceId && sameSttEngine(saved, engine);
  // Moving the engine to another device counts as an unsaved change too, even if address and model
  // are the same.
  const saveFirst = through !== undefined && !asSaved;

  const test = async () => {
    const own = { stop: new AbortController(), finish: new AbortController() };
    trial.current = own;
    setRunning(true);
    const { signal } = own.stop;
    // Drops progress and results that arrive after the sheet has closed.
    const show = (status: SampleStatus) => {
      if (!signal.aborted) setStatus(status);
    };
    const onProgress = (text: string) => show({ tone: 'muted', text });
    const finish = own.finish.signal;
    show(await hearSample(engine, { signal, finish, through, onProgress }));
    if (!signal.aborted) setRunning(false);
  };

  return (
    <>
      <div className="qn-field-row">
        <FieldNote label="Test">
          {saveFirst
            ? `Save first: the test goes through ${through}.`
            : 'Tap Test and say a short sentence.'}
        </FieldNote>
        {running ? (
          <Button onClick={() => trial.current?.finish.abort()}>Done</Button>
        ) : (
          <Button variant="primary" icon="mic" disabled={saveFirst} onClick={test}>
            Test
          </Button>
        )}
      </div>
      {status && <StatusLine tone={status.tone}>{status.text}</StatusLine>}
    </>
  );
}
