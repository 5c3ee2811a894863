import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import './hint.css';

/** A quiet sentence under what it explains. Under a single control, use the control's own hint. */
export function Hint({ className, ...rest }: ComponentProps<'p'>) {
  return <p className={classNames('qn-hint', className)} {...rest} />;
}
