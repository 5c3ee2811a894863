/*
 * Draws placeholders for content that is loading, as single blocks or as a stack of text lines,
 * hidden from screen readers.
 */
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import './skeleton.css';

export interface SkeletonProps extends ComponentProps<'span'> {
  /** Pixels, or any CSS length. */
  width?: number | string;
  height?: number | string;
  /**
   * Ignored for a circle, whose rounding is left to its class.
   */
  radius?: number | string;
  circle?: boolean;
}

/** Keeps the room of what is loading. */
export function Skeleton({
  width = '100%',
  height = 14,
  radius,
  circle,
  className,
  style,
  ...rest
}: SkeletonProps) {
  // The caller's style is spread last and so wins over width, height and radius.
  return (
    <span
      className={classNames('qn-skeleton', circle && 'qn-skeleton--circle', className)}
      style={{ width, height, borderRadius: circle ? undefined : radius, ...style }}
      aria-hidden="true"
      {...rest}
    />
  );
}

/**
 * The last line is shorter, like the end of a paragraph: three lines are 100%, 100% and 62% wide.
 */
export function SkeletonText({ lines = 3, className }: { lines?: number; className?: string }) {
  return (
    <span className={classNames('qn-skeleton-text', className)} aria-hidden="true">
      {Array.from({ length: lines }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
        <Skeleton key={line} height={12} width={line === lines - 1 ? '62%' : '100%'} />
      ))}
    </span>
  );
}
