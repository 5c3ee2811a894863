/*
 * Works out what the next break of a station would talk about and puts it into short lines for the
 * settings page. `previewBreak` gathers a context packet, lets `planBreak` choose from it, and
 * hands the plan to `describeBreakItems`, which looks each chosen item up in that same packet. The
 * packet also yields the research items for `desk`, so both halves of the answer describe one
 * reading of the day.
 */
import type { Station } from '@/core/db';
import { withinBudget } from '@/core/headsup';
import { buildPacket, type ContextPacket, quieterSegments } from '@/core/memory';
import { type BreakPlan, noteItemKey, planBreak, recordIdOf } from '@/core/radio';
import { researchItems } from '@/core/research';
import { capitalized, emailPhrase, eventPhrase } from '@/core/text';
import type { ResearchDay } from './researchCards';
import { readMs } from './sources';

export interface NextBreakPreview {
  /** The station's name. */
  station: string;
  /** It runs through the whole day. */
  rundown: boolean;
  /**
   * In the order of the plan, with the song introduction last.
   */
  items: string[];
}

/** What lies ahead on a station. */
export interface Ahead {
  /**
   * Set together with `desk`, or both are missing when no packet came in time.
   */
  next?: NextBreakPreview;
  desk?: ResearchDay;
}

/**
 * Handed to `buildPacket` as its own budget, while `readMs` limits the wait from outside.
 */
const sourceBudgetMs = 4000;

/** What a break of the station would be about now, without taking anything from the real one. */
export async function previewBreak(station: Station, now: number): Promise<Ahead> {
  const options = { now, budgetMs: sourceBudgetMs, takeInbox: false };
  // Both reads run side by side, each with its own limit. Without an answer on the quieter
  // segments the plan goes on with none.
  const [packet, quieter = []] = await Promise.all([
    withinBudget(buildPacket(station, {}, options), readMs),
    withinBudget(quieterSegments(now), readMs),
  ]);
  // An empty object and not undefined: the page takes any defined value as "done" and stops
  // showing its skeleton.
  if (!packet) return {};
  const memory = { facts: [], recently: [], ids: [], quieter };
  const plan = planBreak(station, { ...packet, memory }, packet.recentBreaks, {
    now,
    // Lots would give another break each time one looks.
    rand: () => 0.5,
  });
  return {
    next: {
      station: station.name,
      rundown: plan.rundown === true,
      items: describeBreakItems(plan, packet, now),
    },
    desk: { station, items: researchItems(packet, now) },
  };
}

/**
 * `flatMap` lets each case return a string for one line or `[]` for none, so an item whose record
 * isn't in the packet drops out silently. So does a segment without a case of its own.
 */
function describeBreakItems(
  { items, intro }: Pick<BreakPlan, 'items' | 'intro'>,
  packet: ContextPacket,
  now: number,
): string[] {
  const described = items.flatMap((item) => {
    const { key, segment } = item;
    // The default covers a packet that lacks the whole list: the search then finds nothing and
    // doesn't throw.
    const find = <Record extends { id: string }>(records: readonly Record[] = []) =>
      records.find(({ id }) => id === recordIdOf(item));
    switch (segment) {
      case 'calendar': {
        const event = find(packet.calendar);
        return event ? eventPhrase(event, now) : [];
      }
      case 'reminders': {
        const reminder = find(packet.reminders);
        return reminder ? `Reminder: ${reminder.text}` : [];
      }
      case 'email': {
        const mail = find(packet.email);
        return mail ? capitalized(emailPhrase(mail)) : [];
      }
      case 'news': {
        // Headlines are matched by the item's key itself, not by `recordIdOf`.
        const headline = packet.news?.find(({ id }) => id === key);
        return headline ? `Headline: ${headline.title}` : [];
      }
      case 'lifeEvents':
        return find(packet.lifeEvents)?.title ?? [];
      case 'notes': {
        // Notes are plain texts without an id, so the key is worked out again from each text and
        // compared. If none fits, the empty string fails the pattern below and the general wording
        // is used.
        const note = packet.notes?.find((text) => noteItemKey(text) === key) ?? '';
        // A note starting with `Your Notion page "Trip plan"` becomes "Your Notion page Trip
        // plan". The rest of its text isn't shown.
        const page = /^Your Notion page "([^"]+)"/.exec(note)?.[1];
        return page ? `Your Notion page ${page}` : 'A note you left';
      }
      case 'inbox':
        return 'A note from your AI app';
      case 'headsUp': {
        const headsUp = find(packet.headsUps);
        return headsUp ? `Heads-up: ${headsUp.fact}` : [];
      }
      case 'weather':
        return 'The weather';
      case 'time':
        return 'The time';
      case 'funFacts':
        return 'A fun fact';
      default:
        return [];
    }
  });
  // Needs both a plan that asks for an intro and a known song after the break.
  const next = intro && packet.songAfter;
  return next ? [...described, `Introduce the next song, ${next.title}`] : described;
}
