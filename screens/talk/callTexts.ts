/*
 * Picks the one line that tells how a call stands. callStatusText takes the first case that fits,
 * and an error goes before everything else. While a host thinks, liveStatusText may have something
 * more exact to tell; otherwise the fixed text of the status is used.
 */
import { type CallState, elapsedReasoningMs, type LiveActivity } from '@/core/calls';

const statusTexts: Record<CallState['status'], string> = {
  ringing: 'Calling...',
  listening: 'Listening',
  thinking: 'Waiting for the answer…',
  speaking: 'Talking',
  ending: 'Hanging up...',
  ended: 'Call ended',
};

/** What a host does while the listener waits; nothing when there is nothing to tell yet. */
function liveStatusText(live: LiveActivity, name: string, now: number): string | undefined {
  if (live.loading) return live.loading;
  if (live.tool) return `${live.tool}…`;
  if (live.reasoningSince !== undefined) {
    // Never "0 s": 400 ms rounds to 0 and is raised to 1, while 2600 ms gives 3.
    const seconds = Math.max(1, Math.round(elapsedReasoningMs(live, now) / 1000));
    return `${name} is thinking… ${seconds} s`;
  }
  return live.text ? `${name} is answering…` : undefined;
}

interface Names {
  lead: string;
  speaking?: string;
}

export function callStatusText(
  { status, mic, error, live }: Pick<CallState, 'status' | 'mic' | 'error' | 'live'>,
  { lead, speaking }: Names,
  now: number,
): string {
  if (error) return 'Could not call';
  if (status === 'speaking' && speaking) return `${speaking} is talking`;
  // This is false or undefined when there is nothing to tell, and the status then ends at "Waiting
  // for the answer…".
  const doing = status === 'thinking' && live && liveStatusText(live, lead, now);
  if (doing) return doing;
  if (status === 'listening' && mic === 'muted') return 'Muted';
  // Muted has been dealt with above, so this is for a microphone that is missing or blocked.
  if (status === 'listening' && mic !== 'on') return 'Type to talk';
  return statusTexts[status];
}
