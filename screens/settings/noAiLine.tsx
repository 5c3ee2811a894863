import { Icon } from '@/components';
import { hostHasBrain } from '@/core/brains';
import type { Host } from '@/core/db';
import { providersStore } from '@/stores';
import './noAiLine.css';

/** Says that a host reads scripted lines, as long as no AI writes theirs. */
export function NoAiLine({ host }: { host: Host }) {
  const scripted = providersStore(({ ready, brains }) => ready && !hostHasBrain(host, brains));
  if (!scripted) return null;
  return (
    <span className="qn-no-ai">
      <Icon name="audio-lines" size={14} />
      Reading scripted lines, no AI yet
    </span>
  );
}
