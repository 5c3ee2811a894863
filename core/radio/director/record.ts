/*
 * Does the bookkeeping for a break that aired. `recordBreak` saves it and passes on what it used
 * up, such as inbox entries, quick answers and heads-ups, before it publishes the stored break to
 * the show and its listeners. `journalBreak` separately writes a summary of the subjects to the
 * journal.
 */
import { saveBreak } from '@/core/db';
import { markHeadsUpsAired, markInboxUsed } from '@/core/headsup';
import { journalBreakEntry, journalHeadsUp, noteListMentions } from '@/core/memory';
import { recordIdOf } from '../plan/items';
import { breakTopics } from '../plan/planBreak';
import { agentPorts } from '../ports';
import type { BreakItem, PreparedBreak } from '../types';
import type { Show } from './show';

const idsOf = (items: readonly BreakItem[], segment: BreakItem['segment']) =>
  items.filter((item) => item.segment === segment).map(recordIdOf);

/** Stores what aired, and tells everyone whose news it carried. */
export async function recordBreak(show: Show, ready: PreparedBreak): Promise<void> {
  const { station, plan, packet, songBefore, songAfter } = ready;
  const now = Date.now();
  // `playBreak` empties the text of lines it left out, so what remains here excludes those.
  const lines = ready.lines.filter(({ text }) => text);
  const stored = await saveBreak({
    stationId: station.id,
    at: now,
    lines: lines.map(({ hostId, text }) => ({ hostId, text })),
    topics: breakTopics(plan),
    ...(songBefore && { songBefore }),
    ...(songAfter && { songAfter }),
  });
  await markInboxUsed(idsOf(plan.items, 'inbox'));
  const mentioned = lines.flatMap(({ items = [] }) => items);
  const asked = lines.flatMap(({ asks = [] }) => asks);
  // A failure to note the mentions is swallowed, so that the steps below still run.
  if (mentioned.length) await noteListMentions(mentioned, now, asked).catch(() => {});
  // The question counts as heard only if a line from the app kept its text.
  if (plan.action && lines.some(({ fromApp }) => fromApp)) {
    await agentPorts.questionHeard(plan.action).catch(() => {});
  }
  const answers = packet.listAnswers?.ids;
  if (answers?.length) agentPorts.consumeQuickAnswers(answers);

  const headsUps = idsOf(plan.items, 'headsUp');
  // `deliverHeadsUp` counts the entries marked 'breakin' within the last hour when it picks the
  // moment for the next one.
  const way = plan.kind === 'headsup' ? 'breakin' : 'break';
  await markHeadsUpsAired(headsUps, way, lines[0]?.text).catch(() => {});
  for (const id of headsUps) show.headsUpLines.delete(id);

  show.set({ lastBreak: stored });
  show.studio.events.emit('break', stored);
}

/** What an item of the plan was about, in the words of its source. */
function subjectOf(item: BreakItem, { packet }: PreparedBreak): string | undefined {
  const id = recordIdOf(item);
  switch (item.segment) {
    case 'calendar':
      return packet.calendar?.find((event) => event.id === id)?.title;
    case 'email':
      return packet.email?.find((mail) => mail.id === id)?.subject;
    case 'news':
      // Headlines are matched by the whole item key, unlike the other segments, which use the
      // record id.
      return packet.news?.find((headline) => headline.id === item.key)?.title;
    case 'headsUp':
      return packet.headsUps?.find((headsUp) => headsUp.id === id)?.fact;
    case 'time':
      return undefined;
    // Other segments have no source to quote, so their own name stands as the subject.
    default:
      return item.segment;
  }
}

export async function journalBreak(ready: PreparedBreak): Promise<void> {
  const { plan, station, lines } = ready;
  if (plan.kind === 'headsup') {
    const said = lines[0]?.text;
    if (said) await journalHeadsUp(said);
    return;
  }
  // The empty array makes `flatMap` drop items without a subject, such as the time. Subjects
  // "Dentist" and "Rain" give "Covered: Dentist; Rain", and none at all gives an empty string.
  const subjects = plan.items.flatMap((item) => subjectOf(item, ready) || []);
  const covered = subjects.length ? `Covered: ${subjects.join('; ')}` : '';
  const segments = plan.items.map(({ segment }) => segment);
  await journalBreakEntry(segments, covered, false, station.id);
}
