/*
 * Builds the text prompt that a host's brain gets for one utterance of a call or chat.
 * listenerKnowledge gathers stored memories and list items; its result is part of the CallMoment
 * that callPrompt turns into headed blocks with a blank line between them. A block with nothing to
 * say is an empty string and is filtered out, so no heading stands alone. callPrompt and
 * promptReach share one transcript limit, so the time reported fits the lines shown.
 */
import type { Host, SongSummary, Track } from '@/core/db';
import { allCards, listBlock, listPacket, memoryFactLine, pickMemories } from '@/core/memory';
import type { ServerAction } from '@/core/radio';
import { formatTime, markFacts, outsideText } from '@/core/text';
import type { CallPrep } from './beforeBrain';
import { callFacts } from './callFacts';
import type { CallContext } from './context';
import type { CallMode } from './persona';
import type { CallLine } from './types';

/**
 * Counts the lines before the one being answered. With 20 lines, the prompt shows numbers 6 to 19
 * and promptReach gives the time of number 6; a shorter transcript falls back to its first line,
 * an empty one to 0.
 */
const transcriptLines = 14;

/** What a host knows of the listener beside the day's facts. */
export interface ListenerKnowledge {
  memories: string[];
  list: string;
}

/** Memories and list items that fit the moment. */
export async function listenerKnowledge(
  said: string,
  topics: string,
  now = Date.now(),
): Promise<ListenerKnowledge> {
  // Both lookups run side by side, and a failure in either costs only its own part: no cards, or
  // an undefined packet handed to listBlock.
  const [cards, list] = await Promise.all([
    allCards().catch(() => []),
    listPacket({ now, callIn: true }).catch(() => undefined),
  ]);
  const picked = pickMemories(cards, { now, topics, callIn: said, max: 6, budget: 600 });
  return { memories: picked.map(memoryFactLine), list: listBlock(list) };
}

/**
 * The Record type makes the compiler demand wording for a newly added status. Spelling out NOT
 * done keeps an open or refused offer from reading as carried out.
 */
const statusWords: Record<ServerAction['status'], string> = {
  proposed: "waiting for the listener's yes, NOT done",
  confirmed: 'being done now',
  executing: 'being done now',
  done: 'done',
  failed: 'NOT done (it failed)',
  cancelled: 'NOT done (the listener said no)',
  expired: 'NOT done (nobody said yes in time)',
  undone: 'undone by the listener',
  undo_failed: 'done (an undo failed)',
};

/**
 * An empty list yields an empty string, heading included, which callPrompt's filters then remove.
 */
const section = (heading: string, lines: readonly string[]) =>
  lines.length > 0 ? [heading, ...lines].join('\n') : '';

const quoted = (text: string) => `"${text}"`;

export interface CallMoment extends ListenerKnowledge {
  mode: CallMode;
  said: string;
  /** Ends with the words to answer. */
  transcript: readonly CallLine[];
  hosts: readonly Host[];
  /** The listener's own; may be missing. */
  name?: string;
  playing?: Track | SongSummary;
  context?: CallContext;
  /** Proposed in this conversation, oldest first. */
  offered: readonly ServerAction[];
  prep: CallPrep;
  /** The co-host may add a word. */
  invitesCoHost: boolean;
  now: number;
}

/** All that the brain reads before it answers one utterance. The order carries weight: the last words count most. */
export function callPrompt(moment: CallMoment): string {
  const { mode, said, transcript, hosts, name, playing, context, offered, prep, now } = moment;
  const [lead, coHost] = hosts;
  const isVoice = mode === 'voice';
  const listener = context?.packet.listener;
  const interests = listener?.interests.join(', ');
  const about = [
    `LISTENER: ${name ?? 'the listener'}`,
    outsideText(listener?.about, 200),
    interests && `Interests: ${interests}`,
  ];
  // These parts are wrapped by markFacts as one piece further down, and only when something is
  // left after the filter.
  const facts = [
    context ? callFacts(context.packet, context.items, now) : '',
    section('WHAT YOU REMEMBER ABOUT THE LISTENER:', moment.memories),
    moment.list,
  ]
    .filter(Boolean)
    .join('\n\n');
  const speaker = ({ who, hostId }: CallLine) =>
    who === 'you' ? (name ?? 'Listener') : (hosts.find(({ id }) => id === hostId)?.name ?? 'Host');
  // The last line is dropped because its words come again near the end, in the JUST SAID or JUST
  // WROTE block.
  const earlier = transcript
    .slice(0, -1)
    .slice(-transcriptLines)
    .map((line) => `${speaker(line)}: ${line.text}`);
  // A co-host line is offered only in voice mode, with a second host present and an invitation;
  // otherwise the lead replies alone.
  const closing =
    isVoice && coHost && moment.invitesCoHost
      ? `Only if it truly fits (a quick joke or a useful add), you may end with ONE short line from ${coHost.name}, on its own line as ${quoted(`${coHost.name}: ...`)}. Otherwise reply alone.`
      : `Reply as ${lead?.name}${isVoice ? ', spoken words only' : ''}.`;
  const song =
    playing && `${quoted(playing.title)}${playing.artist ? ` by ${playing.artist}` : ''}`;
  return [
    `NOW: ${formatTime(now, { weekday: 'long', month: 'long', day: 'numeric', hour: 'numeric', minute: '2-digit' })}`,
    about.filter(Boolean).join('. '),
    song ? `${isVoice ? 'PAUSED FOR THE CALL' : 'PLAYING NOW'}: ${song}` : '',
    facts && markFacts(facts),
    section(
      "WHAT YOU OFFERED TO DO IN THIS CONVERSATION (the app's real status):",
      offered.map(
        ({ summary, status }) => `- ${outsideText(summary, 160)}: ${statusWords[status]}`,
      ),
    ),
    section('WHAT JUST HAPPENED (done by the app, true):', prep.facts),
    prep.tasks.length > 0 ? `FOR THIS REPLY: ${prep.tasks.join(' ')}` : '',
    section(
      isVoice ? 'THE CALL SO FAR:' : 'THE CHAT SO FAR:',
      earlier.length > 0 ? earlier : ['(it just started)'],
    ),
    `${(name ?? 'the listener').toUpperCase()} JUST ${isVoice ? 'SAID' : 'WROTE'}: ${quoted(said)}`,
    closing,
  ]
    .filter(Boolean)
    .join('\n\n');
}

/** How far back a host's words still stand in the prompt. */
export const promptReach = (transcript: readonly CallLine[]): number =>
  transcript.slice(0, -1).at(-transcriptLines)?.at ?? transcript[0]?.at ?? 0;
