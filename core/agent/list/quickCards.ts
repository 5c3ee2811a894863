/*
 * Keeps the cards for list items that the hosts speak of, writes the listener's taps to the list,
 * and holds the answers until a break has been told. `show` adds or wakes cards when a line
 * starts, and `finishLine` starts their countdown. `answer` marks the card first and writes after;
 * `undo` reverses the latest answer while its banner is up. Every change of state passes through
 * `set`, which sets the one timer again and tells the subscribers. For the hosts, `facts` comes
 * first, and `consume` then takes the ids it gave.
 */
import type { ListItem } from '@/core/db';
import { createEmitter } from '@/core/flow';
import {
  type AskedItem,
  allListItems,
  clearLastAsked,
  lastAskedItem,
  listItemText,
  putListItem,
  setLastAsked,
} from '@/core/memory';
import type { BreakLine, QuickAnswerFacts } from '@/core/radio';
import { hourMs, isStorageFull } from '@/core/text';
import { applyQuickAnswer, describeQuickAnswer, isSettled, type KeptAnswer } from './quickAnswers';
import {
  canShowQuickCard,
  type QuickAnswer,
  type QuickCard,
  type QuickState,
  quickCardButtons,
  quickCardSet,
  quickUndoLabels,
} from './quickCard';

export const quickCardHideMs = 45_000;
/**
 * The least time a card stays once it is let go, however little it had left.
 */
const shortestReleaseMs = 5_000;
const answeredMs = 1_100;
const undoMs = 6_000;
/**
 * Counts open cards only; one that shows its answer takes no place.
 */
const maxOpenCards = 8;
const answersKeptMs = 3 * hourMs;

export const openQuickCards = ({ cards }: QuickState) => cards.filter((card) => !card.answered);

/** Cards for what the hosts speak of; what the listener taps; and what the next break is told of it. */
export class QuickCards {
  readonly events = createEmitter<{ change: QuickState }>();
  /**
   * Replaced whole at each change and not edited in place, so a state handed out earlier keeps
   * what it said.
   */
  private current: QuickState = { cards: [] };
  /** The items that a line on air is about. */
  private readonly spoken = new Set<string>();
  /** Who holds a card, and how long it would have stayed. */
  private readonly holders = new Map<string, Set<unknown>>();
  /**
   * Milliseconds still owed to a held card, used when the last holder lets go.
   */
  private readonly left = new Map<string, number>();
  private answers: KeptAnswer[] = [];
  /**
   * The item as read before the answer, the question it settled if there was one, and the card
   * before it was marked. There is one slot, so a newer answer ends the chance to undo the one
   * before.
   */
  private last: { item: ListItem; asked?: AskedItem; card: QuickCard } | undefined;
  /**
   * Goes up at every `clear`, so that a `show` still waiting for the list can tell that its
   * station has stopped.
   */
  private generation = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  state = (): QuickState => this.current;

  /** The line goes on air. */
  show = async (line: BreakLine): Promise<void> => {
    const ids = [...new Set(line.items)];
    if (!ids.length) return;
    const asked = new Set(line.asks);
    // Marked before the list is read: if the line ends during the read, `finishLine` takes the id
    // out again, and the new card starts with its countdown running.
    for (const id of ids) this.spoken.add(id);
    const { cards } = this.current;
    if (cards.some((card) => ids.includes(card.itemId) && !card.answered)) {
      // A card that is already open loses its countdown. It turns into a question when this line
      // asks, and keeps its buttons otherwise.
      this.changeCards((card) =>
        ids.includes(card.itemId) && !card.answered
          ? {
              ...card,
              speaking: true,
              hideAt: undefined,
              set: asked.has(card.itemId) ? 'ask' : card.set,
            }
          : card,
      );
    }
    // A card still showing its answer counts as present, so the item gets no second card beside
    // it.
    const missing = ids.filter((id) => !this.has(id));
    if (!missing.length) return;

    const { generation } = this;
    const items = await allListItems().catch(() => []);
    // The station was cleared during the read, and these cards would belong to a break that is
    // over.
    if (generation !== this.generation) return;
    const now = Date.now();
    // Looks for the id once more, as another `show` may have added the card during the read.
    const added = items
      .filter(({ id }) => missing.includes(id) && !this.has(id))
      .filter((item) => canShowQuickCard(item, now))
      .map((item): QuickCard => {
        const speaking = this.spoken.has(item.id);
        return {
          itemId: item.id,
          what: listItemText(item),
          kind: item.kind,
          set: quickCardSet(item, asked.has(item.id)),
          shownAt: now,
          speaking,
          held: false,
          hideAt: speaking ? undefined : now + quickCardHideMs,
        };
      });
    if (added.length) this.set({ cards: withoutSurplus([...this.current.cards, ...added]) });
  };

  /** The line has been spoken. */
  finishLine = ({ items = [] }: Pick<BreakLine, 'items'>): void => {
    // `delete` is true only for an id that was still spoken of. An item whose line has already
    // ended is passed over, so the end of the break doesn't start its 45 seconds again.
    const ended = items.filter((id) => this.spoken.delete(id));
    if (!ended.length) return;
    const hideAt = Date.now() + quickCardHideMs;
    this.changeCards((card) => {
      if (!ended.includes(card.itemId) || !card.speaking) return card;
      // A held card gets no hide time now. The full 45 seconds are noted for when it is let go.
      if (card.held) this.left.set(card.itemId, quickCardHideMs);
      return { ...card, speaking: false, hideAt: card.held || card.answered ? undefined : hideAt };
    });
  };

  finishBreak = (aborted: boolean): void => {
    if (aborted) this.clear();
    else this.finishLine({ items: [...this.spoken] });
  };

  /** The station stops: what wasn't answered goes. */
  clear = (): void => {
    this.generation++;
    this.spoken.clear();
    const { cards } = this.current;
    if (openQuickCards(this.current).length) {
      // Answered cards stay for the rest of their 1.1 seconds.
      this.set({ cards: cards.filter((card) => card.answered) });
    }
  };

  /** A card stays while a pointer or the focus is on it. */
  hold = (itemId: string, holder: unknown, on: boolean): void => {
    const card = this.open(itemId);
    if (!card) return;
    // Pointer and focus may hold the same card, so holders are kept as a set: the card is free
    // when the last one has gone.
    const holders = this.holders.get(itemId) ?? new Set();
    this.holders.set(itemId, holders);
    if (on) holders.add(holder);
    else holders.delete(holder);
    if (card.held === holders.size > 0) return;

    const now = Date.now();
    if (holders.size) {
      // Stops the countdown and notes the rest: held 43 seconds into 45, a card has 2,000 ms left.
      if (card.hideAt !== undefined) this.left.set(itemId, Math.max(0, card.hideAt - now));
      this.changeCard(itemId, { held: true, hideAt: undefined });
      return;
    }
    // With 2,000 ms left it stays 5,000; with 30,000 left it stays 30,000. With nothing noted it
    // gets the full 45 seconds.
    const stay = Math.max(shortestReleaseMs, this.left.get(itemId) ?? quickCardHideMs);
    this.left.delete(itemId);
    this.changeCard(itemId, { held: false, hideAt: card.speaking ? undefined : now + stay });
  };

  /** True when the answer was taken. The card shows it before the list is written. */
  answer = async (itemId: string, answer: QuickAnswer, now = Date.now()): Promise<boolean> => {
    const card = this.open(itemId);
    // The answer must be one of this card's own buttons. A card already answered is no longer
    // open, so a second tap ends here as well.
    if (!card || !quickCardButtons[card.set].some(([value]) => value === answer)) return false;
    // A pressed button that goes tells nobody that it has lost the focus.
    this.letGo(itemId);
    // Comes before the first await, so a quick second tap finds the card closed.
    this.changeCard(itemId, { answered: { answer, at: now }, hideAt: undefined, held: false });
    try {
      // Reads the item afresh, as it may have changed or gone since the card was made.
      const item = (await allListItems()).find(({ id }) => id === itemId);
      if (!item) throw new Error('That item is not on Your list any more');
      const lastAsked = await lastAskedItem(now).catch(() => undefined);
      const snoozedUntil = await applyQuickAnswer(item, answer, now);
      // The question is cleared only if it was about this item; another item's question stays
      // open.
      const asked = lastAsked?.itemId === itemId ? lastAsked : undefined;
      if (asked) await clearLastAsked();
      const { what } = item;
      // One answer for an item: a later one replaces the earlier and moves to the end, as the
      // newest.
      this.answers = [
        ...this.answers.filter((kept) => kept.itemId !== itemId),
        { itemId, what, answer, at: now, snoozedUntil },
      ];
      this.last = { item, asked, card };
      const label = quickUndoLabels[answer];
      const until = now + undoMs;
      this.set({
        ...this.current,
        undo: { itemId, what: card.what, answer, label, until, snoozedUntil },
      });
      return true;
    } catch (error) {
      console.warn('[tembrel] quick answer failed', error);
      // The line may have ended during the write, so whether the card is spoken of is looked up
      // again and not taken from the old card.
      const speaking = this.spoken.has(itemId);
      this.changeCard(itemId, {
        answered: undefined,
        speaking,
        hideAt: speaking ? undefined : Date.now() + quickCardHideMs,
      });
      // The card is back, and only this says why.
      if (isStorageFull(error)) throw error;
      return false;
    }
  };

  /** Takes the last answer back while its banner shows. */
  undo = async (now = Date.now()): Promise<boolean> => {
    const { last } = this;
    const { undo } = this.current;
    // The banner must be up, in time, and about the same item as the saved answer.
    if (!last || undo?.itemId !== last.item.id || now > undo.until) return false;
    const { item, asked, card } = last;
    // Both the saved answer and the banner go before the write, so a second tap on Undo finds
    // nothing to take back.
    this.last = undefined;
    this.set({ cards: this.current.cards });
    try {
      await putListItem(item, now);
    } catch (error) {
      // The write failed: the banner returns with a fresh 6 seconds, and the caller gets the
      // error.
      this.last = last;
      this.set({ ...this.current, undo: { ...undo, until: Date.now() + undoMs } });
      throw error;
    }
    if (asked) await setLastAsked(asked);
    // The hosts must not hear of an answer that was taken back.
    this.answers = this.answers.filter(({ itemId }) => itemId !== item.id);
    // The card returns at the end of the row with a new 45 seconds, in place of the answered one
    // if that still shows.
    const back = { ...card, speaking: false, held: false, hideAt: now + quickCardHideMs };
    const others = this.current.cards.filter(({ itemId }) => itemId !== item.id);
    this.set({ ...this.current, cards: [...others, back] });
    return true;
  };

  /** What the hosts of the next break must know. */
  facts = (now = Date.now()): QuickAnswerFacts => {
    this.answers = this.answers.filter(({ at }) => now - at <= answersKeptMs);
    // At most the four newest are told, and only their ids are handed out. Of five answers, the
    // oldest waits for a later break, unless three hours pass first.
    const answers = this.answers.slice(-4);
    return {
      lines: answers.map((answer) => `- ${describeQuickAnswer(answer, now)}`),
      ids: answers.map(({ itemId }) => itemId),
      spoken: answers
        .filter(isSettled)
        .map(({ what }) => `Thanks for letting me know: ${what} is ticked off.`),
    };
  };

  /** A break told of these answers. */
  consume = (ids: readonly string[]): void => {
    this.answers = this.answers.filter(({ itemId }) => !ids.includes(itemId));
  };

  private has = (id: string) => this.current.cards.some(({ itemId }) => itemId === id);

  private open = (id: string) => openQuickCards(this.current).find(({ itemId }) => itemId === id);

  private letGo(id: string): void {
    this.holders.delete(id);
    this.left.delete(id);
  }

  private changeCards(change: (card: QuickCard) => QuickCard): void {
    this.set({ ...this.current, cards: this.current.cards.map(change) });
  }

  private changeCard(id: string, change: Partial<QuickCard>): void {
    this.changeCards((card) => (card.itemId === id ? { ...card, ...change } : card));
  }

  private set(state: QuickState): void {
    this.current = state;
    // A card that has gone leaves no holders or remaining time behind, so a later card for the
    // same item starts fresh.
    for (const id of [...this.holders.keys(), ...this.left.keys()])
      if (!this.has(id)) this.letGo(id);
    this.arm();
    this.events.emit('change', state);
  }

  /** One timer, for whatever leaves first. */
  private arm(): void {
    clearTimeout(this.timer);
    const { cards, undo } = this.current;
    const next = Math.min(...cards.map(endOf), undo?.until ?? Number.POSITIVE_INFINITY);
    // Nothing is due to leave. An endless delay handed to setTimeout would fire at once, so no
    // timer is set.
    if (next === Number.POSITIVE_INFINITY) return;
    this.timer = setTimeout(this.drop, Math.max(0, next - Date.now()));
  }

  private drop = (): void => {
    const now = Date.now();
    const { cards, undo } = this.current;
    const staying = cards.filter((card) => endOf(card) > now);
    const banner = undo && undo.until > now ? undo : undefined;
    // The timer came before anything was due: wait again, without telling subscribers of a change
    // that didn't happen.
    if (staying.length === cards.length && banner === undo) this.arm();
    else this.set({ cards: staying, undo: banner });
  };
}

/**
 * An answer decides over any hide time: answered at 10,000, the card ends at 11,100. An open card
 * without a hide time has no end.
 */
const endOf = ({ answered, hideAt }: QuickCard) =>
  answered ? answered.at + answeredMs : (hideAt ?? Number.POSITIVE_INFINITY);

/** Too many cards are none: the oldest goes that nobody speaks of or touches. */
function withoutSurplus(cards: QuickCard[]): QuickCard[] {
  const kept = [...cards];
  while (openQuickCards({ cards: kept }).length > maxOpenCards) {
    const idle = kept.findIndex(({ answered, speaking, held }) => !answered && !speaking && !held);
    // All open cards are spoken of or held, so more than eight may stay.
    if (idle < 0) break;
    kept.splice(idle, 1);
  }
  return kept;
}
