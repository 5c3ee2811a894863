/*
 * Turns the calendar events, mails and Notion notes of a packet into list items, then brings the
 * rest of the list up to date. The order matters: new items go in first, the open ones are read
 * after that, and thanks and read-only events are checked against them. Google Tasks are synced
 * last. The counts cover harvested items only, and a refresh that fails gives zeros instead of an
 * error.
 */
import { localTimeZone } from '@/core/brains';
import { getSettings } from '@/core/db';
import { serial } from '@/core/flow';
import { notionNotes } from '@/core/headsup';
import {
  addListItem,
  type ContextPacket,
  dismissListItem,
  openListItems,
  updateListItem,
} from '@/core/memory';
import { latestDossiers } from '@/core/research';
import { readOnlyPrepareIds } from '@/core/text';
import { syncGoogleTasks } from './googleTaskSync';
import { harvestListItems } from './harvest';
import { knownSenders } from './knownSenders';
import { linkPlanMemories } from './planMemories';
import { thanksSuggestsDone } from './thanks';

interface Refreshed {
  added: number;
  merged: number;
}

const nothing: Refreshed = { added: 0, merged: 0 };
const queued = serial();

/** Puts on Your list what the hosts have just read that the listener has to do. */
export const refreshList = (
  packet: Pick<ContextPacket, 'calendar' | 'email'>,
  now = Date.now(),
): Promise<Refreshed> => queued(() => refresh(packet, now).catch(() => nothing));

async function refresh(
  { calendar = [], email = [] }: Pick<ContextPacket, 'calendar' | 'email'>,
  now: number,
): Promise<Refreshed> {
  const { tracker, notion } = (await getSettings()).connections;
  // Only an explicit false turns the list off; without any setting it is on.
  if (tracker?.enabled === false) return nothing;
  const { fromMail, fromEvents, fromNotion } = tracker ?? {};
  const keys = [
    ...calendar.map(({ id }) => `calendar:${id}`),
    ...email.map(({ id }) => `email:${id}`),
  ];
  // Each source fails alone.
  const [dossiers, notes, known] = await Promise.all([
    latestDossiers(keys).catch(() => undefined),
    fromNotion !== false && notion?.connected ? notionNotes(now).catch(() => []) : [],
    knownSenders(
      email.flatMap(({ address }) => address ?? []),
      now,
    ).catch(() => ({})),
  ]);
  const found = harvestListItems({
    calendar,
    email,
    notion: notes,
    dossiers,
    known,
    now,
    tz: localTimeZone() ?? 'UTC',
    from: { mail: fromMail, events: fromEvents, notion: fromNotion },
  });

  // A copy, as the loop counts up in place and `nothing` is shared by all calls.
  const counts = { ...nothing };
  for (const item of found) {
    // An item that can't be added is left out of the counts, and the loop goes on with the next.
    const added = await addListItem(item, now).catch(() => undefined);
    if (added && added.op !== 'skipped') counts[added.op]++;
  }
  const open = await openListItems(now);
  for (const { itemId, why } of thanksSuggestsDone(email, open)) {
    await updateListItem(itemId, { suggestDone: { why, at: now } }, now);
  }
  for (const id of readOnlyPrepareIds(open, calendar)) await dismissListItem(id, now);
  await linkPlanMemories(now).catch(() => {});
  await syncGoogleTasks(now).catch(() => {});
  return counts;
}
