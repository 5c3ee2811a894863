/*
 * Decides when memory is due for care and runs it: a reflection once per calendar day and a
 * tidy-up once per week. Song starts, an hourly timer and a timer shortly after the start all lead
 * to memoryUpkeep, which lets one run at a time read the stored state, do what is due and save the
 * state again. Counting and tidying work without a brain; a brain adds to both if there is one.
 */
import { type Brain, getKv, getSettings, putKv, type Station } from '@/core/db';
import { player } from '@/core/player';
import { dayKey, dayMs, hourMs } from '@/core/text';
import { addCard, tidyMemory, whileRemembered } from './cards';
import { consolidateMemory } from './consolidation';
import { memoryEvents } from './events';
import {
  journalDays,
  journalListened,
  journalSkipped,
  learningSwitches,
  mayJournal,
  recentJournal,
} from './journal';
import { memoryBrain } from './memoryBrain';
import { listeningPatterns } from './patterns';
import { reflectOnJournal } from './reflection';

const weekMs = 7 * dayMs;

interface UpkeepState {
  /** The day of the last reflection. */
  reflectDay?: string;
  /**
   * A time in milliseconds, unlike the day key above, because a week is measured from the exact
   * moment.
   */
  consolidatedAt?: number;
}
const stateKey = 'memory:upkeep';

/**
 * Tells what was due and attempted, not whether any card changed or the brain's part succeeded.
 */
interface UpkeepResult {
  reflected: boolean;
  consolidated: boolean;
}

interface UpkeepOptions {
  now?: number;
  stationId?: string;
}

let running: Promise<UpkeepResult> | undefined;

/** Once a day the hosts reflect on the journal, once a week they tidy up what they remember. */
export function memoryUpkeep(options: UpkeepOptions = {}): Promise<UpkeepResult> {
  // A call during a run gets that run's promise, and its own options are ignored. The finally
  // clears the slot after a failure too, or no later call could start a run.
  running ??= keepUp(options).finally(() => {
    running = undefined;
  });
  return running;
}

async function keepUp({ now = Date.now(), stationId }: UpkeepOptions): Promise<UpkeepResult> {
  const state = (await getKv<UpkeepState>(stateKey))?.value ?? {};
  const reflected = state.reflectDay !== dayKey(now);
  // Without a stored time the difference is infinite, so the first run tidies up.
  const consolidated = now - (state.consolidatedAt ?? Number.NEGATIVE_INFINITY) >= weekMs;
  if (!reflected && !consolidated) return { reflected, consolidated };

  // Taken before the work starts, so that forgetting everything meanwhile keeps the state from
  // being saved.
  const wanted = whileRemembered();
  const brain = await memoryBrain(stationId).catch(() => undefined);
  // Reflection goes first, so the tidy-up sees the cards it has just added.
  if (reflected) await reflectMemory(now, brain);
  if (consolidated) {
    await tidyMemory(now);
    await withBrain('consolidation', brain && (() => consolidateMemory(brain, now)));
  }
  // Forgetting everything also means starting afresh.
  if (wanted()) {
    // The part that was not due keeps its old value. A run that throws before this point saves
    // nothing, so the next call tries again.
    await putKv<UpkeepState>(stateKey, {
      reflectDay: reflected ? dayKey(now) : state.reflectDay,
      consolidatedAt: consolidated ? now : state.consolidatedAt,
    });
  }
  memoryEvents.emit('change', {});
  return { reflected, consolidated };
}

async function reflectMemory(now: number, brain?: Brain): Promise<void> {
  const switches = learningSwitches(await getSettings());
  const entries = await recentJournal(journalDays, now);
  // Counted patterns need the listening switch; the brain below gets only the kinds that the
  // switches allow.
  if (switches.fromListening) {
    for (const pattern of listeningPatterns(entries)) {
      await addCard({ ...pattern, source: 'listening' }, now);
    }
  }
  const allowed = entries.filter(({ kind }) => mayJournal(kind, switches));
  await withBrain('reflection', brain && (() => reflectOnJournal(brain, allowed, now)));
}

/** What a brain adds is welcome; upkeep goes on without it. */
async function withBrain(what: string, step?: () => Promise<unknown>): Promise<void> {
  // Catches the brain's failures here, so the day still counts as done and is not retried every
  // hour.
  try {
    await step?.();
  } catch (error) {
    console.warn(`[tembrel] memory ${what}`, error);
  }
}

const upkeepSoon = (options?: UpkeepOptions) => void memoryUpkeep(options).catch(() => {});

/** A song of this station started. */
export async function memoryOnStationStart({
  id,
  name,
}: Pick<Station, 'id' | 'name'>): Promise<void> {
  // Awaited first, so the song start is in the journal before a reflection reads it.
  await journalListened(id, name);
  await memoryUpkeep({ stationId: id }).catch(() => {});
}

let started = false;

export function startMemory(): void {
  // A second call would add another listener and journal each skip twice.
  if (started) return;
  started = true;
  player.on('userskip', ({ track, positionMs, durationMs }) => {
    void journalSkipped(track, positionMs, durationMs);
  });
  // Hourly because the app may stay open past midnight; a run with nothing due ends after one
  // read.
  setInterval(upkeepSoon, hourMs);
  setTimeout(upkeepSoon, 20_000);
}
