/*
 * Keeps one list of entries per station in the key-value table and changes it in two ways:
 * rememberShowLine adds a line that was aired, editShowMemory applies a listener's edit. Both pass
 * a function from old entries to new ones to updateShowMemory, which runs it inside a transaction
 * and prunes the result. Adding a line can also touch older entries, marking a thread as answered,
 * a memory as used or a pair of hosts as sharing another day.
 */
import { changeKv, db, getKv, type Host } from '@/core/db';
import { dayKey } from '@/core/text';
import { addressedHostInLine, asksSomething } from '../parse/addressed';
import type { BreakLine } from '../types';
import { isOpenThread, isPair, maxKept, pruneEntries } from './entries';
import { isShareableShowText } from './publicTalk';
import type { ShowBrief, ShowMemoryEntry } from './types';

type Entries = readonly ShowMemoryEntry[];

const keyOf = (stationId: string) => `show-memory:${stationId}`;

export const readShowMemory = async (stationId: string): Promise<ShowMemoryEntry[]> =>
  (await getKv<ShowMemoryEntry[]>(keyOf(stationId)))?.value ?? [];

/** One step, so that a line on air and an edit on screen never lose each other's changes. */
async function updateShowMemory(
  stationId: string,
  change: (entries: Entries) => Entries | undefined,
  now: number,
): Promise<void> {
  // The station is looked up in the same transaction as the write, so a line that airs after its
  // station was deleted leaves no orphaned list behind.
  await db.transaction('rw', db.kv, db.stations, async () => {
    if (!(await db.stations.get(stationId))) return;
    await changeKv<ShowMemoryEntry[]>(keyOf(stationId), (entries = []) => {
      // A change with nothing to store returns undefined, which is passed on as it is, without
      // pruning.
      const changed = change(entries);
      return changed && pruneEntries(changed, now);
    });
  });
}

export interface AiredLine {
  /** The station's id, and the id of the break on air. */
  station: string;
  show: string;
  /**
   * Together with show it forms the entry's id, "a:0" for the first line of break "a", so it must
   * be unique within a break.
   */
  index: number;
  at: number;
  cast: readonly Host[];
  line: BreakLine;
  /** The plan is public talk, and the line tells nothing of the listener. */
  publicTalk: boolean;
  /**
   * The brief the hosts had for this break; replies and callbacks to earlier breaks are matched
   * against it.
   */
  brief?: ShowBrief;
}

/**
 * The text counts too: once the listener has corrected an entry, a reply or callback based on the
 * old wording no longer matches it.
 */
const sameEntry = (a: ShowMemoryEntry, b: ShowMemoryEntry | undefined) =>
  a.id === b?.id && a.text === b.text;

function newEntry(
  { show, index, at, cast, line }: AiredLine,
  speaker: Host,
  partner: ShowMemoryEntry | undefined,
): ShowMemoryEntry {
  const others = cast.filter(({ id }) => id !== speaker.id);
  // An explicit addressee wins, then a name found in the text. An ask that names nobody goes to
  // the co-host only if there is just one: with Maya and Leo it is Leo, with Nia added it stays
  // open.
  const addressee =
    cast.find(({ id }) => id === line.addressedTo) ??
    addressedHostInLine(line.text, others) ??
    (line.showCue === 'ask' && others.length === 1 ? others[0] : undefined);
  const cue = line.showCue;
  const asks = cue === 'ask' || asksSomething(line.text);
  // A question with no addressee counts as one only when it is deferred; otherwise it falls
  // through to its cue and an ask ends up a plain line. An occasion needs a partner to share it.
  const kind =
    asks && (addressee || line.deferred)
      ? 'question'
      : cue === 'promise' || cue === 'detail' || (cue === 'occasion' && partner)
        ? cue
        : 'line';
  // A promise is addressed to its own speaker, so that answeredThread finds it when that same host
  // keeps it.
  const to = kind === 'question' ? addressee : kind === 'promise' ? speaker : undefined;
  return {
    id: `${show}:${index}`,
    show,
    at,
    day: dayKey(at),
    audience: cast.map(({ id }) => id),
    speaker: speaker.id,
    name: speaker.name,
    text: line.text,
    quote: line.text,
    kind,
    ...(to && { to: to.id, toName: to.name }),
    ...(partner && { partner: partner.speaker, partnerName: partner.name }),
  };
}

/** The thread that a line answers: of this break, or the one the hosts were reminded of. */
function answeredThread(
  entries: Entries,
  { line, at, show, brief }: AiredLine,
): ShowMemoryEntry | undefined {
  if (line.showCue !== 'reply' && !line.answered) return undefined;
  // Entries are stored oldest first, so this takes the latest match. A thread with no addressee
  // must be named by answersThread and cannot be answered by the host who opened it. A thread from
  // another break counts only if it was the question in the brief.
  return entries.findLast(
    (entry) =>
      (entry.to === line.hostId ||
        (!entry.to && entry.id === line.answersThread && entry.speaker !== line.hostId)) &&
      isOpenThread(entry, at) &&
      ((entry.show === show && !entry.corrected) || sameEntry(entry, brief?.question)),
  );
}

/** Counts the days on which two hosts were on air together. */
function notePair(entries: Entries, entry: ShowMemoryEntry, partner: ShowMemoryEntry): Entries {
  // Both ids are looked up in either role, so Leo after Maya and Maya after Leo count as the same
  // pair.
  const two = [entry.speaker, partner.speaker];
  const known = entries.find(
    (pair) => isPair(pair) && two.includes(pair.speaker) && two.includes(pair.partner ?? ''),
  );
  if (known) {
    // Further exchanges on the same day leave the count alone.
    if (known.lastSharedDay === entry.day) return entries;
    const sharedDays = (known.sharedDays ?? 1) + 1;
    return entries.map((pair) =>
      pair === known ? { ...pair, sharedDays, lastSharedDay: entry.day } : pair,
    );
  }
  // The pair entry is a copy of the line's entry without its addressee and reply link, which
  // belong to the line alone. The partner stays, as the lookup above depends on it.
  const { to: _, toName: __, replyTo: ___, ...shared } = entry;
  return [
    ...entries,
    {
      ...shared,
      id: `${entry.id}:pair`,
      kind: 'occasion',
      text: `${entry.name} and ${partner.name} shared the mic.`,
      quote: `${partner.name}: ${partner.quote} / ${entry.name}: ${entry.quote}`,
      sharedDays: 1,
      lastSharedDay: entry.day,
    },
  ];
}

/** Remembers a line once it was heard, when it is the hosts' own talk. */
export async function rememberShowLine(aired: AiredLine): Promise<void> {
  const { station, at, cast, line, publicTalk, brief } = aired;
  const speaker = cast.find(({ id }) => id === line.hostId);
  if (!publicTalk || !speaker || line.items?.length || line.asks?.length) return;
  if (!isShareableShowText(line.text)) return;

  await updateShowMemory(
    station,
    (entries) => {
      // Pair entries carry a speaker as well, so they are left out lest one pass for the last
      // spoken line.
      const partner = entries.findLast(
        (entry) => entry.show === aired.show && entry.speaker !== speaker.id && !isPair(entry),
      );
      const entry = newEntry(aired, speaker, partner);
      // Reporting the same line twice changes nothing.
      if (entries.some(({ id }) => id === entry.id)) return undefined;

      const thread = answeredThread(entries, aired);
      if (thread) entry.replyTo = thread.id;
      const recalled = (old: ShowMemoryEntry) =>
        line.showCue === 'recall' &&
        (sameEntry(old, brief?.memory) || sameEntry(old, brief?.recent));
      // The thread is recognised by identity, so this has to map the very array that
      // answeredThread searched.
      const touched = entries.map((old) => ({
        ...old,
        ...(old === thread && { answeredBy: entry.id }),
        ...(recalled(old) && { lastUsed: at }),
      }));
      return [...(partner ? notePair(touched, entry, partner) : touched), entry];
    },
    at,
  );
}

export type ShowMemoryEdit = 'forget' | 'correct' | 'keep' | 'close';

function edited(
  entries: Entries,
  entry: ShowMemoryEntry,
  operation: ShowMemoryEdit,
  text: string,
): Entries {
  const patch = (fields: Partial<ShowMemoryEntry>) =>
    entries.map((old) => (old === entry ? { ...old, ...fields } : old));
  switch (operation) {
    case 'forget':
      // Forgetting a line also removes the pair entry that quotes it. The match uses quote, which
      // a correction leaves unchanged.
      return entries.filter(
        (old) =>
          old !== entry &&
          !(isPair(old) && old.show === entry.show && old.quote.includes(entry.quote)),
      );
    case 'correct':
      return patch({ text, corrected: true });
    case 'keep':
      // Only pinning is limited; with a hundred kept entries, one can still be unpinned.
      if (!entry.kept && entries.filter(({ kept }) => kept).length >= maxKept) {
        throw new Error('Unpin an older memory first.');
      }
      return patch({ kept: !entry.kept });
    case 'close':
      return entry.kind === 'question' || entry.kind === 'promise'
        ? patch({ answeredBy: 'manual' })
        : entries;
  }
}

/** What the listener changes in the station editor. */
export async function editShowMemory(
  stationId: string,
  entryId: string,
  operation: ShowMemoryEdit,
  text = '',
  now = Date.now(),
): Promise<void> {
  const correction = text.trim();
  if (operation === 'correct' && (correction.length > 500 || !isShareableShowText(correction))) {
    throw new Error('Use a short, non-sensitive show detail.');
  }
  await updateShowMemory(
    stationId,
    (entries) => {
      // An unknown id yields undefined, so an entry pruned in the meantime is simply left alone.
      const entry = entries.find(({ id }) => id === entryId);
      return entry && edited(entries, entry, operation, correction);
    },
    now,
  );
}
