import { type ListenerProfile, type Stamped, seedHosts, seedStation } from '@/core/db';
import { canonicalJsonNoStamps } from '@/core/text';
import { type RemoteDoc, recordsOf, syncedLists } from './types';

/** A record is written and completed within this time when it is made. */
const makingMs = 1000;

const seedTexts = new Map(
  [...seedHosts, seedStation].map((seed) => [seed.id, canonicalJsonNoStamps(seed)]),
);

const isSeed = ({ id }: Pick<Stamped, 'id'>) => id.startsWith('seed-');

/** One of the first hosts and stations, never saved since. */
export const isUntouchedSeed = (record: Stamped): boolean =>
  isSeed(record) && (record.updatedAt ?? 0) - (record.createdAt ?? 0) <= makingMs;

/** One of the first hosts and stations as everybody gets them, also where somebody undid an edit. */
export const isPristineSeed = (record: Stamped): boolean =>
  isUntouchedSeed(record) ||
  (isSeed(record) && seedTexts.get(record.id) === canonicalJsonNoStamps(record));

export function isEmptyProfile(profile: ListenerProfile | undefined): boolean {
  if (!profile) return true;
  const { name, about, callMe, lifeEvents, notes, reminders, interests } = profile;
  return (
    !(name || about || callMe) &&
    [lifeEvents, notes, reminders, interests].every((entries) => !entries?.length)
  );
}

/** Whether a document holds nothing that the listener made. */
export const holdsNothing = (doc: RemoteDoc | undefined): boolean =>
  isEmptyProfile(doc?.profile) &&
  syncedLists.every((list) => recordsOf(doc, list).every(isPristineSeed));
