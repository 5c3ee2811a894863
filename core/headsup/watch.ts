/*
 * Checks calendars and mail on a timer that is set anew after each tick, and passes urgent
 * heads-ups to the hooks. A check reads what changed, schedules the meeting reminders, stores new
 * heads-ups, then adds a note to each one and delivers those that interrupt. Reminders fire
 * between checks and take the same way through store and delivery. Work that outlives its run
 * compares that run with the current one after awaiting, so a stopped or replaced run delivers
 * nothing more and leaves the status alone.
 */
import { getSettings, type Station } from '@/core/db';
import { type CalendarEvent, serverClient } from '@/core/server';
import { errorMessage } from '@/core/text';
import { DayChanges } from './dayChanges';
import { eventForHosts } from './forHosts';
import { enrichHeadsUp } from './hostNote';
import { headsupPorts } from './ports';
import { ReminderTimers, reminderHeadsUp } from './reminders';
import { addHeadsUps, type HeadsUp, listHeadsUps, patchHeadsUp, pendingHeadsUps } from './store';

const firstDelayMs = 20_000;
const intervalMs = 150_000;
const spreadMs = 10_000;
const rateLimitedMs = 600_000;
const newPerCheck = 4;
const quietMs = 15 * 60_000;
/**
 * Applies only when the setting is undefined; a stored 0 stays 0 and turns meeting reminders off.
 */
const defaultRemindMin = 10;

export interface HeadsUpHooks {
  /** Whether the radio plays; nothing is checked while it does not. */
  playing: () => boolean;
  deliver: (headsUp: HeadsUp) => void;
}

export interface WatchStatus {
  on: boolean;
  /** Completed checks of this run. */
  checks: number;
  lastCheck?: number;
  lastError?: string;
  nextAt?: number;
}

/** Everything between one start and its stop; whatever comes back later finds it over. */
interface Run {
  station: Station;
  hooks: HeadsUpHooks;
  day: DayChanges;
  reminders: ReminderTimers;
  /**
   * Goes up only after the baseline succeeded, so a failed baseline is tried again by the next
   * check.
   */
  checksBegun: number;
  checking?: Promise<void>;
}

function isRateLimited(error: unknown): boolean {
  const { status, message } = (error ?? {}) as { status?: number; message?: string };
  return status === 429 || /rate|slow down|too many/i.test(message ?? '');
}

const interrupts = ({ major, kind }: HeadsUp) => major || kind === 'reminder';

/** Looks at the listener's calendars and mail while the radio plays, and hands on what can't wait. */
export class HeadsUpWatch {
  #run: Run | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Replaced by a new object on every change, so a status handed out earlier stays as it was.
   */
  #status: WatchStatus = { on: false, checks: 0 };

  status(): WatchStatus {
    return this.#status;
  }

  start(station: Station, hooks: HeadsUpHooks, delayMs = firstDelayMs): void {
    // Without this, the timer and reminders of an earlier run would keep firing beside the new
    // ones.
    this.stop();
    const run: Run = {
      station,
      hooks,
      day: new DayChanges(),
      reminders: new ReminderTimers(),
      checksBegun: 0,
    };
    this.#run = run;
    this.#status = { on: true, checks: 0 };
    this.#tickIn(run, delayMs);
  }

  /**
   * Does not abort a check under way; that check finds the run changed and gives up. The count of
   * checks and the last error stay readable.
   */
  stop(): void {
    clearTimeout(this.#timer);
    this.#run?.reminders.clear();
    this.#run = undefined;
    this.#status = { ...this.#status, on: false, nextAt: undefined };
  }

  /** Compares with nothing that was seen before: another account has other mail and meetings. */
  startOver(): void {
    if (this.#run) this.start(this.#run.station, this.#run.hooks);
  }

  /** Checks now; a check that is under way counts. */
  async checkNow(): Promise<void> {
    const run = this.#run;
    if (!run) return;
    // Overlapping callers share one promise, and its rejection too. It is cleared on failure as
    // well, or no later check could begin.
    run.checking ??= this.#check(run).finally(() => {
      run.checking = undefined;
    });
    await run.checking;
  }

  #tickIn(run: Run, delayMs: number): void {
    this.#status = { ...this.#status, nextAt: Date.now() + delayMs };
    this.#timer = setTimeout(() => this.#tick(run), delayMs);
  }

  async #tick(run: Run): Promise<void> {
    // Between 140,000 and 160,000 ms: a random value of 0 gives 140,000 and 0.5 gives 150,000.
    let delay = Math.round(intervalMs + (Math.random() * 2 - 1) * spreadMs);
    try {
      if (run.hooks.playing()) await this.checkNow();
    } catch (error) {
      if (run === this.#run)
        this.#status = {
          ...this.#status,
          lastError: errorMessage(error),
        };
      if (isRateLimited(error)) delay = rateLimitedMs;
    }
    // Set only once the check has settled, so a slow check delays the next tick instead of
    // overlapping it.
    if (run === this.#run) this.#tickIn(run, delay);
  }

  async #check(run: Run): Promise<void> {
    const { station, day } = run;
    const { connections } = await getSettings();
    const now = Date.now();
    if (run.checksBegun === 0) await day.baseline(connections, now);
    // The count before the increment decides: checks 0, 2 and 4 are slow, 1 and 3 are not.
    const isSlow = run.checksBegun++ % 2 === 0;
    const { found, failure } = await day.read({ station, connections }, isSlow, now);
    if (run !== this.#run) return;

    const { remindMin = defaultRemindMin } = connections.headsUps ?? {};
    const meetings = station.segments.calendar && remindMin ? day.events : [];
    run.reminders.schedule(meetings, remindMin, now, (event) => {
      this.#remind(run, event).catch((error) => console.warn('[tembrel] meeting reminder', error));
    });

    const added = await addHeadsUps(found.slice(0, newPerCheck));
    if (run !== this.#run) return;
    const { checks, nextAt } = this.#status;
    // Leaves out lastError, which clears the failure of an earlier check.
    this.#status = { on: true, checks: checks + 1, lastCheck: now, nextAt };
    for (const headsUp of added) await this.#deliver(run, headsUp);

    const ids = new Set(added.map(({ id }) => id));
    // Interrupting heads-ups that are still pending go out again at each check, so the deliver
    // hook can get the same one more than once.
    for (const headsUp of await pendingHeadsUps())
      if (run === this.#run && interrupts(headsUp) && !ids.has(headsUp.id))
        run.hooks.deliver(headsUp);
    // Thrown last, so that a failure does not hold back what was found, and #tick adds the error
    // to the status just written.
    if (failure) throw failure;
  }

  async #deliver(run: Run, headsUp: HeadsUp): Promise<void> {
    const note = await enrichHeadsUp(headsUp, run.station);
    await patchHeadsUp(headsUp.id, note);
    if (run === this.#run && interrupts(headsUp)) run.hooks.deliver({ ...headsUp, ...note });
  }

  async #remind(run: Run, event: CalendarEvent): Promise<void> {
    const now = Date.now();
    // A missing airedAt counts as 0, long ago, so a heads-up that never aired does not block the
    // reminder by its age. One aired 10 minutes ago does: 600,000 is below the 900,000 of quietMs.
    const isKnown = (await listHeadsUps()).some(
      ({ eventId, kind, state, airedAt = 0 }) =>
        eventId === event.id &&
        (kind === 'cancelled' || state === 'snoozed' || now - airedAt < quietMs),
    );
    if (isKnown) return;
    const spoken = eventForHosts(event);
    if (!spoken) return;
    const key = `calendar:${event.id}`;
    const known = await headsupPorts.latestDossiers([key]).catch(() => undefined);
    const reminder = reminderHeadsUp(spoken, known?.get(key)?.prepare ?? [], now);
    if (run !== this.#run) return;
    const [added] = await addHeadsUps([reminder]);
    if (added) await this.#deliver(run, added);
  }
}

export const headsUpWatch = new HeadsUpWatch();
serverClient.on('switched', () => headsUpWatch.startOver());
