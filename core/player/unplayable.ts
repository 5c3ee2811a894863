import { changeKv, getKv, type Track } from '@/core/db';
import { dayMs } from '@/core/text';

export interface UnplayableMark {
  /** The text shown for the song. */
  reason: string;
  /** The playback error's own code. */
  code?: number | string;
  at: number;
}

export type UnplayableMarks = Record<string, UnplayableMark>;

const marksId = 'player:unplayable';
const markAgeMs = 14 * dayMs;
const maxMarks = 2000;

const counts = (mark: UnplayableMark, now: number) => now - mark.at < markAgeMs;

/** `change` says whether it changed anything. Losing a mark must never fail a caller. */
async function changeMarks(
  now: number,
  change: (marks: Map<string, UnplayableMark>) => boolean,
): Promise<void> {
  await changeKv<UnplayableMarks>(marksId, (stored = {}) => {
    const marks = new Map(Object.entries(stored));
    if (!change(marks)) return undefined;
    const current = [...marks].filter(([, mark]) => counts(mark, now));
    return Object.fromEntries(current.sort(([, a], [, b]) => b.at - a.at).slice(0, maxMarks));
  }).catch(() => {});
}

export async function markUnplayable(
  tracks: readonly Pick<Track, 'id'>[],
  reason: string,
  code?: number | string,
  now = Date.now(),
): Promise<void> {
  if (!tracks.length) return;
  await changeMarks(now, (marks) => {
    for (const { id } of tracks) {
      marks.set(id, { reason, ...(code !== undefined && { code }), at: now });
    }
    return true;
  });
}

export const clearUnplayable = (trackId: string): Promise<void> =>
  changeMarks(Date.now(), (marks) => marks.delete(trackId));

/** The marks that count now, by song. */
export async function unplayableMarks(now = Date.now()): Promise<UnplayableMarks> {
  const stored = await getKv<UnplayableMarks>(marksId).catch(() => undefined);
  return Object.fromEntries(
    Object.entries(stored?.value ?? {}).filter(([, mark]) => counts(mark, now)),
  );
}

export async function unplayableIds(now = Date.now()): Promise<Set<string>> {
  return new Set(Object.keys(await unplayableMarks(now)));
}

/** Of two marks made in one moment the account's holds, or devices would differ for good. */
const isNews = (mark: UnplayableMark, known: UnplayableMark | undefined) =>
  !known ||
  mark.at > known.at ||
  (mark.at === known.at && (mark.reason !== known.reason || mark.code !== known.code));

/** Takes over what another device found, where it is news. */
export const mergeSyncedMarks = (
  incoming: UnplayableMarks,
  cleared: readonly string[],
  now = Date.now(),
): Promise<void> =>
  changeMarks(now, (marks) => {
    const news = Object.entries(incoming).filter(
      ([id, mark]) => counts(mark, now) && isNews(mark, marks.get(id)),
    );
    for (const [id, mark] of news) marks.set(id, mark);
    return cleared.filter((id) => marks.delete(id)).length + news.length > 0;
  });
