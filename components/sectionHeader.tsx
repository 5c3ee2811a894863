/*
 * Lays out the heading of a section, with optional lines above and below the title and an optional
 * action after them.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './classNames';
import './sectionHeader.css';

export interface SectionHeaderProps extends Omit<ComponentProps<'header'>, 'title' | 'children'> {
  title: ReactNode;
  subtitle?: ReactNode;
  eyebrow?: ReactNode;
  action?: ReactNode;
  /**
   * Sets the level in the document's outline; the class stays the same, so a style bound to it
   * holds for h1 to h4 alike.
   */
  as?: 'h1' | 'h2' | 'h3' | 'h4';
}

export function SectionHeader({
  title,
  subtitle,
  eyebrow,
  action,
  as: Heading = 'h2',
  className,
  ...rest
}: SectionHeaderProps) {
  return (
    <header className={classNames('qn-section-header', className)} {...rest}>
      <div className="qn-section-header__text">
        {eyebrow && <p className="qn-section-header__eyebrow">{eyebrow}</p>}
        <Heading className="qn-section-header__title">{title}</Heading>
        {subtitle && <p className="qn-section-header__subtitle">{subtitle}</p>}
      </div>
      {action && <div className="qn-section-header__action">{action}</div>}
    </header>
  );
}
