/*
 * Stands in for content that is not there: a heading with an optional icon, text and actions. The
 * inside is built once and then put either in a `Card` or in a plain div, and either one receives
 * the class names and the remaining props.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Card } from './card';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './emptyState.css';

/**
 * The div's own `title` is a string for the tooltip; it is left out so that the heading can be a
 * node.
 */
export interface EmptyStateProps extends Omit<ComponentProps<'div'>, 'title' | 'children'> {
  icon?: IconName;
  title: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  size?: 'normal' | 'compact';
  /** Puts it on a card. */
  card?: boolean;
}

export function EmptyState({
  icon,
  title,
  description,
  actions,
  size = 'normal',
  card,
  className,
  ...rest
}: EmptyStateProps) {
  const names = classNames('qn-empty', `qn-empty--${size}`, className);
  const content = (
    <>
      {icon && (
        <span className="qn-empty__icon">
          <Icon name={icon} size={size === 'compact' ? 20 : 26} />
        </span>
      )}
      <h2 className="qn-empty__title">{title}</h2>
      {description && <p className="qn-empty__text">{description}</p>}
      {actions && <div className="qn-empty__actions">{actions}</div>}
    </>
  );
  return card ? (
    <Card className={names} {...rest}>
      {content}
    </Card>
  ) : (
    <div className={names} {...rest}>
      {content}
    </div>
  );
}
