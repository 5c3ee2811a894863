/*
 * Draws a small label whose look comes from class names built out of tone and size. `OnAirBadge`
 * is a preset over `Badge` that turns one boolean into tone, dot and wording.
 */
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import './badge.css';

export interface BadgeProps extends ComponentProps<'span'> {
  tone?: 'neutral' | 'accent' | 'warm' | 'ok' | 'danger' | 'solid';
  /** A live dot pulses. */
  dot?: boolean | 'live';
  size?: 'md' | 'lg';
}

export function Badge({
  tone = 'neutral',
  dot,
  size = 'md',
  className,
  children,
  ...rest
}: BadgeProps) {
  return (
    <span
      className={classNames('qn-badge', `qn-badge--${tone}`, `qn-badge--${size}`, className)}
      {...rest}
    >
      {dot && (
        <span
          className={classNames('qn-badge__dot', dot === 'live' && 'qn-badge__dot--live')}
          aria-hidden="true"
        />
      )}
      {children}
    </span>
  );
}

/**
 * Leaves out what `onAir` decides, since the spread in `OnAirBadge` comes last and would win over
 * it.
 */
export interface OnAirBadgeProps extends Omit<BadgeProps, 'tone' | 'dot' | 'children'> {
  onAir: boolean;
}

export function OnAirBadge({ onAir, ...rest }: OnAirBadgeProps) {
  return (
    <Badge tone={onAir ? 'solid' : 'neutral'} dot={onAir ? 'live' : true} {...rest}>
      {onAir ? 'On air' : 'Off air'}
    </Badge>
  );
}
