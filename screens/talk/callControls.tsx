/*
 * Draws the footer of a running call: buttons that mute, talk or interrupt, hang up and show a
 * typing field, with the time left above them once the call is marked as warned. What the listener
 * presses or types goes straight to the stores, and what is drawn follows from the call that is
 * handed in. Only the typing field is decided here: whether it shows, and what is in it.
 */
import { type ReactNode, useState } from 'react';
import { IconButton, TextField } from '@/components';
import type { CallState } from '@/core/calls';
import { minuteMs } from '@/core/text';
import { hangUp, talkToHost, toggleCallMute, typeToHost } from '@/stores';
import { TimeLeft } from './timeLeft';
import './callControls.css';

/** What the listener can do during a call. */
export function CallControls({ call }: { call: CallState }) {
  const { status, mic, warned, maxMs } = call;
  const cannotTalk = mic === 'none' || mic === 'blocked';
  const [couldNot, setCouldNot] = useState(cannotTalk);
  const [types, setTypes] = useState(cannotTalk);
  // Set while drawing, so React draws again at once with the new values. The comparison keeps this
  // from looping. It also means that a microphone lost in the middle of a call opens the typing
  // field once, and the listener can still hide it afterwards. When the microphone comes back, the
  // field stays as it was.
  if (cannotTalk !== couldNot) {
    setCouldNot(cannotTalk);
    if (cannotTalk) setTypes(true);
  }

  const hostIsOn = status === 'speaking' || status === 'thinking';
  const muted = mic === 'muted';
  // A host who is on goes before a muted microphone: thinking and muted together give "Interrupt
  // and talk". The press calls talkToHost in each case.
  const talkLabel = hostIsOn ? 'Interrupt and talk' : muted ? 'Unmute and talk' : 'Done talking';
  return (
    <footer className="qn-call-controls">
      {warned && <TimeLeft call={call} />}
      {types && <TypedWords />}
      <div className="qn-call-controls__row">
        <Control caption={muted ? 'Unmute' : 'Mute'}>
          <IconButton
            icon={muted ? 'mic-off' : 'mic'}
            label={muted ? 'Unmute' : 'Mute'}
            variant="solid"
            size="lg"
            active={muted}
            disabled={cannotTalk}
            onClick={toggleCallMute}
          />
        </Control>
        <Control caption={hostIsOn ? 'Interrupt' : 'Talk'}>
          <IconButton
            icon="mic"
            label={talkLabel}
            variant={status === 'listening' && mic === 'on' ? 'accent' : 'primary'}
            size="xl"
            disabled={cannotTalk || status === 'ringing' || status === 'ending'}
            onClick={talkToHost}
          />
        </Control>
        <Control caption="Hang up">
          <IconButton
            className="qn-call-controls__hang-up"
            icon="phone-off"
            label="Hang up"
            size="lg"
            disabled={status === 'ending'}
            onClick={() => void hangUp()}
          />
        </Control>
        <Control caption="Type">
          <IconButton
            icon="keyboard"
            label={types ? 'Hide keyboard' : 'Type instead'}
            size="lg"
            variant="solid"
            active={types}
            onClick={() => setTypes(!types)}
          />
        </Control>
      </div>
      <p className="qn-call-controls__about">
        Calls last up to {Math.floor(maxMs / minuteMs)} minutes and use your AI and voice like a
        break.
      </p>
    </footer>
  );
}

function Control({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <span className="qn-call-controls__control">
      {children}
      <span aria-hidden="true">{caption}</span>
    </span>
  );
}

/**
 * The words live in this component, so hiding the field drops what was typed and not sent.
 */
function TypedWords() {
  const [text, setText] = useState('');
  return (
    <form
      className="qn-call-controls__type"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page again.
        event.preventDefault();
        if (!text.trim()) return;
        typeToHost(text.trim());
        setText('');
      }}
    >
      <TextField
        aria-label="Type to the host"
        placeholder="Type to the host..."
        value={text}
        onChange={setText}
        autoFocus
        autoComplete="off"
        enterKeyHint="send"
      />
      <IconButton
        icon="arrow-up"
        label="Send"
        variant="primary"
        type="submit"
        disabled={!text.trim()}
      />
    </form>
  );
}
