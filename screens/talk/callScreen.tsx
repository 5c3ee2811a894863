/*
 * Draws a call as a modal dialog from what callStateStore holds. While isInCall is true, the
 * footer has the controls and a dismissal hangs up. Afterwards the footer tells how the call
 * ended, and the screen closes by its button, by a dismissal or by itself after closingMs, unless
 * there is an error or a report is being written. A line flagged in the captions becomes the
 * target of the report sheet, which is drawn inside the dialog.
 */
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Avatar, Button, classNames, keepPage, useModal, useNow } from '@/components';
import type { CallState } from '@/core/calls';
import { andList, clockText } from '@/core/text';
import {
  callStateStore,
  closeCall,
  hangUp,
  hostsByIds,
  hostsStore,
  isInCall,
  useCurrentStation,
} from '@/stores';
import { ReportSheet, type ReportTarget } from '../listening/player/reportSheet';
import { CallAction } from './callAction';
import { CallControls } from './callControls';
import { callStatusText } from './callTexts';
import { Captions } from './captions';
import './callScreen.css';

/** How long the last view of a call stays. */
const closingMs = 2600;

/** The call with the hosts, over everything else. */
export function CallScreen() {
  const call = callStateStore();
  const hosts = hostsStore((state) => state.hosts);
  const station = useCurrentStation();
  const [reported, setReported] = useState<ReportTarget>();
  const panel = useRef<HTMLDivElement>(null);
  const live = isInCall(call);

  // A dismissal means two things: during the call it hangs up and leaves the screen open to tell
  // how it ended, and after that it closes the screen.
  useModal('call', true, panel, () => (live ? void hangUp() : closeCall()));
  // An effect event sees the live of the latest drawing, so the effect below can register once and
  // still answer rightly when the call has ended. During a call it answers true and changes
  // nothing; later it closes the screen and answers false.
  const back = useEffectEvent(() => {
    if (!live) closeCall();
    return live;
  });
  useEffect(() => keepPage(() => back()), []);
  // A report that is being written keeps the call it is about.
  const closesItself = !live && !call.error && !reported;
  // The wait starts over whenever closesItself turns true: a report opened after 2000 ms clears
  // the timer, and closing the report gives the full 2600 ms again. Clearing it on unmount keeps a
  // late closeCall from reaching the next call.
  useEffect(() => {
    if (!closesItself) return;
    const closing = setTimeout(closeCall, closingMs);
    return () => clearTimeout(closing);
  }, [closesItself]);

  const [lead, ...others] = hostsByIds(hosts, call.hostIds);
  // The lead stands in while nobody speaks, and when the speaker is not among the known hosts.
  // With no hosts at all this is undefined, and the texts below fall back to "Your host".
  const shown = hosts.find(({ id }) => id === call.speakingHostId) ?? lead;
  return (
    <div
      ref={panel}
      className={classNames('qn-call', `qn-call--${call.status}`)}
      role="dialog"
      aria-modal="true"
      aria-label={`Call with ${call.stationName ?? 'the station'}`}
      tabIndex={-1}
      style={{ '--tint': station?.color } as CSSProperties}
    >
      <header className="qn-call__top">
        <i className="qn-call__dot" aria-hidden="true" />
        <b>{call.stationName ?? 'Tembrel'}</b>
        <CallTime call={call} />
      </header>
      <div className="qn-call__person" aria-live="polite">
        <Avatar
          avatar={shown?.avatar}
          name={shown?.name ?? 'Your host'}
          size={112}
          speaking={call.status === 'ringing' || call.status === 'speaking'}
          aria-hidden
        />
        <h2>{shown?.name ?? 'Your host'}</h2>
        {others.length > 0 && (
          <p className="qn-call__others">
            with {andList(others.map(({ name }) => name))} in the studio
          </p>
        )}
        <Status call={call} lead={lead?.name ?? 'Your host'} speaking={shown?.name} />
      </div>
      <Captions
        call={call}
        onReport={({ hostId = '', text, at }) =>
          setReported({
            lines: [{ hostId, text }],
            at,
            stationName: call.stationName,
            reply: 'call',
          })
        }
      />
      {call.actionId && <CallAction id={call.actionId} />}
      {call.notice && (
        <p className="qn-call__notice" role="status">
          {call.notice}
        </p>
      )}
      {live ? <CallControls call={call} /> : <Ended call={call} />}
      <ReportSheet target={reported} onClose={() => setReported(undefined)} />
    </div>
  );
}

/** Draws again with the clock; the rest of the screen needn't. */
function CallTime({ call: { startedAt, endedAt } }: { call: CallState }) {
  // This clock moves in steps and can lag behind startedAt just after the start, so the time is
  // held at 0 or more. Once endedAt is set it takes the place of now, and the time stands still.
  // Before startedAt is set it shows 0.
  const now = useNow(500);
  return (
    <span className="qn-call__time" role="timer" aria-label="Call time">
      {clockText(startedAt ? Math.max(0, (endedAt ?? now) - startedAt) : 0)}
    </span>
  );
}

interface StatusProps {
  call: CallState;
  lead: string;
  speaking?: string;
}

/**
 * The speaking name is passed on only while speakingHostId is set. The screen fills that name with
 * the lead when nobody speaks, and the lead would then be named as the one talking.
 */
function Status({ call, lead, speaking }: StatusProps) {
  const now = useNow(500);
  const listens = call.status === 'listening' && call.mic === 'on';
  return (
    <p className={classNames('qn-call__status', listens && 'qn-call__status--live')}>
      {callStatusText(call, { lead, speaking: call.speakingHostId && speaking }, now)}
    </p>
  );
}

function Ended({ call: { error, startedAt, endedAt, musicIsBack } }: { call: CallState }) {
  const close = useRef<HTMLButtonElement>(null);
  // The control that ended the call is gone. A report or a line that has the focus keeps it.
  useEffect(() => {
    const { activeElement, body } = document;
    // When a focused control is removed, browsers move the focus to the body; the dialog itself
    // can hold it through its tabIndex. In both cases no control has the focus, so Close may take
    // it.
    const isFree = activeElement === body || activeElement?.matches('.qn-call');
    if (isFree) close.current?.focus({ preventScroll: true });
  }, []);
  // A call that never got through to a start has no length to tell and reads "Call ended." One
  // from 10000 to 75000 hands 65000 ms to clockText.
  const length = startedAt && endedAt ? ` after ${clockText(endedAt - startedAt)}` : '';
  return (
    <footer className="qn-call__ended">
      <p role="status">
        {error
          ? 'The call did not go through.'
          : `Call ended${length}.${musicIsBack ? ' The music is back on.' : ''}`}
      </p>
      <Button variant="primary" ref={close} onClick={closeCall}>
        Close
      </Button>
    </footer>
  );
}
