import type { ReactNode } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './notice.css';

export interface NoticeProps {
  icon?: IconName;
  tone?: 'neutral' | 'warm' | 'danger';
  /** A line of its own; a bold start of the text is a `<b>` in it. */
  title?: ReactNode;
  /** Buttons at its end. */
  actions?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** Something worth knowing, with what can be done about it. */
export function Notice({
  icon = 'info',
  tone = 'neutral',
  title,
  actions,
  className,
  children,
}: NoticeProps) {
  return (
    <div className={classNames('qn-notice', `qn-notice--${tone}`, className)}>
      <Icon name={icon} />
      <div className="qn-notice__text">
        {title && <b className="qn-notice__title">{title}</b>}
        {children}
      </div>
      {actions && <div className="qn-notice__actions">{actions}</div>}
    </div>
  );
}
