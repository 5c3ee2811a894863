import type { ReactNode } from 'react';
import { classNames } from '@/components';
import './figures.css';

export interface FiguresProps {
  /** Each number over its label. */
  numbersFirst?: boolean;
  children: ReactNode;
}

/** A few numbers of a settings card, side by side. */
export const Figures = ({ numbersFirst, children }: FiguresProps) => (
  <dl className={classNames('qn-figures', numbersFirst && 'qn-figures--numbers-first')}>
    {children}
  </dl>
);

export interface FigureProps {
  label: string;
  value: ReactNode;
  sub?: ReactNode;
}

export function Figure({ label, value, sub }: FigureProps) {
  return (
    <div className="qn-figures__figure">
      <dt>{label}</dt>
      <dd className="qn-figures__value">{value}</dd>
      {sub && <dd>{sub}</dd>}
    </div>
  );
}
