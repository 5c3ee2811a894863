import type { ReactNode } from 'react';
import { isDesktop, isNative, openLink } from '@/core/platform';
import './outsideLink.css';

/** A link within a text that leaves the app: to a new tab, or out of the phone's or desktop's shell. */
export function OutsideLink({ href, children }: { href: string; children: ReactNode }) {
  return (
    <a
      className="qn-text-link"
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        if (!isNative && !isDesktop) return;
        event.preventDefault();
        openLink(href);
      }}
    >
      {children}
    </a>
  );
}
