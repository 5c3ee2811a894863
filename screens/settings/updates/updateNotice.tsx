/*
 * Draws the card for a new version from its props alone and keeps no state. Without further props
 * it offers a download in the browser, and required changes its wording. A caller with other steps
 * passes its own actions, text and hint.
 */
import { type ReactNode, useId } from 'react';
import { Button } from '@/components';
import './updateNotice.css';

export interface UpdateNoticeProps {
  /**
   * Only the first three notes are shown. Their text is the list key, so it should differ from
   * note to note.
   */
  release: { version: string; notes?: readonly string[] };
  /**
   * Changes the heading, the default text and the second button's label; the card can still be put
   * away.
   */
  required?: boolean;
  /**
   * This and onLater are called only by the default buttons, so they do nothing when actions is
   * given.
   */
  onDownload?(): void;
  onLater?(): void;
  hint?: string;
  text?: string;
  /** In place of "Download" and "Later". */
  actions?: ReactNode;
}

/** The card over every screen that tells of a new version. */
export function UpdateNotice({
  release: { version, notes = [] },
  required,
  onDownload,
  onLater,
  hint = 'It opens in your browser. Install it over this app: your stations, hosts and settings stay.',
  text = required
    ? `This version is no longer supported. Download Tembrel ${version} to keep listening.`
    : `Tembrel ${version} is ready to download.`,
  actions,
}: UpdateNoticeProps) {
  const titleId = useId();
  return (
    <section className="qn-update" role="status" aria-labelledby={titleId}>
      <h2 id={titleId}>{required ? 'Please update Tembrel' : 'A new version is ready'}</h2>
      <p>{text}</p>
      {notes.length > 0 && (
        <ul>
          {notes.slice(0, 3).map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      )}
      <p className="qn-update__hint">{hint}</p>
      {actions ?? (
        <div className="qn-update__actions">
          <Button variant="primary" size="sm" icon="download" onClick={onDownload}>
            Download
          </Button>
          <Button variant="ghost" size="sm" onClick={onLater}>
            {required ? 'Not now' : 'Later'}
          </Button>
        </div>
      )}
    </section>
  );
}
