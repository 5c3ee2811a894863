import { handleCallCommand } from '@/core/agent';
import type { Station } from '@/core/db';
import { snoozeLastHeadsUp } from '@/core/headsup';
import {
  applyMemoryCommand,
  journalGotIt,
  journalSaid,
  type MemoryOutcome,
  memoryConfirmation,
} from '@/core/memory';
import { songOnOfflineDeviceText } from '@/core/player';
import {
  agentPorts,
  type Effect,
  type FocusOutcome,
  focusLine,
  focusPrompt,
  handleFocusRequest,
  isVagueRequest,
  notionSpokenLine,
  PhrasePicker,
  parseSongRequest,
  type SongRequestResult,
} from '@/core/radio';
import { isAcknowledgement } from '@/core/text';
import type { CallMode } from './persona';
import type { CallDeps } from './types';

/** What was done before any brain thinks. */
export interface CallPrep {
  /** For the brain: what just happened, and what to do about it. */
  facts: string[];
  tasks: string[];
  /** What a host says when no brain answers. */
  scripted: string[];
  focus?: FocusOutcome;
  memory?: MemoryOutcome;
  action?: Effect;
}

const quietly = <Value>(step: Promise<Value>): Promise<Value | undefined> =>
  step.catch(() => undefined);

const otherCalendar = /\b(?:calendar|google tasks?|invit(?:e|ation)s?|rsvp)\b/i;

function songLine({ query, found, offline }: SongRequestResult, mode: CallMode): string {
  if (found) {
    const by = found.artist ? ` by ${found.artist}` : '';
    return `You got it. "${found.title}"${by} plays ${mode === 'voice' ? 'right after this call' : 'next'}.`;
  }
  if (offline) return songOnOfflineDeviceText(offline);
  return `I looked for ${query}, but it is not in your music, sorry.`;
}

/** Does what needs no brain; without one, all that the listener's words plainly ask. */
export async function beforeBrain(
  said: string,
  {
    station,
    mode,
    deps,
    hasBrain,
    signal,
  }: { station: Station; mode: CallMode; deps: CallDeps; hasBrain: boolean; signal?: AbortSignal },
): Promise<CallPrep> {
  const prep: CallPrep = { facts: [], tasks: [], scripted: [] };
  if (isAcknowledgement(said)) {
    const headsUp = await quietly(snoozeLastHeadsUp());
    if (headsUp) await quietly(journalGotIt(headsUp.title));
  }
  await quietly(journalSaid(said));

  const handleFocus = deps.focus ?? ((words: string) => handleFocusRequest(words, station));
  const focus = await quietly(handleFocus(said));
  if (focus) {
    return {
      ...prep,
      focus,
      facts: [focusPrompt(focus)],
      tasks: ['Answer about the music as WHAT JUST HAPPENED says, in a few words.'],
      scripted: [focusLine(focus)],
    };
  }
  if (hasBrain) return prep;

  const memory = await quietly(applyMemoryCommand(said, 'call'));
  if (memory) return { ...prep, memory, scripted: [memoryConfirmation(memory)] };

  const song = parseSongRequest(said);
  const request = song && !isVagueRequest(song.query) && (await quietly(deps.requestSong(said)));
  if (request) return { ...prep, scripted: [songLine(request, mode)] };

  if (!otherCalendar.test(said) || /notion/i.test(said)) {
    const write = await quietly(agentPorts.notionFromCall(said, station, signal));
    if (write) {
      const picker = new PhrasePicker(Math.random);
      const line = notionSpokenLine(write, (templates, values) => picker.pick(templates, values));
      return { ...prep, scripted: [line] };
    }
  }
  const action = await quietly(handleCallCommand({ said, origin: 'call-in', signal }));
  return { ...prep, action };
}
