import { type ReactNode, useEffect, useRef } from 'react';

/** A step's title and lead. The keyboard and the screen reader go on from here. */
export function StepHead({ title, children }: { title: string; children: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => {
    window.scrollTo(0, 0);
    // The pressed button went with its step; a field that took the focus keeps it.
    if (document.activeElement === document.body) heading.current?.focus({ preventScroll: true });
  }, []);
  return (
    <header className="qn-welcome__head">
      <h1 className="qn-welcome__title" ref={heading} tabIndex={-1}>
        {title}
      </h1>
      <p className="qn-welcome__lead">{children}</p>
    </header>
  );
}
