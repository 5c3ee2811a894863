import type { ReactNode } from 'react';
import { classNames, Icon, type IconName } from '@/components';
import './logRow.css';

interface LogRowProps {
  icon: IconName;
  tone?: 'warm' | 'danger';
  title: ReactNode;
  /** Each on a line of its own; empty ones are left out. */
  lines: readonly (string | undefined)[];
  /** It was taken back. */
  undone?: boolean;
  trailing?: ReactNode;
}

/** One of the things that hosts did or said, in a `LogList`. */
export const LogRow = ({ icon, tone, title, lines, undone, trailing }: LogRowProps) => (
  <li className={classNames('qn-log__row', tone && `qn-log__row--${tone}`)}>
    <Icon name={icon} size={18} />
    <div>
      <p className="qn-log__title">{undone ? <s>{title}</s> : title}</p>
      {lines.map((line) => line && <p key={line}>{line}</p>)}
    </div>
    {trailing}
  </li>
);

export const LogList = ({ children }: { children: ReactNode }) => (
  <ul className="qn-log">{children}</ul>
);
