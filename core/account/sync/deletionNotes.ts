import { changeKv, db, deleteKv, getKv, type Stamped, type Track, watchDeleted } from '@/core/db';
import { serial } from '@/core/flow';
import { type Deletions, deletionKey, syncedLists } from './document/types';
import { songKey, travels } from './items/songs';

const notesId = 'sync:deletions';

/** The note of a synced song, which goes by its address and not by its id. */
export const songDeletionKey = (key: string): string => `tracks:${key}`;

/**
 * When things were deleted on this device. The sync may come hours later, and must know what was
 * first: the deletion, or an edit elsewhere.
 */
export class DeletionNotes {
  readonly #inTurn = serial();

  constructor(private readonly now: () => number) {}

  watch(): () => void {
    const note = (key: (record: Stamped) => string | undefined) => (records: readonly Stamped[]) =>
      void this.#add(records, key).catch((error) =>
        console.warn('[tembrel] sync: a deletion could not be noted', error),
      );
    const stops = syncedLists.map((list) =>
      watchDeleted(
        db.table<Stamped, string>(list),
        note(({ id }) => deletionKey(list, id)),
      ),
    );
    const ofSong = (record: Stamped) => {
      const track = record as Track;
      return travels(track) ? songDeletionKey(songKey(track)) : undefined;
    };
    stops.push(watchDeleted(db.table<Stamped, string>('tracks'), note(ofSong)));
    return () => {
      for (const stop of stops) stop();
    };
  }

  #add(
    records: readonly Stamped[],
    keyOf: (record: Stamped) => string | undefined,
  ): Promise<unknown> {
    const now = this.now();
    const notes: Deletions = {};
    for (const record of records) {
      const key = keyOf(record);
      // It comes after the edits that were seen here, whatever the clock says.
      if (key) notes[key] = Math.max(now, record.updatedAt + 1);
    }
    if (!Object.keys(notes).length) return Promise.resolve();
    return this.#inTurn(() => changeKv<Deletions>(notesId, (stored) => ({ ...stored, ...notes })));
  }

  read(): Promise<Deletions> {
    return this.#inTurn(async () => (await getKv<Deletions>(notesId))?.value ?? {});
  }

  /** The account knows of them now. */
  async settle(known: Readonly<Deletions>): Promise<void> {
    const keys = Object.keys(known);
    if (!keys.length) return;
    await this.#inTurn(() =>
      changeKv<Deletions>(notesId, (stored = {}) => {
        const left = Object.entries(stored).filter(([key, at]) => at !== known[key]);
        return left.length < Object.keys(stored).length ? Object.fromEntries(left) : undefined;
      }),
    );
  }

  /** What the sync itself removed was not the listener's doing. */
  async forget(keys?: readonly string[]): Promise<void> {
    if (!keys) return this.#inTurn(() => deleteKv(notesId));
    const gone = new Set(keys);
    await this.#inTurn(() =>
      changeKv<Deletions>(notesId, (stored = {}) => {
        const left = Object.entries(stored).filter(([key]) => !gone.has(key));
        return left.length < Object.keys(stored).length ? Object.fromEntries(left) : undefined;
      }),
    );
  }
}
