import { AccountHint } from '@/components';
import { useUsage } from './usageStore';
import { includedText } from './usageTexts';
import './includedPanel.css';

/** In place of a form: what the online service brings along, and how much of it is left. */
export function IncludedPanel({ kind }: { kind: 'brain' | 'voices' }) {
  const left = includedText(kind, useUsage());
  return (
    <div className="qn-included">
      <AccountHint icon="sparkles">Nothing to set up, no key.</AccountHint>
      {left && <AccountHint icon="gauge">{left}</AccountHint>}
    </div>
  );
}
