import type { Station } from '@/core/db';
import { applyMemoryCommand } from '@/core/memory';
import { agentPorts, type CallInOutcome } from '../ports';
import type { SongRequestResult } from './types';

const otherCalendar = /\b(?:calendar|google tasks?|invit(?:e|ation)s?|rsvp)\b/i;

const quietly = <Value>(step: Promise<Value>): Promise<Value | undefined> =>
  step.catch(() => undefined);

interface Listener {
  station: Station;
  requestSong: (words: string) => Promise<SongRequestResult | undefined>;
  signal?: AbortSignal;
}

/** Does what the listener's words plainly ask, without a brain: the first thing that fits. */
export async function followWords(
  said: string,
  { station, requestSong, signal }: Listener,
): Promise<CallInOutcome> {
  const memory = await quietly(applyMemoryCommand(said, 'call'));
  if (memory) return { memory };
  const request = await quietly(requestSong(said));
  if (request) return { request };
  if (!otherCalendar.test(said) || /\bnotion\b/i.test(said)) {
    const notion = await quietly(agentPorts.notionFromCall(said, station, signal));
    if (notion) return { notion };
  }
  const action = await quietly(agentPorts.handleCallCommand({ said, origin: 'call-in', signal }));
  return action ? { action } : {};
}
