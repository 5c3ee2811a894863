import { takeDailyRequest } from '@/core/brains';
import { changeKv, getKv } from '@/core/db';
import { hourMs, minuteMs } from '@/core/text';

const keptMs = 48 * hourMs;
const keptAtMost = 80;
const sayableMs = 3 * hourMs;
const startedMs = 10 * minuteMs;
const snoozeMs = 15 * minuteMs;
const notesPerDay = 40;

const storeKey = 'headsups';

/** Short news about the listener's day. */
export interface HeadsUp {
  /** The same for the same change, so that it is told once. */
  id: string;
  kind: 'cancelled' | 'moved' | 'changed' | 'invite' | 'new' | 'urgent' | 'reminder';
  /** The event's title or the mail's subject. */
  title: string;
  /** What happened, in sentences the hosts may say. */
  fact: string;
  why: string;
  /** Worth breaking in over the music. */
  major: boolean;
  /** When it was found. */
  at: number;
  state: 'pending' | 'aired' | 'snoozed';
  eventId?: string;
  /** When the event starts. */
  start?: number;
  mailId?: string;
  /** What the calendar's notice says. */
  source?: string;
  /** An explanation for the hosts. */
  note?: string;
  /** A line that a host wrote for it. */
  say?: string;
  airedAt?: number;
  via?: 'breakin' | 'break';
  /** The line that aired. */
  said?: string;
}

export const makeHeadsUp = (found: Omit<HeadsUp, 'state'>): HeadsUp => ({
  ...found,
  state: 'pending',
});

/** Changes the list in one step; a change that gives nothing writes nothing. */
async function changeList(change: (list: HeadsUp[]) => HeadsUp[] | undefined): Promise<void> {
  await changeKv<HeadsUp[]>(storeKey, (list = []) =>
    change(list)
      ?.filter(({ at }) => Date.now() - at < keptMs)
      .slice(-keptAtMost),
  );
}

export async function listHeadsUps(): Promise<HeadsUp[]> {
  const record = await getKv<HeadsUp[]>(storeKey).catch(() => undefined);
  return record?.value ?? [];
}

/** Stores what is not known yet, and gives it back. */
export async function addHeadsUps(found: readonly HeadsUp[]): Promise<HeadsUp[]> {
  let added: HeadsUp[] = [];
  await changeList((list) => {
    const ids = new Set(list.map(({ id }) => id));
    added = found.filter(({ id }) => !ids.has(id) && ids.add(id));
    return added.length > 0 ? [...list, ...added] : undefined;
  });
  return added;
}

export const patchHeadsUp = (id: string, fields: Partial<HeadsUp>): Promise<void> =>
  changeList((list) => list.map((one) => (one.id === id ? { ...one, ...fields } : one)));

export async function markHeadsUpsAired(
  ids: readonly string[],
  via: HeadsUp['via'],
  said?: string,
): Promise<void> {
  if (ids.length === 0) return;
  const aired = { state: 'aired', airedAt: Date.now(), via, ...(said && { said }) } as const;
  await changeList((list) =>
    list.map((one) =>
      ids.includes(one.id) && one.state === 'pending' ? { ...one, ...aired } : one,
    ),
  );
}

/** What a break or a break-in is about to say, so that no other says it too. */
const claimed = new Set<string>();

export function claimHeadsUp(id: string): boolean {
  const isFree = !claimed.has(id);
  claimed.add(id);
  return isFree;
}

export const releaseHeadsUp = (id: string): void => void claimed.delete(id);

function stillMatters({ kind, start }: HeadsUp, now: number): boolean {
  if (kind === 'reminder') return start !== undefined && start > now;
  // That a meeting is off is worth knowing also when it would be running.
  return kind === 'cancelled' || start === undefined || now - start <= startedMs;
}

/** The heads-ups that still wait to be said. */
export async function pendingHeadsUps(now = Date.now()): Promise<HeadsUp[]> {
  return (await listHeadsUps()).filter(
    (one) =>
      one.state === 'pending' &&
      !claimed.has(one.id) &&
      now - one.at < sayableMs &&
      stillMatters(one, now),
  );
}

/** Quiets the event whose heads-up aired last: the listener said that they know. */
export async function snoozeLastHeadsUp(now = Date.now()): Promise<HeadsUp | undefined> {
  let snoozed: HeadsUp | undefined;
  await changeList((list) => {
    const [last] = list
      .filter(({ state, airedAt = 0 }) => state === 'aired' && now - airedAt <= snoozeMs)
      .sort((a, b) => (b.airedAt ?? 0) - (a.airedAt ?? 0));
    if (!last) return undefined;
    const quiet: HeadsUp = { ...last, state: 'snoozed' };
    snoozed = quiet;
    return list.map((one) => (one === last ? quiet : one));
  });
  return snoozed;
}

/** Takes one of the day's notes that a brain may write; false when they are used up. */
export const countHeadsUpNote = (now?: number): Promise<boolean> =>
  takeDailyRequest('headsups:notes', notesPerDay, now);
