/*
 * Stores what each station is narrowed to, and holds in memory the one open offer to change that.
 * Changes run through one queue, with the read and the write in the same turn, and a change event
 * follows once the store has answered. An offer is announced, then accepted, declined, replaced or
 * found too old; accepting it writes through the same queue. A page reload forgets the offer but
 * not the stored focus.
 */
import { deleteKv, getKv, putKv, type Station } from '@/core/db';
import { createEmitter, serial } from '@/core/flow';
import { type FocusPick, type StationFocus, withoutPick, withPick, withPicks } from './match';

export interface FocusOffer {
  id: string;
  stationId: string;
  picks: readonly FocusPick[];
  /** Add them to what plays now; otherwise play nothing else. */
  add: boolean;
  at: number;
}

export interface FocusChange {
  stationId: string;
  focus?: StationFocus;
  /** "ended": no songs are left for it. */
  why: 'set' | 'cleared' | 'ended' | (string & {});
  /** What ended. */
  was?: StationFocus;
}

export type FocusOfferEvent =
  | { offer: FocusOffer; outcome?: undefined }
  | { offer?: undefined; outcome: { id: string; is: 'gone' | 'yes' | 'no' | (string & {}) } };

/**
 * Compared with >, so an offer exactly 900,000 ms old is still open and one a millisecond older is
 * gone.
 */
const offerLifeMs = 15 * 60_000;

const events = createEmitter<{ change: FocusChange; offer: FocusOfferEvent }>();
const inTurn = serial();

export const onFocusChange = (handler: (change: FocusChange) => void) =>
  events.on('change', handler);
export const onFocusOffer = (handler: (event: FocusOfferEvent) => void) =>
  events.on('offer', handler);

/** Internet radio and other apps' music cannot be narrowed. */
export const allowsFocus = ({ sources }: Pick<Station, 'sources'>): boolean =>
  sources.length > 0 && sources.every(({ kind }) => kind !== 'stream' && kind !== 'anyapp');

const kvId = (stationId: string) => `station:focus:${stationId}`;

const isPick = (pick: Partial<FocusPick> | null): pick is FocusPick =>
  (pick?.kind === 'artist' || pick?.kind === 'album') &&
  typeof pick.name === 'string' &&
  pick.name.trim() !== '';

/**
 * A failed read counts as no focus, and one malformed pick discards the whole record. An unknown
 * scope falls back to the station's own songs.
 */
export async function getFocus(stationId: string): Promise<StationFocus | undefined> {
  const record = await getKv<Partial<StationFocus>>(kvId(stationId)).catch(() => undefined);
  const picks = record?.value?.picks;
  if (!Array.isArray(picks) || !picks.length || !picks.every(isPick)) return undefined;
  return { picks, scope: record?.value?.scope === 'library' ? 'library' : 'station' };
}

/**
 * Runs inside a turn the caller has already taken; going through setFocus from there would wait
 * for itself.
 */
async function write(
  stationId: string,
  focus: StationFocus | undefined,
  reason = 'cleared',
): Promise<void> {
  // Has to come before the delete below, after which the old picks are lost.
  const was = reason === 'ended' ? await getFocus(stationId) : undefined;
  // A focus without picks is stored as none, since an empty list would let no song through.
  const kept = focus?.picks.length ? { picks: focus.picks, scope: focus.scope } : undefined;
  if (kept) await putKv(kvId(stationId), kept);
  else await deleteKv(kvId(stationId));
  events.emit('change', {
    stationId,
    why: kept ? 'set' : reason,
    ...(kept && { focus: kept }),
    ...(was && { was }),
  });
}

/**
 * The reason reaches handlers only when nothing is kept; with picks the event says "set".
 */
export const setFocus = (
  stationId: string,
  focus: StationFocus | undefined,
  why?: string,
): Promise<void> => inTurn(() => write(stationId, focus, why));

export const clearFocus = (stationId: string, why?: string): Promise<void> =>
  setFocus(stationId, undefined, why);

export const addPick = (
  stationId: string,
  pick: FocusPick,
  scope?: StationFocus['scope'],
): Promise<StationFocus> =>
  inTurn(async () => {
    // Read inside the turn: two quick additions would otherwise start from the same focus, and the
    // second would drop the first one's pick.
    const focus = withPick(await getFocus(stationId), pick, scope);
    await write(stationId, focus);
    return focus;
  });

export const removePick = (stationId: string, pick: FocusPick): Promise<StationFocus | undefined> =>
  inTurn(async () => {
    // Taking the last pick away yields undefined, which deletes the record and is told as
    // "cleared".
    const focus = withoutPick(await getFocus(stationId), pick);
    await write(stationId, focus);
    return focus;
  });

let offer: FocusOffer | undefined;
let offers = 0;

/** Takes the open offer off the table and, with an outcome, says so. */
function endOffer(outcome?: string): FocusOffer | undefined {
  const ended = offer;
  // Emptied before the event, so a handler that asks for the current offer finds none.
  offer = undefined;
  if (ended && outcome) events.emit('offer', { outcome: { id: ended.id, is: outcome } });
  return ended;
}

/** What the hosts propose on air; at most one offer is open. */
export function offerFocus(
  stationId: string,
  picks: readonly FocusPick[],
  add: boolean,
  now = Date.now(),
): FocusOffer {
  endOffer('gone');
  offer = { id: `offer-${now}-${++offers}`, stationId, picks, add, at: now };
  events.emit('offer', { offer });
  return offer;
}

/**
 * No timer runs: an old offer stays in memory until the next call here or the next offer, and
 * "gone" is sent then.
 */
export function currentFocusOffer(now = Date.now()): FocusOffer | undefined {
  if (offer && now - offer.at > offerLifeMs) endOffer('gone');
  return offer;
}

/**
 * Without an id, whichever offer is open will do; the id of an earlier one yields nothing and
 * leaves the open one alone.
 */
const openOffer = (id: string | undefined, now?: number) => {
  const open = currentFocusOffer(now);
  return open && (!id || open.id === id) ? open : undefined;
};

export async function acceptFocusOffer(
  id?: string,
  now = Date.now(),
): Promise<{ offer: FocusOffer; focus: StationFocus } | undefined> {
  const taken = openOffer(id, now);
  if (!taken) return undefined;
  // Comes before the first await, so a second yes finds nothing to accept. It is silent because
  // "yes" is sent after the write.
  endOffer();
  const { stationId, picks, add } = taken;
  const focus = await inTurn(async () => {
    const before = add ? await getFocus(stationId) : undefined;
    const wanted = withPicks(before, picks, 'library');
    await write(stationId, wanted);
    return wanted;
  });
  events.emit('offer', { outcome: { id: taken.id, is: 'yes' } });
  return { offer: taken, focus };
}

export const declineFocusOffer = (id?: string, outcome = 'no'): FocusOffer | undefined =>
  openOffer(id) && endOffer(outcome);
