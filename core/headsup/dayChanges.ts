import { type ConnectionSettings, putKv, type Station } from '@/core/db';
import {
  type CalendarEvent,
  type EmailMessage,
  type GoogleWatch,
  googleApi,
  serverClient,
  type WatchedMessage,
} from '@/core/server';
import { hourMs } from '@/core/text';
import { peopleMetToday } from './attendees';
import {
  calendarAheadMs,
  calendarLinkKey,
  forgetRemovedLinks,
  googleCalendarKey,
  readCalendarLink,
} from './calendar';
import { applyEventChanges, icsChanges } from './eventChanges';
import { calendarChanges } from './eventHeadsUps';
import { mailForHosts } from './forHosts';
import { readIcs } from './ics/readIcs';
import { recentValue, updateCachedKv } from './keptSources';
import { gmailKey, imapKey, storedMailItem } from './mail';
import type { HeadsUp } from './store';
import { organizerNote, urgentHeadsUp, urgentJudge } from './urgentMail';

const baselineMaxAgeMs = hourMs / 2;
const judgedAtOnce = 5;
const mailsKept = 10;

/** How far ahead a meeting is looked for that is missing from where it was. */
const movedAheadMs = 31 * 24 * hourMs;

/** The watch tells only what changes: the meetings of the days to come have to be read. */
const googleMaxAgeMs = 12 * hourMs;

/** What a calendar link held, and up to which start a later event is news. */
interface Reading {
  events: CalendarEvent[];
  until: number;
}

async function readingOf(text: string, readAt: number, now: number): Promise<Reading> {
  const events = await readIcs(text, now - hourMs, now + movedAheadMs);
  return { events, until: readAt + calendarAheadMs };
}

interface DaySources {
  station: Pick<Station, 'hostIds' | 'segments'>;
  connections: ConnectionSettings;
}

interface DayNews {
  found: HeadsUp[];
  /** Why the account server's part is missing. */
  failure?: unknown;
}

/** The listener's calendars and mail as last seen, and what is new in them. */
export class DayChanges {
  #google: CalendarEvent[] = [];
  /** When the whole calendar was last read. */
  #googleAt: number | undefined;
  readonly #links = new Map<string, Reading>();
  #since = 0;
  #historyId: string | undefined;
  #imapSeen: readonly EmailMessage[] | undefined;

  /** The events known of the next days. */
  get events(): CalendarEvent[] {
    const linked = [...this.#links.values()].flatMap(({ events, until }) =>
      events.filter(({ start }) => start <= until),
    );
    return [...this.#google, ...linked];
  }

  /** Takes what was read lately as the state that later checks are compared with. */
  async baseline({ calendar }: ConnectionSettings, now: number): Promise<void> {
    await forgetRemovedLinks(calendar).catch(() => {});
    this.#since = now;
    const kept = await recentValue<CalendarEvent[]>(googleCalendarKey, baselineMaxAgeMs, now);
    if (kept) {
      this.#google = kept.value;
      this.#googleAt = kept.fetchedAt;
      this.#since = kept.fetchedAt;
    } else if (calendar?.google && serverClient.ready) await this.#readGoogle(now);
    for (const link of calendar?.icsUrls ?? []) {
      const text = await recentValue<string>(calendarLinkKey(link), baselineMaxAgeMs, now);
      if (text) this.#links.set(link, await readingOf(text.value, text.fetchedAt, now));
    }
    this.#imapSeen = (await recentValue<EmailMessage[]>(imapKey, baselineMaxAgeMs, now))?.value;
  }

  /** Adds the events not known yet; of the others the watch still has to tell the changes. */
  async #readGoogle(now: number): Promise<void> {
    const answer = await googleApi.calendar().catch(() => undefined);
    if (!answer) return;
    await putKv(googleCalendarKey, answer.events, now).catch(() => {});
    const known = new Set(this.#google.map(({ id }) => id));
    this.#google = [...this.#google, ...answer.events.filter(({ id }) => !known.has(id))];
    this.#googleAt = now;
  }

  #forgetDisconnected({ google, icsUrls }: NonNullable<ConnectionSettings['calendar']>): void {
    if (!google) {
      this.#google = [];
      this.#googleAt = undefined;
    }
    for (const link of this.#links.keys()) if (!icsUrls?.includes(link)) this.#links.delete(link);
  }

  /** What changed since the last look; calendar links and the mailbox only when asked for. */
  async read(sources: DaySources, isSlow: boolean, now: number): Promise<DayNews> {
    const { segments } = sources.station;
    const { calendar, email } = sources.connections;
    this.#forgetDisconnected(calendar ?? {});
    const hasCalendar = Boolean(segments.calendar && calendar?.google);
    const hasMail = Boolean(segments.email && email?.gmail);
    const found: HeadsUp[] = [];
    let notices: WatchedMessage[] = [];

    let failure: unknown;
    if (serverClient.ready && (hasCalendar || hasMail)) {
      try {
        const since = { since: this.#since, historyId: this.#historyId };
        const answer = await googleApi.watch(since);
        notices = answer.gmail?.messages ?? [];
        if (hasCalendar) found.push(...(await this.#calendar(answer.calendar, now)));
        found.push(...(await this.#gmail(answer.gmail, hasMail, sources, now)));
      } catch (error) {
        // The other calendars and mailboxes don't depend on this one.
        failure = error;
      }
    }
    if (isSlow && segments.calendar)
      for (const link of calendar?.icsUrls ?? []) found.push(...(await this.#link(link, now)));
    if (isSlow && segments.email && email?.imap && serverClient.ready)
      found.push(...(await this.#imap(sources, now)));

    const explained = found.map((headsUp) => {
      const isOff = headsUp.kind === 'cancelled' || headsUp.kind === 'moved';
      const source = isOff && headsUp.eventId && organizerNote(headsUp.title, notices);
      return source ? { ...headsUp, source } : headsUp;
    });
    return { found: explained, failure };
  }

  async #calendar(answer: GoogleWatch['calendar'], now: number): Promise<HeadsUp[]> {
    if (!answer) return [];
    const { changed, checkedAt } = answer;
    // Of a calendar that was never read, every changed event would pass for a new one.
    const found = this.#googleAt ? calendarChanges(this.#google, changed, now) : [];
    this.#google = applyEventChanges(this.#google, changed);
    this.#since = checkedAt;
    if (changed.length > 0)
      await updateCachedKv<CalendarEvent[]>(googleCalendarKey, (events) =>
        applyEventChanges(events, changed),
      );
    if (now - (this.#googleAt ?? 0) > googleMaxAgeMs) await this.#readGoogle(now);
    return found;
  }

  async #gmail(
    answer: GoogleWatch['gmail'],
    isJudged: boolean,
    sources: DaySources,
    now: number,
  ): Promise<HeadsUp[]> {
    if (!answer) return [];
    const { messages, historyId } = answer;
    // The first answer only tells where the mail's history stands.
    const isFirst = this.#historyId === undefined;
    this.#historyId = historyId ?? this.#historyId;
    const fresh = messages.filter(({ bulk }) => !bulk).map(storedMailItem);
    const ids = new Set(fresh.map(({ id }) => id));
    if (fresh.length > 0)
      await updateCachedKv<EmailMessage[]>(gmailKey, (mails) =>
        [...fresh, ...mails.filter(({ id }) => !ids.has(id))].slice(0, mailsKept),
      );
    return isFirst || !isJudged ? [] : this.#urgentOf(messages, sources, now);
  }

  async #link(link: string, now: number): Promise<HeadsUp[]> {
    const text = await readCalendarLink(link).catch(() => undefined);
    if (text === undefined) return [];
    const before = this.#links.get(link);
    const reading = await readingOf(text, now, now);
    this.#links.set(link, reading);
    await putKv(calendarLinkKey(link), text, now).catch(() => {});
    if (!before) return [];
    const changes = icsChanges(before.events, reading.events, now, before.until);
    return calendarChanges(before.events, changes, now);
  }

  async #imap(sources: DaySources, now: number): Promise<HeadsUp[]> {
    const answer = await googleApi.imap.summary().catch(() => undefined);
    if (!answer) return [];
    const seen = this.#imapSeen;
    this.#imapSeen = answer.messages;
    if (!seen) return [];
    const ids = new Set(seen.map(({ id }) => id));
    // Where mail was deleted, older mail moves up into the answer.
    const [oldest = 0] = seen.map(({ at }) => at).sort((a, b) => a - b);
    const fresh = answer.messages.filter(({ id, at }) => !ids.has(id) && at >= oldest);
    return this.#urgentOf(fresh, sources, now);
  }

  async #urgentOf(
    messages: readonly WatchedMessage[],
    { station }: DaySources,
    now: number,
  ): Promise<HeadsUp[]> {
    const metToday = peopleMetToday(this.events, now);
    const found: HeadsUp[] = [];
    // One after the other: a model at home answers one question at a time.
    for (const message of messages.slice(0, judgedAtOnce)) {
      const mail = mailForHosts(message);
      if (!mail) continue;
      const { urgent, why, gist } = await urgentJudge(message, metToday, station);
      if (urgent) found.push(urgentHeadsUp(mail, why, now, gist));
    }
    return found;
  }
}
