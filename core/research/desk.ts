/*
 * Keeps a queue of items to research and works through it one at a time while the station is free,
 * and answers questions from the inbox beside it. `schedule` filters a packet's items, merges them
 * into the queue and calls `pump`; `pump` hands one item to `work`, which calls `pump` again after
 * a pause. The queue, the failures and the claimed questions live in the instance, while dossiers
 * and answers are stored outside it. Each change of state is sent to the listeners as a status.
 */
import { hostBrains, stationHosts } from '@/core/brains';
import { getSettings, type Station } from '@/core/db';
import { createEmitter } from '@/core/flow';
import type { ContextPacket } from '@/core/memory';
import { errorMessage } from '@/core/text';
import { answerQuestion } from './answer';
import { allDossiers, versionKey } from './dossiers';
import { inboxAnswers, isQuestionNote, saveInboxAnswer } from './inboxAnswers';
import { researchItems } from './items';
import { untilStationFree } from './pace';
import { researchOne } from './research';
import type { ResearchItem } from './types';

const queueSize = 12;
const betweenItemsMs = 1_500;
/**
 * A failed version is passed over for this long, then a later packet may bring it back.
 */
const retryAfterMs = 30 * 60_000;
/**
 * Per call; further questions stay open for the next one.
 */
const questionsAtOnce = 2;
const answerWithinMs = 45_000;

export interface ResearchStatus {
  /** The key and version of the item being researched. */
  running?: string;
  /**
   * Leaves out the item that is running.
   */
  queued: number;
  lastError?: string;
  done: number;
}

export type DeskPacket = Pick<
  ContextPacket,
  'calendar' | 'email' | 'news' | 'recentBreaks' | 'inbox'
>;

/** The hosts' homework between breaks: one item at a time, the most pressing first. */
export class ResearchDesk {
  /**
   * Sorted by falling priority after each `schedule`. An entry keeps the station it came with.
   */
  private queue: { item: ResearchItem; station: Station }[] = [];
  /**
   * Also serves as the lock: while it is set, `pump` starts nothing.
   */
  private running?: string;
  private lastError?: string;
  private done = 0;
  /**
   * The item's key with its version, and when it failed. It is kept in memory, so a new desk tries
   * again at once.
   */
  private readonly failed = new Map<string, number>();
  /**
   * Ids that a call of `answerInbox` is working on, so that overlapping calls do not ask the same
   * thing twice.
   */
  private readonly answering = new Set<string>();
  private readonly events = createEmitter<{ change: ResearchStatus }>();

  readonly research = researchOne;

  status(): ResearchStatus {
    const { running, lastError, done } = this;
    return { running, queued: this.queue.length, lastError, done };
  }

  onChange(listener: (status: ResearchStatus) => void): () => void {
    return this.events.on('change', listener);
  }

  /** Takes from a break's packet what is worth knowing more about before the next one. */
  async schedule(station: Station, packet: DeskPacket): Promise<void> {
    // Stands before the settings check and is not awaited, so questions get their answer even with
    // lookups off, and a slow one does not hold up the queue.
    this.answerInbox(station, packet).catch(() => {});
    const { connections } = await getSettings();
    if (connections.lookups?.enabled === false) return;
    const stored = new Set((await allDossiers()).map(versionKey));
    const now = Date.now();
    // The key includes the version, so an item that changed counts as new although an older
    // dossier is stored.
    const isNew = (item: ResearchItem) => {
      const key = versionKey(item);
      const failedAt = this.failed.get(key);
      return (
        !stored.has(key) &&
        key !== this.running &&
        !this.queue.some((entry) => versionKey(entry.item) === key) &&
        (failedAt === undefined || now - failedAt >= retryAfterMs)
      );
    };
    const added = researchItems(packet, now)
      .filter(isNew)
      .map((item) => ({ item, station }));
    // What falls off the end is not marked as failed: of 15 new items three are dropped, and a
    // later packet can offer them again.
    this.queue = [...this.queue, ...added]
      .sort((a, b) => b.item.priority - a.item.priority)
      .slice(0, queueSize);
    this.changed();
    this.pump();
  }

  /** Starts on the next item, unless one is being researched. */
  pump(): void {
    const next = this.running ? undefined : this.queue.shift();
    if (!next) return;
    // Set before anything is awaited, so a second `pump` right after finds the desk taken.
    this.running = versionKey(next.item);
    this.changed();
    void this.work(next.item, next.station, this.running);
  }

  /** Answers questions from the listener's AI app, so that the hosts can say the answer on air. */
  async answerInbox(station: Station, { inbox = [], ...packet }: DeskPacket): Promise<void> {
    const answered = await inboxAnswers();
    const open = inbox
      .filter((item) => isQuestionNote(item) && !answered[item.id] && !this.answering.has(item.id))
      .slice(0, questionsAtOnce);
    // Claimed with no await since the filter, which leaves no gap for another call to pick the
    // same questions.
    for (const { id } of open) this.answering.add(id);
    try {
      for (const { id, text } of open) {
        await untilStationFree();
        // It may have been answered since the list was read.
        if ((await inboxAnswers())[id]) continue;
        const hosts = await stationHosts(station);
        const answer = await answerQuestion({
          said: text,
          packet,
          hosts,
          brains: await hostBrains(hosts),
          settings: await getSettings(),
          deadline: Date.now() + answerWithinMs,
        });
        // Without an answer nothing is stored, and the question stays open for a later call.
        if (answer) await saveInboxAnswer(id, answer);
      }
    } finally {
      // Runs after a failure too; otherwise these ids would stay claimed and never be asked again.
      for (const { id } of open) this.answering.delete(id);
    }
  }

  private async work(item: ResearchItem, station: Station, key: string): Promise<void> {
    // The item already counts as running during this wait, so the queue stands still while a break
    // is written.
    await untilStationFree();
    try {
      await this.research(item, station);
      this.done++;
      this.lastError = undefined;
    } catch (error) {
      // Caught here, so one failure is noted and the queue goes on with the next item.
      this.failed.set(key, Date.now());
      this.lastError = errorMessage(error);
    }
    // Has to be cleared before the timer fires, as `pump` would do nothing otherwise. If
    // `schedule` starts an item during the pause, the late `pump` finds it running and leaves it
    // be.
    this.running = undefined;
    this.changed();
    if (this.queue.length > 0) setTimeout(() => this.pump(), betweenItemsMs);
  }

  private changed(): void {
    this.events.emit('change', this.status());
  }
}

/**
 * Shared, because a second desk would know nothing of this one's queue and claims.
 */
export const researchDesk = new ResearchDesk();
