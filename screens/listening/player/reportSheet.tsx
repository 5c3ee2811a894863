/*
 * Lets a signed-in listener report lines the hosts said, with an optional note, and points others
 * to the sign-in page. The caller owns `target`, which opens the sheet while it is set and must be
 * cleared in onClose. ReportSheet keeps its own copy in `shown`, so the text doesn't vanish while
 * the sheet closes. Sending builds the report from that copy, and a failure leaves the sheet open
 * with the note in place.
 */
import { useState } from 'react';
import { Button, errorText, navigate, Sheet, TextArea, toast } from '@/components';
import type { BreakRecord } from '@/core/db';
import {
  ApiError,
  buildBreakReport,
  reportNoteMax,
  reportSignInText,
  sendReport,
} from '@/core/server';
import { hostsStore, useServerReady } from '@/stores';
import './reportSheet.css';

/** Something the hosts said. */
export interface ReportTarget extends Pick<BreakRecord, 'at'> {
  lines: readonly { hostId: string; text: string }[];
  stationName?: string;
  /** Where a reply was given; a break without it. */
  reply?: 'call' | 'chat';
}

interface ReportSheetProps {
  /** The sheet is open while there is one. */
  target?: ReportTarget;
  /**
   * Has to clear the target, since the sheet's open state follows from nothing else.
   */
  onClose(): void;
}

/**
 * The key is chosen by whether the target has a `reply`; "call" and "chat" share the same wording.
 */
const texts = {
  reply: {
    title: 'Report this reply',
    about: 'Something your AI host said was offensive or wrong? Tell us. We read every report.',
    said: 'What the host said',
    signIn: 'Sign in to report a reply',
  },
  break: {
    title: 'Report this break',
    about: 'Something your AI hosts said was offensive or wrong? Tell us. We read every report.',
    said: 'What the hosts said',
    signIn: reportSignInText,
  },
};

export function ReportSheet({ target, onClose }: ReportSheetProps) {
  const hosts = hostsStore((state) => state.hosts);
  const signedIn = useServerReady();
  // On its way out the sheet still shows what it was about.
  const [shown, setShown] = useState(target);
  const [note, setNote] = useState('');
  const [error, setError] = useState('');
  const [sending, setSending] = useState(false);
  // State is set during render on purpose: React draws again at once, before the old lines or note
  // reach the screen. The comparison is by identity, so a caller that passes a fresh object on
  // each render would wipe the note as it is typed. A target that becomes undefined is skipped,
  // which keeps the last one in `shown`.
  if (target && target !== shown) {
    setShown(target);
    setNote('');
    setError('');
  }
  // Nothing has been asked for yet. The hooks are all above, so this return doesn't change their
  // order.
  if (!shown) return null;
  const { lines, at, stationName, reply } = shown;
  const text = texts[reply ? 'reply' : 'break'];

  const send = async () => {
    setSending(true);
    // Clears the message of an earlier try, so that it doesn't stand beside the spinner.
    setError('');
    try {
      await sendReport(buildBreakReport(lines, hosts, { at, stationName, reply, note }));
      // Reached only once the server call has succeeded; a rejected one goes straight to the catch
      // and leaves the sheet open.
      onClose();
      toast.success('Thanks. We will look at it.');
    } catch (failure) {
      // Status 401 means the server did not accept the sign-in, so the listener is told to sign in
      // rather than shown the general error text.
      const refused = failure instanceof ApiError && failure.status === 401;
      setError(refused ? text.signIn : errorText(failure));
    } finally {
      // Runs after success as well. The component outlives the closing, and without this the next
      // report would open with its buttons still busy.
      setSending(false);
    }
  };

  return (
    <Sheet
      open={Boolean(target)}
      onClose={() => sending || onClose()}
      title={text.title}
      description={signedIn && text.about}
      footer={
        signedIn ? (
          <>
            <Button variant="ghost" disabled={sending} onClick={onClose}>
              Cancel
            </Button>
            <Button variant="primary" icon="flag" loading={sending} onClick={send}>
              Send report
            </Button>
          </>
        ) : (
          <>
            <Button variant="ghost" onClick={onClose}>
              Not now
            </Button>
            <Button
              variant="primary"
              icon="log-in"
              onClick={() => {
                // Closes first, so that the sheet isn't left open over the sign-in page.
                onClose();
                navigate('/sign-in');
              }}
            >
              Sign in
            </Button>
          </>
        )
      }
    >
      {signedIn ? (
        <div className="qn-report">
          <ol className="qn-report__lines" aria-label={text.said}>
            {lines.map((line, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a line may be said twice, and none moves
              <li key={i}>
                <b>{hosts.find(({ id }) => id === line.hostId)?.name ?? 'A former host'}</b>
                {line.text}
              </li>
            ))}
          </ol>
          <TextArea
            label="Add a note (optional)"
            placeholder="What was wrong with it?"
            value={note}
            onChange={setNote}
            error={error}
            maxLength={reportNoteMax}
            rows={2}
            autoResize
            data-autofocus
          />
        </div>
      ) : (
        <p>
          {text.signIn}. Reports go to the people who run your Tembrel server, so they need an
          account.
        </p>
      )}
    </Sheet>
  );
}
