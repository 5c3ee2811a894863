/*
 * Draws an import as a box with a title, a line of text and a bar. ImportActivityPanel turns a
 * snapshot of a running import into those props and adds the percentage and the latest songs;
 * ImportBox only lays out what it gets, so the outcome of an import can use it too.
 */
import type { CSSProperties, ReactNode } from 'react';
import { classNames, useNow } from '@/components';
import {
  type ImportSnapshot,
  type ImportStatus,
  type ProgressItem,
  timeLeftText,
} from '@/core/text';
import './importPanel.css';

interface ImportActivityPanelProps {
  activity: ImportSnapshot;
  /** Buttons. */
  actions?: ReactNode;
  /** Names fewer songs. */
  compact?: boolean;
}

/** An import on its way: how far it is, and the songs it has just dealt with. */
export function ImportActivityPanel({ activity, actions, compact }: ImportActivityPanelProps) {
  const now = useNow(1000);
  const { done, total, added, skipped, failed, stopping, recent } = activity;
  const percent = percentOf(done, total);
  // The keys are the words on screen. 1200 added, 0 skipped and 3 failed become "1,200 added · 3
  // could not be read", as a count of zero turns into false and is filtered out.
  const counts = Object.entries({ added, skipped, 'could not be read': failed });
  const line = [
    stopping ? 'Finishing the songs being read' : timeLeftText(activity, now),
    ...counts.map(([what, count]) => count > 0 && `${count.toLocaleString('en-US')} ${what}`),
  ];
  // The title names the song in hand, one past those done: 4 of 10 done reads "Adding 5 of 10".
  // The minimum keeps the end from reading "11 of 10".
  return (
    <ImportBox
      busy={!stopping}
      title={
        stopping
          ? 'Stopping…'
          : `Adding ${Math.min(done + 1, total).toLocaleString('en-US')} of ${total.toLocaleString('en-US')}`
      }
      text={line.filter(Boolean).join(' · ') || 'Starting…'}
      percent={percent}
      actions={actions}
    >
      <span className="qn-import__percent">{percent}%</span>
      <ul className="qn-import__songs" aria-label="Songs being added">
        {recent.slice(0, compact ? 3 : 8).map((item) => (
          <ImportedSong key={item.key} item={item} />
        ))}
      </ul>
    </ImportBox>
  );
}

interface ImportBoxProps {
  title: string;
  text: string;
  percent: number;
  busy?: boolean;
  actions?: ReactNode;
  children?: ReactNode;
}

/**
 * The status role has screen readers announce changes. `percent` goes into the style unchecked, so
 * callers keep it between 0 and 100.
 */
export const ImportBox = ({ title, text, percent, busy, actions, children }: ImportBoxProps) => (
  <section className="qn-import" role="status" aria-busy={busy}>
    <b className="qn-import__title">{title}</b>
    <span className="qn-import__text">{text}</span>
    {actions && <span className="qn-import__actions">{actions}</span>}
    <span className="qn-import__bar" style={{ '--done': `${percent}%` } as CSSProperties} />
    {children}
  </section>
);

/**
 * Whole percents: 1 of 3 gives 33. A total of 0 gives 0 instead of NaN, and rounding lets 399 of
 * 400 already read 100.
 */
export const percentOf = (done: number, total: number): number =>
  total ? Math.min(100, Math.round((done / total) * 100)) : 0;

interface RowState {
  label: string;
  /**
   * Becomes the ending of the label's class name.
   */
  tone: 'reading' | 'ok' | 'skip' | 'fail';
}

/**
 * The Record type makes the compiler ask for an entry here when ImportStatus gains a value.
 */
const rowStates: Record<ImportStatus, RowState> = {
  reading: { label: 'Reading…', tone: 'reading' },
  added: { label: 'Added', tone: 'ok' },
  updated: { label: 'Updated', tone: 'ok' },
  duplicate: { label: 'Already in your library', tone: 'skip' },
  short: { label: 'Too short for a song', tone: 'skip' },
  failed: { label: 'Could not be read', tone: 'fail' },
};

function ImportedSong({ item }: { item: ProgressItem }) {
  const { name, title, artist, where, status } = item;
  // A status that the table lacks at run time shows its own name in the tone of a skipped song.
  const { label, tone } = rowStates[status] ?? { label: status, tone: 'skip' };
  // The artist is given only beside a title; a song shown by its `name` gets just `where`, if
  // there is one.
  const from = [title && artist, where].filter(Boolean).join(' · ');
  return (
    <li className="qn-import__song">
      <span className="qn-import__name" title={name}>
        {title ?? name}
        {from && <span className="qn-import__from"> {from}</span>}
      </span>
      <span className={classNames('qn-import__state', `qn-import__state--${tone}`)}>{label}</span>
    </li>
  );
}
