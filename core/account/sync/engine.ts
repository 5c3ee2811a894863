/*
 * Changes on this device, nudges, waking up, a key change and a five-minute interval all end in
 * `run`, which lets one pass go at a time inside the account lock. A pass brings the document
 * together first, then the songs, marks and playlist members, then settles the deletion notes, and
 * publishes the outcome as a status. What is asked for during a pass is remembered in two flags
 * and leads to another one. `start` sets up the watchers, and `stop` takes them down and waits for
 * the pass before it clears what was agreed.
 */
import { db, watchKeys } from '@/core/db';
import { abortable, withFallback } from '@/core/flow';
import { desktopBridge, onAppWake } from '@/core/platform';
import { ApiError, apiRequest, isOfflineError, serverClient } from '@/core/server';
import { errorMessage } from '@/core/text';
import { eraseAccountData } from '../backup/erase';
import type { SyncNotice, SyncState } from '../types';
import type { RunContext } from './context';
import { DeletionNotes } from './deletionNotes';
import {
  accountOwner,
  forgetDocument,
  isDocumentSettled,
  type JoinChoice,
  readBase,
  storeJoinChoice,
  syncDocument,
} from './document/documentSync';
import { hasSealedName } from './document/playlistNames';
import { docTables } from './document/snapshot';
import { ItemSync } from './items/itemSync';
import { clearItemState } from './items/state';
import { inAccountLock } from './lock';
import { currentMusicKey, onMusicKeyChange } from './musicKey';

const changeDelayMs = 2000;
const keyDelayMs = 500;
const nudgeDelayMs = 400;
const nudgePauseMs = 3000;
const fetchEveryMs = 300_000;
const flushLimitMs = 8000;

interface EngineOptions {
  publish(change: Partial<SyncState>): void;
  state(): SyncState;
  notify(notice: SyncNotice): void;
  now?(): number;
}

/** Decides when the device and the account are brought together, and says how it went. */
export class SyncEngine {
  readonly #options: EngineOptions;
  readonly #now: () => number;
  readonly #notes: DeletionNotes;
  readonly #items = new ItemSync();
  /** Records that the sync itself writes, by table and id. */
  readonly #own = new Set<string>();
  /**
   * Also tells whether watching is on: `start` sets up watchers only while this is empty.
   */
  #stops: (() => void)[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** A scheduled run, or the one after the present one, asks the server in any case. */
  #forced = false;
  /**
   * Set when a run is asked for during the present one, or when the document needs another pass.
   */
  #again = false;
  #running: Promise<void> | undefined;
  /**
   * Replaced whenever watching begins, since an aborted controller can't be used again.
   */
  #abort = new AbortController();
  #nextNudge = 0;

  constructor(options: EngineOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
    this.#notes = new DeletionNotes(this.#now);
  }

  async start(): Promise<void> {
    if (!serverClient.signedIn) return;
    if (this.#options.state().status === 'off') this.#options.publish({ status: 'idle' });
    if (!this.#stops.length) this.#watch();
    await this.run(true);
  }

  #watch(): void {
    this.#abort = new AbortController();
    const changed = () => this.schedule();
    const fetch = () => void this.run(true);
    const interval = setInterval(fetch, fetchEveryMs);
    this.#stops = [
      () => clearInterval(interval),
      this.#notes.watch(),
      ...[...Object.values(docTables), db.profile, db.settings].map((table) =>
        watchKeys(table as typeof db.hosts, (ids) => {
          // An id is taken out of the set when it is met, so one write of the sync is passed over
          // once, and a later edit of the same record counts as the listener's.
          const others = ids.filter((id) => !this.#own.delete(`${table.name}:${id}`));
          if (others.length) changed();
        }),
      ),
      this.#items.watch(changed),
      onMusicKeyChange(() => this.schedule(keyDelayMs)),
      onAppWake(fetch),
      desktopBridge?.onWindowState?.(({ focused }) => focused && fetch()) ?? (() => {}),
      serverClient.on('probe', (config) => {
        if (config && this.#options.state().status === 'offline') fetch();
      }),
    ];
  }

  /** One timer for all: a burst of changes leads to one run. */
  schedule(delayMs = changeDelayMs, forced = false): void {
    if (this.#options.state().status === 'off') return;
    // Stays set until a run begins, so a later unforced change that restarts the timer doesn't
    // lose it.
    this.#forced ||= forced;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.run(false), delayMs);
  }

  /** Another device changed the account. */
  nudged(): void {
    const now = this.#now();
    if (this.#options.state().status === 'off' || !serverClient.signedIn) return;
    // A run is already planned for that moment and will bring this change too.
    if (this.#nextNudge > now) return;
    // A first nudge at 10,000 plans a run for 10,400. Another at 10,300 is dropped, and one at
    // 10,500 gives the larger of 10,900 and 13,400, so it waits 2,900 ms.
    this.#nextNudge = Math.max(now + nudgeDelayMs, this.#nextNudge + nudgePauseMs);
    this.schedule(this.#nextNudge - now, true);
  }

  /** Never fails; how it went is in the state. */
  run(forced: boolean): Promise<void> {
    // The caller gets the promise of the present run, which doesn't cover the one that follows it.
    if (this.#running) {
      this.#again = true;
      this.#forced ||= forced;
      return this.#running;
    }
    clearTimeout(this.#timer);
    const isForced = forced || this.#forced;
    // Cleared before the work begins, so that whatever sets them from here on counts for the next
    // run.
    this.#forced = this.#again = false;
    // Taken now, because a later `start` puts another controller in its place.
    const { signal } = this.#abort;
    this.#running = inAccountLock(() => this.#sync(isForced, signal), signal)
      .catch((error) => this.#failed(error, signal))
      .finally(() => {
        this.#running = undefined;
        // Ids whose change was never reported would otherwise swallow a later edit by the
        // listener.
        this.#own.clear();
        if (this.#again && !signal.aborted) this.schedule(changeDelayMs);
      });
    return this.#running;
  }

  #failed(error: unknown, signal: AbortSignal): void {
    // A stopped run leaves the status as it is.
    if (signal.aborted) return;
    const { publish } = this.#options;
    if (isOfflineError(error)) {
      publish({ status: 'offline' });
      // Once it answers again, the next run starts by itself.
      void serverClient.probe();
    } else if (error instanceof ApiError && error.status === 401) publish({ status: 'off' });
    else publish({ status: 'error', error: errorMessage(error) });
  }

  async #sync(forced: boolean, signal: AbortSignal): Promise<void> {
    const { publish, state, notify } = this.#options;
    // `stop` may have been called while this run waited for the lock.
    signal.throwIfAborted();
    const run = await this.#context(signal);
    if (!run) return;
    if (!serverClient.available) {
      if (state().status !== 'choice') publish({ status: 'offline' });
      return;
    }
    // An open question to the listener stays in view while the pass goes on.
    publish({ status: state().status === 'choice' ? 'choice' : 'syncing', error: undefined });
    // Read before the sync, so that only deletions noted by now are handed over to be settled.
    const noted = await run.notes.read();
    const document = await syncDocument(run, { forced, notify, erase: () => this.#erase() });
    // Until the listener has chosen, no songs, marks or members are exchanged.
    if (document.asks) return publish({ status: 'choice', join: document.asks });
    if (document.again) this.#again = true;
    const items = await this.#items.sync(run);
    // A song's deletion that came too late three times is still to be told, with its own time.
    await run.notes.settle(this.#items.settled(noted));
    signal.throwIfAborted();
    // Playlists whose names are still sealed and items that can't be opened here are told as one
    // number.
    const lockedLists = (await db.playlists.filter(hasSealedName).count()) + (items?.locked ?? 0);
    publish({
      status: 'idle',
      join: undefined,
      lastSyncedAt: this.#now(),
      rev: document.rev,
      songsRefused: items?.refused || undefined,
      songsMax: items?.max,
      locked: lockedLists || undefined,
    });
  }

  async #context(signal: AbortSignal): Promise<RunContext | undefined> {
    const userId = serverClient.session?.user.id;
    if (!userId) return undefined;
    return {
      userId,
      key: await currentMusicKey(),
      now: this.#now,
      notes: this.#notes,
      // Has to be told of the ids before their changes are reported, or the sync would set off
      // another run by its own writes.
      writes: (table, ids) => {
        for (const id of ids) this.#own.add(`${table}:${id}`);
      },
      signal,
      request: (method, path, body) =>
        abortable(apiRequest(method, path, body, { signal }), signal),
    };
  }

  async #erase(): Promise<void> {
    // The notes are forgotten after the erasure, so that none about erased records remains to be
    // told to the account as a deletion.
    await eraseAccountData({ keepKv: ['api:session', 'sync:join'] });
    await this.#notes.forget();
  }

  async chooseJoin(choice: JoinChoice): Promise<void> {
    const userId = serverClient.session?.user.id;
    if (!userId) return;
    await storeJoinChoice(userId, choice);
    // Leaves the status "choice", which the pass would otherwise keep while it works.
    this.#options.publish({ status: 'syncing', join: undefined });
    await this.run(true);
  }

  async holdsAccountData(userId: string): Promise<boolean> {
    return (await accountOwner()) === userId || (await readBase(userId)) !== undefined;
  }

  /**
   * True when nothing here is missing from the account, which includes having no session or
   * holding no data of this user.
   */
  async flush(): Promise<boolean> {
    const userId = serverClient.session?.user.id;
    if (!userId || !(await this.holdsAccountData(userId))) return true;
    clearTimeout(this.#timer);
    // A server that doesn't answer holds nobody up; what it has not got is seen below.
    if (serverClient.available) await withFallback(this.run(false), flushLimitMs, undefined);
    const run = await this.#context(this.#abort.signal);
    // Judged by what is stored here and not by how the run ended, so a timeout or a failed run
    // gives false only if something is really unsent.
    return !run || ((await isDocumentSettled(run)) && !(await this.#items.countUnsent(run)));
  }

  /**
   * The order matters: watchers and timer go first so that nothing starts a new run, then the
   * present one is aborted and awaited, so that it can't write state again after it was cleared.
   * With `keep`, what was agreed stays for the next start.
   */
  async stop(keep = false): Promise<void> {
    for (const stop of this.#stops) stop();
    this.#stops = [];
    clearTimeout(this.#timer);
    this.#forced = this.#again = false;
    this.#abort.abort();
    await this.#running;
    if (!keep) {
      await forgetDocument();
      await clearItemState();
      await this.#notes.forget();
    }
  }
}
