/*
 * Holds the state of the music folders and brings the library in line with them. A scan is kept in
 * scanned; compared sets it against the library and yields a plan, which runSync carries out.
 * Every change of state goes through publish, which tells the listeners. look, sync and turnOff
 * wait for each other in one queue, and sync and turnOff then also take a lock shared between
 * tabs. Settings and skipped files are stored, so they are read again before they are relied on.
 */
import { changeKv, getKv, putKv, type Track, tabLock } from '@/core/db';
import { createEmitter, serial } from '@/core/flow';
import { deleteTracks, libraryTracks } from '@/core/music';
import { logInShell } from '@/core/platform';
import { countNoun, errorMessage, ImportProgress, isStorageFull, minuteMs } from '@/core/text';
import { type ReconcileOptions, reconcileScan, type ScanPlan } from '../plan/reconcile';
import { folderStats } from '../plan/reports';
import { pruneSkipped, type SkipRecords } from '../plan/skips';
import { isUnder, refPlatform, refRoot } from '../refs';
import { loadScanner, scannerPlatform } from '../scanners';
import {
  type MusicAccess,
  type MusicRoot,
  type MusicScanner,
  noGaps,
  type ScannerPlatform,
  type ScanReport,
} from '../types';
import { logSync } from './folderLog';
import { type FolderSyncResult, runSync } from './run';
import { untilServingRests } from './servingRest';
import { type DeviceMusicSettings, defaultSettings, type MusicFoldersState } from './state';

const settingsKey = 'devicemusic:settings';
const skippedKey = 'devicemusic:skipped';

/**
 * The least time between two automatic looks, unless an earlier sync is still pending.
 */
const lookPauseMs = 20 * minuteMs;
/**
 * Progress is published at most this often, however fast the songs go by.
 */
const publishMs = 150;
/** Files may come back while a dialog stands open: nothing is removed by an older list. */
const listAgeMs = minuteMs;

const inFoldersLock = tabLock('music-folders');

/** What came in before it failed is in the library, and the next look takes up the rest. */
const failureText = (error: unknown): string =>
  isStorageFull(error)
    ? 'This device is out of storage, so some songs were not added. Make some room, then try again.'
    : errorMessage(error);

interface SyncOptions {
  /**
   * Scans again even if a recent list is at hand.
   */
  fresh?: boolean;
  /**
   * Not started by the listener directly: it shows nothing while it waits for the lock, and it
   * ends early if the folders are turned off.
   */
  quiet?: boolean;
  /**
   * The listener agreed that songs which are gone may be removed, however many there are.
   */
  confirmed?: boolean;
  /** Its songs go, whatever else the scan lists. */
  removedRoot?: string;
}

/**
 * Replacements for the device's own platform, scanner and clock; what is left out falls back to
 * the real ones.
 */
export interface MusicFoldersOptions {
  platform?(): ScannerPlatform | undefined;
  scanner?(): Promise<MusicScanner | undefined>;
  now?(): number;
}

/** Keeps the library in step with the music files of this device. */
export class MusicFolders {
  state: MusicFoldersState = {
    settings: defaultSettings,
    access: 'unsupported',
    roots: [],
    phase: 'idle',
  };

  private readonly emitter = createEmitter<{ change: MusicFoldersState }>();
  readonly on = this.emitter.on;
  private readonly inTurn = serial();
  /**
   * Work that runs or waits in the queue. An automatic look stays away while there is any.
   */
  private queued = 0;
  private loading: Promise<void> | undefined;
  private skipped: SkipRecords = {};
  /**
   * The last scan and its time. It stays after a sync, so that a plan can be worked out again
   * without reading the folders.
   */
  private scanned: (ScanReport & { at: number }) | undefined;
  private stopAsked = false;
  /** Ends the wait for another tab that works on the folders. */
  private waiting: AbortController | undefined;
  /** The listener decided that songs which are gone stay. */
  private keepsGone = false;
  /**
   * Makes the first automatic look due at once, whatever the clock says.
   */
  private lookedAt = Number.NEGATIVE_INFINITY;
  private readonly options: Required<MusicFoldersOptions>;

  constructor(options: MusicFoldersOptions = {}) {
    this.options = {
      platform: scannerPlatform,
      scanner: () => loadScanner(),
      now: Date.now,
      ...options,
    };
  }

  load(): Promise<void> {
    // Callers share one promise, so the platform and the first state are worked out once.
    this.loading ??= (async () => {
      this.publish({ platform: this.options.platform() });
      await this.refresh();
    })();
    return this.loading;
  }

  async refresh(): Promise<void> {
    await this.readSettings();
    const scanner = await this.options.scanner();
    if (!scanner) return this.publish({ access: 'unsupported' });
    // Each call catches its own failure, so that one of them can't hide the answers of the others.
    const [access, roots, suggested] = await Promise.all([
      scanner.access().catch((): MusicAccess => 'denied'),
      scanner.roots?.().catch(() => []),
      scanner.suggestedRoot?.().catch(() => undefined),
    ]);
    this.publish({ access, roots: roots ?? [], suggested });
  }

  /** Another tab may have changed them. */
  private async readSettings(): Promise<void> {
    const stored = await getKv<DeviceMusicSettings>(settingsKey);
    // The defaults lie underneath, so a setting that was never stored still has a value.
    this.publish({ settings: { ...defaultSettings, ...stored?.value } });
  }

  private async readSkipped(): Promise<void> {
    this.skipped = pruneSkipped((await getKv<SkipRecords>(skippedKey))?.value ?? {});
  }

  async saveSettings(patch: Partial<DeviceMusicSettings>): Promise<void> {
    // The patch goes on top of what is stored, not of this tab's state, which may be behind.
    const settings = await changeKv<DeviceMusicSettings>(settingsKey, (stored) => ({
      ...defaultSettings,
      ...stored,
      ...patch,
    }));
    this.publish({ settings });
  }

  async requestAccess(): Promise<MusicFoldersState['access']> {
    const scanner = await this.options.scanner();
    const access = scanner
      ? await scanner.requestAccess().catch((): MusicAccess => 'denied')
      : 'unsupported';
    this.publish({ access });
    return access;
  }

  async openSettings(): Promise<void> {
    await (await this.options.scanner())?.openSettings?.();
  }

  async addRoot(path?: string): Promise<MusicRoot | undefined> {
    const root = await (await this.options.scanner())?.addRoot?.(path);
    await this.refresh();
    return root;
  }

  async removeRoot(id: string): Promise<void> {
    await (await this.options.scanner())?.removeRoot?.(id);
    await this.refresh();
    // The new scan no longer covers this folder. With its id the sync takes its songs out first,
    // so they don't count as gone songs that need a confirmation.
    if (this.state.settings.enabled) await this.sync({ quiet: true, fresh: true, removedRoot: id });
  }

  async relocateRoot(id: string): Promise<MusicRoot | undefined> {
    const root = await (await this.options.scanner())?.relocateRoot?.(id);
    await this.refresh();
    if (root && this.state.settings.enabled) await this.sync({ quiet: true, fresh: true });
    return root;
  }

  async setFolder(key: string, included: boolean): Promise<void> {
    // The key is taken out in either case, so excluding a folder twice lists it once.
    const others = this.state.settings.excluded.filter((folder) => folder !== key);
    await this.saveSettings({ excluded: included ? others : [...others, key] });
    // The files are the same, so the last scan is compared again under the new settings instead of
    // scanning anew.
    if (this.scanned) this.publish(await this.compared());
  }

  /** What the dialog shows as it opens: the last plan at once, then a new one. */
  look(): Promise<ScanPlan | undefined> {
    return this.oneByOne(async () => {
      const scanner = await this.options.scanner();
      if (!scanner) return undefined;
      await this.readSkipped();
      const former = this.scanned;
      if (former)
        this.publish({
          ...(await this.compared()),
          phase: 'idle',
          checking: true,
          error: undefined,
        });
      else this.publish({ phase: 'scanning', error: undefined });
      try {
        await this.scan(scanner);
        this.publish({ ...(await this.compared()), phase: 'idle', checking: false });
        return this.state.plan;
      } catch (error) {
        // With a former plan on show a failed look only ends the check, and that plan stays.
        // Without one there is nothing to show but the error.
        this.publish(former ? { checking: false } : { phase: 'error', error: errorMessage(error) });
        return undefined;
      }
    });
  }

  sync(options: SyncOptions = {}): Promise<FolderSyncResult | undefined> {
    return this.oneByOne(async () => {
      const scanner = await this.options.scanner();
      if (!scanner) return undefined;
      // A look by itself that fails, too, takes no reason away that the listener is reading.
      const isTold = this.state.phase === 'error';
      const waiting = new AbortController();
      // While this is set, stop ends the wait for the lock. Once the lock is held it is cleared,
      // and stop asks the run itself to end.
      this.waiting = waiting;
      if (!options.quiet)
        this.publish({ phase: 'adding', progress: undefined, activity: undefined });
      try {
        return await inFoldersLock(async () => {
          this.waiting = undefined;
          // The wait may have been long, and the tab that held the lock may have changed both.
          await Promise.all([this.readSettings(), this.readSkipped()]);
          // Turned off in another tab meanwhile.
          if (options.quiet && !this.state.settings.enabled) return undefined;
          return this.syncWith(scanner, options);
        }, waiting.signal);
      } catch (error) {
        // The listener gave up the wait: nothing has been done yet, so this is no error.
        if (waiting.signal.aborted) {
          this.publish({ phase: 'idle' });
          return undefined;
        }
        logInShell('warn', `music folders: stopped: ${errorMessage(error)}`);
        this.stopAsked = false;
        // Some songs may have come in before the failure, so the plan is worked out again for what
        // is left. If that fails as well, the error is still shown.
        const rest = this.scanned && (await this.compared().catch(() => undefined));
        this.publish({
          ...rest,
          phase: options.quiet && !isTold ? 'idle' : 'error',
          progress: undefined,
          checking: false,
          error: failureText(error),
        });
        return undefined;
      }
    });
  }

  private async syncWith(
    scanner: MusicScanner,
    { fresh, quiet, confirmed, removedRoot }: SyncOptions,
  ): Promise<FolderSyncResult> {
    const { now } = this.options;
    // Whatever asked for it, the folders are in step now: the next look by itself can wait.
    this.lookedAt = now();
    const isOld = () => now() - (this.scanned?.at ?? 0) > listAgeMs;
    // A list older than a minute is still good enough if its plan removes nothing. Only a removal,
    // a missing list or the option "fresh" makes a new scan necessary.
    if (fresh || !this.scanned || (isOld() && (await this.compared()).plan.remove.length)) {
      this.publish({ phase: 'scanning' });
      await this.scan(scanner);
    }
    // These songs are deleted before the plan is made, so the plan doesn't hold them. Their number
    // is added to the removed ones after the run.
    const dropped = removedRoot
      ? (await this.ownTracks()).filter(({ ref }) => refRoot(ref) === removedRoot)
      : [];
    await deleteTracks(dropped.map(({ id }) => id));

    const library = await libraryTracks();
    const { plan, gaps, rootReports } = await this.compared();
    const total = plan.add.length + plan.update.length;
    const progress = new ImportProgress(total);
    this.stopAsked = false;
    this.publish({
      phase: 'adding',
      plan,
      gaps,
      rootReports,
      checking: false,
      progress: { done: 0, total },
      activity: progress.snapshot(),
      result: undefined,
      error: undefined,
    });
    // Stored before the work begins: if the app closes or the run fails, "pending" stays, and the
    // next automatic look goes on without waiting for the pause. A run that comes to its end
    // clears it.
    await this.saveSettings({ enabled: true, pending: true });

    const own = await this.ownTracks();
    // More than 25 songs and more than a tenth of this device's songs: with 100 songs 26 are many,
    // with 1,000 it takes 101.
    const isLarge = plan.remove.length > Math.max(25, Math.round(own.length * 0.1));
    // Where a drive is unplugged an empty folder may be left of it.
    const listedRoots = new Set(this.scanned?.songs.map(({ ref }) => refRoot(ref)));
    // True if a song to be removed belongs to a root from which the scan lists nothing at all.
    const isEmptied = plan.remove.some(({ ref }) => !listedRoots.has(refRoot(ref)));
    // An emptied root always needs a confirmation. A large removal needs one only in a quiet sync,
    // or after the listener chose to keep gone songs.
    const asks = isEmptied || (isLarge && (quiet || this.keepsGone));
    const keepsGone = asks && !confirmed;
    let publishedAt = 0;
    const done = await runSync({
      scanner,
      plan,
      library,
      progress,
      keepsGone,
      skipped: this.skipped,
      isStopped: () => this.stopAsked,
      onStep: () => {
        if (now() - publishedAt < publishMs) return;
        publishedAt = now();
        const activity = progress.snapshot();
        this.publish({ progress: { done: activity.done, total }, activity });
      },
    });
    const result = { ...done, removed: done.removed + dropped.length };
    // Who pressed "Stop" sees it at once; what is left of a large folder takes a moment to work out.
    if (result.stopped)
      this.publish({ phase: 'idle', checking: true, progress: undefined, result });

    // A skipped file that is no longer listed loses its record, except where its place could not
    // be read, since it may still be there.
    const listed = new Set(this.scanned?.songs.map(({ ref }) => ref));
    for (const ref of Object.keys(this.skipped))
      if (!listed.has(ref) && !isUnder(ref, gaps.unreachable)) delete this.skipped[ref];
    await putKv(skippedKey, this.skipped);
    await this.saveSettings({ enabled: true, pending: undefined, lastScanAt: now() });

    // The run has changed the library, so the plan on show must be made anew. It also tells how
    // many gone songs are really left to ask about.
    const after = await this.compared();
    // Some turned out to lie elsewhere.
    const kept = keepsGone && !result.stopped ? after.plan.remove.length : 0;
    this.publish({
      ...after,
      phase: 'idle',
      checking: false,
      progress: undefined,
      result,
      activity: progress.snapshot(),
      held: kept ? { count: kept } : undefined,
    });
    this.stopAsked = false;
    // Comes after publish, so that the state handed over has the folder reports from after the
    // run.
    logSync(result, {
      ...this.state,
      quiet: Boolean(quiet),
      unreachable: plan.unreachable,
      held: kept,
    });
    return result;
  }

  /** Takes all songs of this device out of the library. The files stay. */
  turnOff(): Promise<number> {
    // Queue first, then lock, in the same order as sync. A sync that is under way ends before the
    // songs go.
    return this.oneByOne(() => inFoldersLock(() => this.takeOut()));
  }

  private async takeOut(): Promise<number> {
    const tracks = await this.ownTracks();
    await deleteTracks(tracks.map(({ id }) => id));
    await this.saveSettings({
      enabled: false,
      excluded: [],
      lastScanAt: undefined,
      pending: undefined,
    });
    // Without these records, files that were skipped before get a new chance if the folders are
    // turned on again.
    this.skipped = {};
    await putKv(skippedKey, this.skipped);
    // The next sync finds no list and has to scan.
    this.scanned = undefined;
    this.publish({ plan: undefined, result: undefined, gaps: undefined, held: undefined });
    logInShell(
      'info',
      `music folders: turned off, ${countNoun(tracks.length, 'song')} taken out of the library`,
    );
    return tracks.length;
  }

  /** What happens by itself: at the start, and whenever the listener comes back to the app. */
  async autoSync(): Promise<void> {
    await this.load();
    await this.readSettings();
    const { platform, settings } = this.state;
    const { enabled, autoUpdate, pending } = settings;
    const { now } = this.options;
    // A pending sync goes on even if automatic updates are off, but not if the folders themselves
    // are.
    if (!platform || !enabled || this.queued || !(autoUpdate || pending)) return;
    if (!pending && now() - this.lookedAt < lookPauseMs) return;
    // Set before the wait, so that coming back to the app again meanwhile doesn't start a second
    // look, unless one is pending.
    this.lookedAt = now();
    const waited = await untilServingRests();
    if (waited >= 1000) {
      logInShell(
        'info',
        `music folders: the automatic look waited ${Math.round(waited / 1000)} s while songs were sent to another device`,
      );
    }
    // Access may have changed during the wait. An automatic look never asks for it: it goes on
    // only if it is granted.
    await this.refresh();
    if (this.state.access === 'granted') await this.sync({ quiet: true, fresh: true });
  }

  stop(): void {
    if (this.state.phase !== 'adding' || this.stopAsked) return;
    if (this.waiting) {
      this.waiting.abort();
      return;
    }
    // The run reads this through isStopped. Until it ends, the activity shows that it is stopping.
    this.stopAsked = true;
    const { activity } = this.state;
    this.publish({ activity: activity && { ...activity, stopping: true } });
  }

  /** The listener says what becomes of songs that are gone. They may be back by now. */
  async settleHeld(remove: boolean): Promise<void> {
    // Remembered for as long as this object lives: a later large removal then asks again, even in
    // a sync that the listener started.
    this.keepsGone = !remove;
    this.publish({ held: undefined });
    if (remove) await this.sync({ fresh: true, confirmed: true });
  }

  private async scan(scanner: MusicScanner): Promise<void> {
    // A scanner without a full scan gives just its songs, which are taken as a list without gaps.
    const report = (await scanner.scanFull?.()) ?? {
      songs: await scanner.scan(),
      gaps: noGaps(),
      unsupported: [],
    };
    this.scanned = { ...report, at: this.options.now() };
  }

  /** The last scan against the library as it is now. */
  private async compared() {
    // Callers make sure that there is a scan first, since without one the library would be
    // compared with an empty list.
    const { songs = [], gaps = noGaps(), unsupported = [] } = this.scanned ?? {};
    const platform = this.state.platform ?? this.options.platform() ?? 'web';
    const library = await libraryTracks();
    const options: ReconcileOptions = {
      platform,
      skipped: this.skipped,
      unreachable: gaps.unreachable,
      excluded: this.state.settings.excluded,
    };
    const plan = await reconcileScan(library, songs, options);
    const { roots } = this.state;
    const facts = { library, scanned: songs, skipped: this.skipped, gaps, unsupported, platform };
    return { plan, gaps, rootReports: roots.length ? folderStats(roots, facts) : undefined };
  }

  private async ownTracks(): Promise<Track[]> {
    const platform = this.state.platform ?? this.options.platform();
    // The library can also hold songs from other devices' folders. Their refs name another
    // platform, and they must not be deleted here.
    return (await libraryTracks()).filter(
      ({ source, ref }) => source === 'device' && refPlatform(ref) === platform,
    );
  }

  private oneByOne<T>(work: () => Promise<T>): Promise<T> {
    // Counted before its turn comes, so waiting work shows as well; the count goes down again even
    // if the work fails.
    this.queued++;
    return this.inTurn(work).finally(() => {
      this.queued--;
    });
  }

  private publish(change: Partial<MusicFoldersState>): void {
    // A new object each time: a state that a listener was handed earlier is not changed
    // afterwards.
    this.state = { ...this.state, ...change };
    this.emitter.emit('change', this.state);
  }
}
