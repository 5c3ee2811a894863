import { db, getKv } from '@/core/db';
import { randomId } from '@/core/text';
import { PartedMap } from './parts';

export type ItemKind = 'track' | 'unplayable' | 'members';

export interface SyncItem {
  kind: ItemKind;
  id: string;
  updatedAt: number;
  deleted?: true;
  /** Of a playlist's songs: the version that the change was made on; 0 when there is none. */
  base?: number;
  data?: unknown;
}

/** The songs of a playlist, by their keys, as of a version. */
export interface MemberList {
  at: number;
  keys: string[];
}

/** An item that was sent, until its answer has come. */
export interface SentItem {
  updatedAt: number;
  deleted?: true;
  /** What counts as agreed once the account turns out to hold it. */
  agreed?: string | number | MemberList;
}

interface Head {
  userId: string;
  /** How far this device has read. */
  cursor: number;
  sealedWith?: string;
  /** Changes with each write, so that a tab sees what another one wrote. */
  writer: string;
}

const headId = 'sync:items';
const sentId = 'sync:items:sent';

export const itemKey = ({ kind, id }: Pick<SyncItem, 'kind' | 'id'>): string => `${kind}\0${id}`;

/** What this device and the account agree on, item by item. */
export class ItemState {
  userId = '';
  cursor = 0;
  sealedWith: string | undefined;
  /** The print of each song's last synced version. */
  readonly tracks = new PartedMap<string>('sync:items:tracks:', 1000);
  /** The time of each mark of a song that can't play. */
  readonly unplayable = new PartedMap<number>('sync:items:unplayable:', 1000);
  readonly members = new PartedMap<MemberList>('sync:items:members:', 1);
  /** Songs of playlists that have not arrived yet. */
  readonly pending = new PartedMap<MemberList>('sync:items:pending:', 1);
  /** Versions that this device can't open, by item. */
  readonly locked = new PartedMap<number>('sync:items:locked:', 1000);
  /** Versions that nobody with this account's key can open, to be replaced by this device's own. */
  readonly reseal = new PartedMap<number>('sync:items:reseal:', 1000);
  sent = new Map<string, SentItem>();
  #writer: string | undefined;
  /** What was stored last beside the maps. */
  #stored = '';

  get #maps() {
    return [this.tracks, this.unplayable, this.members, this.pending, this.locked, this.reseal];
  }

  /** Reads what is stored, unless it is what this tab wrote. True when it is another state. */
  async load(userId: string): Promise<boolean> {
    const head = (await getKv<Head>(headId))?.value;
    if (head && head.writer === this.#writer && head.userId === userId) return false;
    const isOther = this.userId !== userId || !head;
    for (const map of this.#maps) await map.load();
    this.userId = userId;
    this.#writer = head?.writer;
    this.cursor = head?.cursor ?? 0;
    this.sealedWith = head?.sealedWith;
    const sent = (await getKv<[string, SentItem][]>(sentId))?.value;
    this.sent = new Map(sent);
    this.#stored = head ? this.#rest() : '';
    if (!head || head.userId !== userId) this.clear();
    return isOther;
  }

  /** As a device that has never synced. */
  clear(): void {
    for (const map of this.#maps) map.clear();
    this.cursor = 0;
    this.sealedWith = undefined;
    this.sent.clear();
  }

  readonly #rest = () =>
    JSON.stringify([this.userId, this.cursor, this.sealedWith, [...this.sent.keys()]]);

  /** All of it at once: what was read never counts without what it said. */
  async save(now: number): Promise<void> {
    const rest = this.#rest();
    // Other tabs read all of it anew whenever it was written.
    if (rest === this.#stored && !this.sent.size && !this.#maps.some(({ isChanged }) => isChanged))
      return;
    const writer = randomId(8);
    const { userId, cursor, sealedWith } = this;
    const head: Head = { userId, cursor, writer, ...(sealedWith && { sealedWith }) };
    const record = (id: string, value: unknown) => ({
      id,
      value,
      fetchedAt: now,
      createdAt: now,
      updatedAt: now,
    });
    await db.transaction('rw', db.kv, async () => {
      for (const map of this.#maps) await map.write(now);
      await db.kv.put(record(headId, head));
      if (this.sent.size) await db.kv.put(record(sentId, [...this.sent]));
      else await db.kv.delete(sentId);
    });
    for (const map of this.#maps) map.saved();
    this.#writer = writer;
    this.#stored = rest;
  }
}

export const clearItemState = (): Promise<number> => db.kv.where('id').startsWith(headId).delete();
