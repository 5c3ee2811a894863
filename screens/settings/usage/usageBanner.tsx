import { Notice } from '@/components';
import { useUsage } from './usageStore';
import { usageNotice } from './usageTexts';

/** Says when something the online service includes runs out, and what fills in. */
export function UsageBanner() {
  const usage = useUsage();
  const notice = usage && usageNotice(usage);
  if (!notice) return null;
  const { mark, text } = notice;
  return (
    <Notice
      role="status"
      icon="gauge"
      tone={mark === 'reached' || mark === 'paused' ? 'warm' : 'neutral'}
      data-usage={mark}
    >
      {text}
    </Notice>
  );
}
