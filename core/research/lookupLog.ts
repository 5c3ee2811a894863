import { canUseServer } from '@/core/brains';
import { changeKv, getKv, putKv } from '@/core/db';
import { apiRequest, perAccount } from '@/core/server';
import { dayMs } from '@/core/text';

/** One look into the listener's data or the web, so that they can see what the hosts read. */
export interface LookupLogEntry {
  id?: string;
  tool: string;
  what: string;
  host?: string;
  purpose?: string;
  ok: boolean;
  ms: number;
  at: number;
  where?: string;
}

const logId = 'agent:lookups';
const logSize = 300;
/** A list of its own: the log is too short for the daily limit, and the listener can clear it. */
const timesId = 'agent:lookup-times';
const path = '/api/agent/lookups';

/** A listener without an account can have the hosts look this much up in a day. */
export const lookupsPerDay = 400;

const sendAfterMs = 3_000;
const sendAtMost = 50;
/** What one account's hosts looked up is nothing for the log of the next. */
const outbox = perAccount(() => ({
  waiting: [] as LookupLogEntry[],
  /** On their way. */
  leaving: [] as LookupLogEntry[],
  sent: Promise.resolve() as Promise<unknown>,
}));
let sendTimer: ReturnType<typeof setTimeout> | undefined;

function sendSoon(): void {
  if (!sendTimer) sendTimer = setTimeout(send, sendAfterMs);
}

function send(): void {
  sendTimer = undefined;
  const box = outbox();
  const items = box.waiting.splice(0, sendAtMost);
  if (items.length === 0 || !canUseServer()) return;
  box.leaving.push(...items);
  const arrived = apiRequest('POST', path, { items })
    .catch(() => {})
    .then(() => {
      box.leaving = box.leaving.filter((entry) => !items.includes(entry));
    });
  box.sent = Promise.all([box.sent, arrived]);
}

/** Keeps a lookup in the device's log, and in the account's unless the server ran it itself. */
export function logLookup(
  lookup: Omit<LookupLogEntry, 'at' | 'where'> & { at?: number },
  { report = true } = {},
): void {
  const entry = { ...lookup, at: lookup.at ?? Date.now(), where: 'device' };
  changeKv<LookupLogEntry[]>(logId, (log = []) => [entry, ...log].slice(0, logSize)).catch(
    () => {},
  );
  changeKv<number[]>(timesId, (times = []) => [entry.at, ...times].slice(0, lookupsPerDay)).catch(
    () => {},
  );
  if (!report) return;
  outbox().waiting.push(entry);
  sendSoon();
}

/** How many lookups ran on this device in the last 24 hours, up to the daily limit. */
export async function lookupsToday(now = Date.now()): Promise<number> {
  const times = (await getKv<number[]>(timesId))?.value ?? [];
  return times.filter((at) => now - at < dayMs).length;
}

export async function listLookups(
  limit = 100,
): Promise<{ lookups: LookupLogEntry[]; from: 'account' | 'device' }> {
  if (canUseServer()) {
    try {
      const answer = await apiRequest<{ lookups: LookupLogEntry[] }>(
        'GET',
        `${path}?limit=${limit}`,
      );
      // The look just made has not arrived there yet.
      const { waiting, leaving } = outbox();
      const unknown = [...leaving, ...waiting].reverse();
      return { lookups: [...unknown, ...answer.lookups].slice(0, limit), from: 'account' };
    } catch {
      // The device's own log stands in.
    }
  }
  const log = (await getKv<LookupLogEntry[]>(logId))?.value ?? [];
  return { lookups: log.slice(0, limit), from: 'device' };
}

/** Fails when the account's log could not be cleared; nothing is lost then. */
export async function clearLookups(): Promise<void> {
  const box = outbox();
  const dropped = box.waiting.splice(0);
  if (canUseServer()) {
    // What arrived after the log was cleared would stand there again.
    await box.sent;
    try {
      await apiRequest('DELETE', path);
    } catch (error) {
      box.waiting.unshift(...dropped);
      sendSoon();
      throw error;
    }
  }
  await putKv(logId, []);
}
