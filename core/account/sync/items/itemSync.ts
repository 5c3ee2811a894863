import { db, type Track, watchKeys, watchQuery } from '@/core/db';
import { batches } from '@/core/flow';
import { libraryTracks, remoteIdPrefix } from '@/core/music';
import { unplayableMarks } from '@/core/player';
import { ApiError, perAccount } from '@/core/server';
import { hourMs } from '@/core/text';
import type { RunContext } from '../context';
import { songDeletionKey } from '../deletionNotes';
import { forgetReturned, returnedPlaylists } from '../document/apply';
import type { Deletions } from '../document/types';
import { isSealed, type SyncKey, sealValue } from '../musicKey';
import { type Change, collectChanges } from './changes';
import { type Received, receiveItems, receiveMemberList } from './receive';
import { indexSongs, type SongIndex, songKey, updateIndex } from './songs';
import { type ItemKind, ItemState, itemKey, type SyncItem } from './state';

const pageSize = 1000;
const maxPages = 500;
const sentAtOnce = 500;
const maxPushes = 3;
/** So long the account isn't asked again for room that it had not. */
const refusedMs = hourMs;

export interface ItemResult {
  pulled: number;
  pushed: number;
  /** Songs and lists that the account has no room for. */
  refused: number;
  /** Those that this device can't open. */
  locked: number;
  /** How many the account may hold, where it said so. */
  max?: number;
}

interface PulledPage {
  items?: unknown;
  cursor?: number;
  more?: boolean;
  reset?: boolean;
}

interface PushAnswer {
  stale?: unknown;
  refused?: Pick<SyncItem, 'kind' | 'id'>[];
  max?: number;
  before?: number;
  cursor?: number;
}

/** Of a song, and nobody else's business. */
const countedHere = ['playCount', 'lastPlayedAt'];

const kinds: readonly ItemKind[] = ['track', 'unplayable', 'members'];

const readItems = (items: unknown): SyncItem[] =>
  (Array.isArray(items) ? (items as Partial<SyncItem>[]) : []).flatMap((item) =>
    item?.id && typeof item.id === 'string' && item.kind && kinds.includes(item.kind)
      ? { ...(item as SyncItem), updatedAt: Number(item.updatedAt) || 1 }
      : [],
  );

/** Songs, the marks of those that can't play, and the songs of playlists: one by one. */
export class ItemSync {
  readonly #state = new ItemState();
  /** What is not known of the server outlives no change of it. */
  readonly #server = perAccount(() => ({
    hasItems: true,
    max: undefined as number | undefined,
    refused: new Set<string>(),
    refusedAt: 0,
  }));
  /** Songs to look at; all of them at first. */
  #changed: Set<string> | undefined;
  /** Songs that the sync itself writes. */
  readonly #own = new Set<string>();
  /** The marks as they were last seen, or written by the sync itself. */
  #marks: string | undefined;
  #indexed: { tracks: readonly Track[]; index: SongIndex } | undefined;

  /** Tells of every change that the account may not have. */
  watch(onChange: () => void): () => void {
    const seen = (ids: readonly string[]) => {
      // Songs of other devices come and go by the thousand, and never travel.
      const changed = ids.filter((id) => !this.#own.delete(id) && !id.startsWith(remoteIdPrefix));
      for (const id of changed) this.#changed?.add(id);
      if (changed.length) onChange();
    };
    this.#marks = undefined;
    const stops = [
      watchKeys(db.tracks, seen, countedHere),
      watchQuery(unplayableMarks, (marks) => {
        const text = JSON.stringify(marks);
        if (this.#marks !== undefined && this.#marks !== text) onChange();
        this.#marks = text;
      }),
    ];
    return () => {
      for (const stop of stops) stop();
      this.#own.clear();
      // Nobody tells of changes from here on.
      this.#changed = undefined;
    };
  }

  /** Nothing when the server has no such sync. */
  async sync(run: RunContext): Promise<ItemResult | undefined> {
    if (!this.#server().hasItems) return undefined;
    const state = this.#state;
    if (await state.load(run.userId)) this.#changed = undefined;
    const keyId = run.key?.keyId;
    if (keyId !== state.sealedWith) {
      // What was closed may open now, and what was open is to be sealed.
      state.cursor = 0;
      state.locked.clear();
      state.reseal.clear();
      // A pull that is broken off goes on from where it was.
      state.sealedWith = keyId;
    }
    await this.#fillReturned(run);
    const result: ItemResult = { pulled: 0, pushed: 0, refused: 0, locked: 0 };
    if (!(await this.#pull(run, result))) return undefined;
    // Whatever was sent and has not come back was never taken.
    state.sent.clear();
    await this.#push(run, result);
    result.locked = [...state.locked.keys()].length;
    await state.save(run.now());
    const { max } = this.#server();
    return { ...result, ...(max !== undefined && { max }) };
  }

  /**
   * A playlist that was deleted here and outlived it elsewhere comes back without its songs. They are
   * not missing because the listener took them out.
   */
  async #fillReturned(run: RunContext): Promise<void> {
    const returned = await returnedPlaylists();
    if (!returned.length) return;
    const { members, pending } = this.#state;
    for (const id of returned) {
      const last = members.get(id);
      // What waits already is the account's latest.
      if (!pending.has(id)) pending.set(id, last ?? { at: 0, keys: [] });
      members.delete(id);
    }
    await this.#state.save(run.now());
    await forgetReturned();
  }

  /** Those deletions that the account knows of by now. */
  settled(deletions: Readonly<Deletions>): Deletions {
    const here = this.#indexed?.index.byKey;
    const prefix = songDeletionKey('');
    const isWaiting = (note: string) => {
      const key = note.startsWith(prefix) && note.slice(prefix.length);
      return key && this.#state.tracks.has(key) && !here?.has(key);
    };
    return Object.fromEntries(Object.entries(deletions).filter(([note]) => !isWaiting(note)));
  }

  /** How many songs and lists are on this device only. */
  async countUnsent(run: Pick<RunContext, 'key' | 'now' | 'notes' | 'userId'>): Promise<number> {
    if (await this.#state.load(run.userId)) this.#changed = undefined;
    const { list, held } = await collectChanges({
      run,
      state: this.#state,
      index: await this.#songs(),
      deletedHere: await run.notes.read(),
    });
    return list.length + held;
  }

  async #songs(): Promise<SongIndex> {
    const tracks = await libraryTracks();
    const known = this.#indexed;
    // Of a large library only the songs that have changed are looked at.
    if (known?.tracks !== tracks) {
      const index = known && (await updateIndex(known.index, tracks)) ? known.index : undefined;
      this.#indexed = { tracks, index: index ?? (await indexSongs(tracks)) };
    }
    return (this.#indexed as { index: SongIndex }).index;
  }

  async #receiver(run: RunContext): Promise<Received> {
    return {
      run,
      state: this.#state,
      index: await this.#songs(),
      deletedHere: await run.notes.read(),
      writes: (ids) => {
        for (const id of ids) this.#own.add(id);
      },
      left: (ids) => {
        for (const id of ids) {
          this.#own.delete(id);
          this.#changed?.add(id);
        }
      },
    };
  }

  async #receive(items: readonly SyncItem[], to: Received): Promise<void> {
    await receiveItems(items, to);
    if (items.some(({ kind }) => kind === 'unplayable'))
      this.#marks = JSON.stringify(await unplayableMarks(to.run.now()));
    const gone = new Set(
      items.flatMap(({ kind, id, deleted }) => (kind === 'track' && deleted ? id : [])),
    );
    if (!gone.size) return;
    // Of several copies one has gone; another one stands for the song from now on.
    this.#indexed = undefined;
    for (const track of to.index.byId.values())
      if (gone.has(songKey(track))) this.#changed?.add(track.id);
  }

  async #pull(run: RunContext, result: ItemResult): Promise<boolean> {
    const state = this.#state;
    const to = await this.#receiver(run);
    /** Marks of songs that were changed after them, and so come on a later page. */
    const early: SyncItem[] = [];
    for (let page = 0; page < maxPages; page++) {
      const query = new URLSearchParams({ since: `${state.cursor}`, limit: `${pageSize}` });
      let answer: PulledPage;
      try {
        answer = await run.request<PulledPage>('GET', `/api/sync/items?${query}`);
      } catch (error) {
        if (!(error instanceof ApiError && error.status === 404)) throw error;
        this.#server().hasItems = false;
        return false;
      }
      if (answer?.cursor === undefined)
        throw new ApiError(0, 'offline', 'Could not reach the Tembrel server');
      if (answer.reset) {
        state.clear();
        state.sealedWith = run.key?.keyId;
        this.#changed = undefined;
      }
      const items = readItems(answer.items);
      await this.#receive(items, to);
      await this.#sealPlain(run, items);
      result.pulled += items.length;
      early.push(
        ...items.filter(({ kind, id }) => kind === 'unplayable' && !to.index.byKey.has(id)),
      );
      const isStuck = answer.more && answer.cursor === state.cursor;
      state.cursor = answer.cursor;
      if (items.length || answer.reset) await state.save(run.now());
      if (!answer.more || isStuck) break;
    }
    const known = early.filter(({ id }) => to.index.byKey.has(id));
    if (known.length) await this.#receive(known, to);
    return true;
  }

  /** What was synced before there was a key doesn't stay readable on the server. */
  async #sealPlain(run: RunContext, items: readonly SyncItem[]): Promise<void> {
    const { key } = run;
    if (!key) return;
    const plain = items.filter(({ deleted, data }) => !deleted && !isSealed(data));
    for (const some of batches(plain, sentAtOnce)) {
      const part = some.map((item) => ({
        ...item,
        ...(item.kind === 'members' && { base: item.updatedAt }),
      }));
      // One that has changed meanwhile comes with the next page.
      await run.request('POST', '/api/sync/items', { items: await sealed(part, key) });
    }
  }

  async #push(run: RunContext, result: ItemResult): Promise<void> {
    for (let attempt = 0; attempt < maxPushes; attempt++) {
      const to = await this.#receiver(run);
      for (const [id, list] of [...this.#state.pending.entries()])
        await receiveMemberList(id, list, to);
      const changed = this.#changed;
      this.#changed = new Set();
      const left = new Set<string>(changed);
      try {
        const { list } = await collectChanges({
          run,
          state: this.#state,
          index: to.index,
          deletedHere: to.deletedHere,
          changed,
        });
        left.clear();
        for (const { trackId } of list) if (trackId) left.add(trackId);
        const waiting = this.#withoutRefused(list, run.now());
        result.refused = list.length - waiting.length;
        let stale = 0;
        for (const some of batches(waiting, sentAtOnce))
          stale += await this.#send(some, run, to, left, result);
        if (!stale) return;
      } catch (error) {
        if (!changed) this.#changed = undefined;
        throw error;
      } finally {
        for (const id of left) this.#changed?.add(id);
      }
    }
  }

  #withoutRefused(changes: Change[], now: number): Change[] {
    const server = this.#server();
    const makesRoom = changes.some(({ item }) => item.deleted);
    if (makesRoom || Math.abs(now - server.refusedAt) > refusedMs) server.refused.clear();
    return changes.filter(({ item }) => !server.refused.has(itemKey(item)));
  }

  /** The number of changes that came too late. */
  async #send(
    changes: readonly Change[],
    run: RunContext,
    to: Received,
    left: Set<string>,
    result: ItemResult,
  ): Promise<number> {
    const state = this.#state;
    const items = changes.map(({ item }) => item);
    state.sent = new Map(
      changes.map(({ item, agreed }) => [
        itemKey(item),
        { updatedAt: item.updatedAt, agreed, ...(item.deleted && { deleted: true }) },
      ]),
    );
    await state.save(run.now());
    const answer = await run.request<PushAnswer>('POST', '/api/sync/items', {
      items: run.key ? await sealed(items, run.key) : items,
    });
    const server = this.#server();
    const stale = readItems(answer?.stale);
    const refused = (answer?.refused ?? []).map(itemKey);
    const notTaken = new Set([...stale.map(itemKey), ...refused]);
    for (const change of changes) {
      if (notTaken.has(itemKey(change.item))) continue;
      this.#agree(change);
      if (change.trackId) left.delete(change.trackId);
      result.pushed++;
    }
    state.sent.clear();
    for (const key of refused) server.refused.add(key);
    if (refused.length) server.refusedAt = run.now();
    result.refused += refused.length;
    server.max = answer?.max ?? server.max;
    // Nobody else wrote: there is nothing to read up to here.
    if (answer?.before === state.cursor && answer.cursor !== undefined)
      state.cursor = answer.cursor;
    if (stale.length) await this.#receive(stale, to);
    await state.save(run.now());
    return stale.length;
  }

  #agree({ item: { kind, id }, agreed }: Change): void {
    const { tracks, unplayable, members, reseal } = this.#state;
    reseal.delete(itemKey({ kind, id }));
    if (kind === 'track') {
      if (agreed === undefined) tracks.delete(id);
      else tracks.set(id, agreed as string);
    } else if (kind === 'unplayable') {
      if (agreed === undefined) unplayable.delete(id);
      else unplayable.set(id, agreed as number);
    } else if (agreed === undefined) members.delete(id);
    else members.set(id, agreed as { at: number; keys: string[] });
  }
}

const sealed = (items: readonly SyncItem[], key: SyncKey): Promise<SyncItem[]> =>
  Promise.all(
    items.map(async (item) =>
      item.deleted ? item : { ...item, data: await sealValue(key, item.kind, item.id, item.data) },
    ),
  );
