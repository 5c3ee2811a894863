/*
 * Turns what the listener's AI app wrote into at most one outcome for each call. With a brain, one
 * unread note gets a tool turn and the other two ways are not tried. Without one, a Notion
 * proposal comes first and plain list commands second. Two marks are kept apart: the read list
 * says that a brain was given the note, while markInboxUsed says that something was done about it.
 */
import { hostBrainFor, localTimeZone, lookupContext } from '@/core/brains';
import { changeKv, getProfile, getSettings, type Station } from '@/core/db';
import { type InboxItem, markInboxUsed, pollInbox } from '@/core/headsup';
import { learnFromWords } from '@/core/memory';
import type { AppNotesOutcome, Effect } from '@/core/radio';
import { outsideText } from '@/core/text';
import { askToAct, notionFromAiApp } from '../actions';
import { handleCallCommand } from '../actions/callCommand';
import type { ToolEffect } from '../types';
import { parseListCommand } from '../words';
import { runAgentTurn } from './agentTurn';
import { toolTurnOutcome } from './outcome';

/**
 * Counted from the `now` of aiAppInbox, so polling and preparing use up part of it.
 */
const turnMs = 20_000;
const noteLength = 600;
const commandsAtOnce = 2;

const readKey = 'agent:inbox-read';
const readAtMost = 200;

const refOf = ({ id }: InboxItem) => `inbox:${id}`;

/** What the listener's own AI app asks of the hosts: one note before each break. */
export async function aiAppInbox(
  station: Station,
  now = Date.now(),
): Promise<AppNotesOutcome | undefined> {
  const { aiApps } = (await getSettings()).connections;
  const items = await pollInbox(aiApps?.enabled !== false, now).catch(() => []);
  // A failure counts as handled: the empty outcome stops the call here, and the ways without a
  // brain are not tried on the same notes.
  const handled = await handleAiAppNote(station, items, now).catch((): AppNotesOutcome => ({}));
  if (handled) return handled.action || handled.notion ? handled : undefined;
  // A failed Notion proposal counts as none, so the list commands still get their chance.
  const action =
    (await askForNotion(station).catch(() => undefined)) ?? (await followCommand(items, now));
  return action && { action };
}

/** The first unread note that a brain is given; nothing without a brain. */
async function handleAiAppNote(
  station: Station,
  items: readonly InboxItem[],
  now: number,
): Promise<AppNotesOutcome | undefined> {
  // Undefined means that there is no brain and lets the caller go on; an empty object means that
  // there is a brain but nothing to tell.
  const speaker = await hostBrainFor(station).catch(() => undefined);
  if (!speaker) return undefined;
  const note = await takeNote(items);
  if (!note) return {};

  const { host, brain } = speaker;
  const [settings, { callMe, name }] = await Promise.all([getSettings(), getProfile()]);
  const listener = callMe || name || 'the listener';
  const { text } = note;
  const { effects } = await runAgentTurn({
    turn: 'ai-app',
    brain,
    system: [
      `You are ${host.name}, a host on the radio station ${station.name}. ${listener}'s own AI app (their assistant) sent the hosts a note.`,
      'When the note asks the hosts to do something you can do, do it with your tools. When it is only information, do nothing and answer "noted".',
      'Answer in one short sentence: what you did.',
    ].join('\n'),
    user: `NOW: ${String(new Date(now)).slice(0, 21)}\n\nTHE NOTE FROM THE AI APP: "${outsideText(text, noteLength)}"`,
    said: text,
    ctx: await lookupContext(settings, { news: [] }, host, 'question'),
    maxSteps: 3,
    maxCalls: 4,
    maxTokens: 200,
    deadline: now + turnMs,
  });
  // Skipped when the turn itself stored a memory. It is not awaited, so the break does not wait
  // for it and a failure changes nothing.
  if (!effects.some(({ kind }) => kind === 'memory')) {
    learnFromWords(text, 'app', { stationId: station.id }).catch(() => {});
  }
  // What only informs stays for the hosts to tell.
  if (effects.length === 0) return {};
  // Comes after the turn, since only its effects tell whether the note was acted on. A memory
  // alone is enough.
  await markInboxUsed([note.id]);
  const action = await outcomeOf(effects);
  const write = effects.find((effect) => effect.kind === 'notion')?.write;
  return { ...(action && { action }), ...(write && { notion: write }) };
}

/** Marked before the turn: a note that makes a brain fail is not tried again with every break. */
async function takeNote(items: readonly InboxItem[]): Promise<InboxItem | undefined> {
  // Choosing and marking share one callback, so the note is checked against the very list it is
  // added to. The new id goes last and the cut drops the oldest: with 200 ids stored, the first
  // one leaves. Blank notes are passed over without being marked.
  let note: InboxItem | undefined;
  await changeKv<string[]>(readKey, (read = []) => {
    note = items.find(({ id, kind, text }) => kind === 'note' && text.trim() && !read.includes(id));
    return note && [...read, note.id].slice(-readAtMost);
  });
  return note;
}

/**
 * Questions and results of toolTurnOutcome go first; the app's own changes are told only when it
 * gives nothing. A change "Added "Call the plumber" to Your list" becomes "Your AI app asked me to
 * help, so: Added "Call the plumber" to Your list." Effects of other kinds give undefined.
 */
async function outcomeOf(effects: readonly ToolEffect[]): Promise<Effect | undefined> {
  const outcome = await toolTurnOutcome(effects);
  if (outcome?.kind === 'asked') {
    return { ...outcome, line: `Your AI app asked me to do something. ${outcome.line}` };
  }
  if (outcome) return outcome;
  const changes = effects.flatMap((effect) =>
    effect.kind === 'changed' ? outsideText(effect.change.what) : [],
  );
  if (changes.length === 0) return undefined;
  const told = changes.join('; ');
  return {
    kind: 'added',
    fact: `FROM THE LISTENER'S AI APP, DONE: ${told}.`,
    line: `Your AI app asked me to help, so: ${told}.`,
  };
}

/** Without a brain: what the notes ask to have in Notion is proposed, never written. */
async function askForNotion(station: Station): Promise<Effect | undefined> {
  const found = await notionFromAiApp(station);
  if (!found) return undefined;
  const { item, ask } = found;
  // Marked before the policy is read, so the note is used up even when adding to Notion is off.
  await markInboxUsed([item.id]);
  const { agent } = (await getSettings()).connections;
  if (agent?.policy?.notion_add === 'off') return undefined;
  const words = { origin: 'ai-app', said: item.text, ref: refOf(item) } as const;
  return askToAct('notion.add', { ...ask }, words);
}

async function followCommand(
  items: readonly InboxItem[],
  now: number,
): Promise<Effect | undefined> {
  const context = { now, tz: localTimeZone() ?? 'UTC' };
  // Filtered before the cut, so chatter takes no turn: when only the third and fifth notes are
  // commands, both are tried. The first effect ends the loop, and a command without one stays
  // unmarked.
  const commands = items.filter(
    ({ kind, text }) => kind === 'note' && parseListCommand(text, context),
  );
  for (const item of commands.slice(0, commandsAtOnce)) {
    const effect = await handleCallCommand({
      said: item.text,
      origin: 'ai-app',
      ref: refOf(item),
      now,
    }).catch(() => undefined);
    if (effect) {
      await markInboxUsed([item.id]);
      return effect;
    }
  }
  return undefined;
}
