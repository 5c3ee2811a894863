/*
 * Wraps its content in a styled element and picks the tag from the props.
 */
import type { ComponentProps, ElementType } from 'react';
import { classNames } from './classNames';
import './card.css';

export interface CardProps extends ComponentProps<'div'> {
  variant?: 'plain' | 'outline' | 'raised';
  padding?: 'normal' | 'compact' | 'flush';
  as?: ElementType;
}

/** A container. With `onClick` the whole card is one button. */
export function Card({
  variant = 'plain',
  padding = 'normal',
  as,
  onClick,
  className,
  ...rest
}: CardProps) {
  // `as` wins over `onClick`: a section with a handler stays a section, though it gets the
  // interactive class. The explicit type below keeps a button card inside a form from submitting
  // it.
  const Element: ElementType = as ?? (onClick ? 'button' : 'div');
  return (
    <Element
      type={Element === 'button' ? 'button' : undefined}
      className={classNames(
        'qn-card',
        `qn-card--${variant}`,
        `qn-card--${padding}`,
        onClick && 'qn-card--interactive',
        className,
      )}
      onClick={onClick}
      {...rest}
    />
  );
}
