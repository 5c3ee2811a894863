import type { ComponentProps } from 'react';
import './outsideLink.css';

/** A button that reads as a link within a text. */
export function TextButton(props: ComponentProps<'button'>) {
  return <button type="button" className="qn-text-link" {...props} />;
}
