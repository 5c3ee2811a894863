/*
 * Holds the layout pieces of a form: titled sections, a column grid, a bar for the save buttons
 * and a line that reports results. The others turn props straight into markup; `StatusLine` also
 * remembers what it last showed, to tell news from a mere re-render.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { Card } from './card';
import { classNames } from './classNames';
import { scrollBehavior } from './scrollRegion';
import './form.css';

export interface FormSectionProps {
  title: ReactNode;
  description?: ReactNode;
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export function FormSection({ title, description, action, className, children }: FormSectionProps) {
  return (
    <Card as="section" className={classNames('qn-form-section', className)}>
      <header className="qn-form-section__header">
        <div>
          <h2 className="qn-form-section__title">{title}</h2>
          {description && <p className="qn-form-section__text">{description}</p>}
        </div>
        {action}
      </header>
      {children}
    </Card>
  );
}

export interface FormGridProps {
  cols?: 2 | 3;
  children?: ReactNode;
}

export function FormGrid({ cols = 2, children }: FormGridProps) {
  return <div className={`qn-form-grid qn-form-grid--${cols}`}>{children}</div>;
}

export interface SaveBarProps {
  note?: ReactNode;
  children?: ReactNode;
}

/** Stays at the bottom of the page while it scrolls. */
export function SaveBar({ note, children }: SaveBarProps) {
  return (
    <div className="qn-save-bar">
      {note && <p className="qn-save-bar__note">{note}</p>}
      <div className="qn-save-bar__actions">{children}</div>
    </div>
  );
}

export interface StatusLineProps {
  tone: 'ok' | 'error' | 'muted';
  children?: ReactNode;
}

/** What came of the last press. News scrolls itself into view; a muted line stays where it is. */
export function StatusLine({ tone, children }: StatusLineProps) {
  const line = useRef<HTMLParagraphElement>(null);
  // Tone and text last seen, kept in a ref because writing it must not cause another render.
  const shown = useRef('');

  // Runs after every render, since the text is read from the DOM: `children` may be nodes that
  // can't be compared as text. Rendering "Saved" twice with the tone `ok` scrolls once.
  useEffect(() => {
    const news = `${tone} ${line.current?.textContent}`;
    if (news === shown.current) return;
    shown.current = news;
    // The muted line is recorded before this exit, so when "Saved" comes back after it, that
    // counts as news and scrolls again.
    if (tone === 'muted') return;
    line.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'nearest' });
  });

  return (
    <p ref={line} className={`qn-status-line qn-status-line--${tone}`} role="status">
      {children}
    </p>
  );
}
