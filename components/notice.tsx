import type { ComponentProps, ReactElement, ReactNode } from 'react';
import { IconButton } from './button';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './notice.css';

export interface NoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  /** A mark that is no icon stands as it is. */
  icon?: IconName | ReactElement;
  tone?: 'neutral' | 'warm' | 'danger';
  /** A line of its own; a bold start of the text is a `<b>` in it. */
  title?: ReactNode;
  /** Buttons at its end. */
  actions?: ReactNode;
  /** Lets the listener put it away. */
  onDismiss?(): void;
}

/** Something worth knowing, with what can be done about it. */
export function Notice({
  icon = 'info',
  tone = 'neutral',
  title,
  actions,
  onDismiss,
  className,
  children,
  ...rest
}: NoticeProps) {
  return (
    <div className={classNames('qn-notice', `qn-notice--${tone}`, className)} {...rest}>
      {typeof icon === 'string' ? <Icon name={icon} /> : icon}
      <div className="qn-notice__text">
        {title && <b className="qn-notice__title">{title}</b>}
        {children}
      </div>
      {actions && <div className="qn-notice__actions">{actions}</div>}
      {onDismiss && (
        <IconButton
          className="qn-notice__dismiss"
          icon="close"
          label="Dismiss"
          size="sm"
          onClick={() => onDismiss()}
        />
      )}
    </div>
  );
}
