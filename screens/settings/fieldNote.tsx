import type { ReactNode } from 'react';

/** Stands in a form where there is nothing to choose. */
export function FieldNote({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    <div className="qn-field">
      <span className="qn-field__label">{label}</span>
      <p className="qn-field__message">{children}</p>
    </div>
  );
}
