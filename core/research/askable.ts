import type { BreakRecord } from '@/core/db';
import {
  type CalendarEvent,
  type EmailMessage,
  type Headline,
  type HeadsUp,
  listHeadsUps,
} from '@/core/headsup';
import type { ContextPacket } from '@/core/memory';
import { contentTokens, significantWords } from '@/core/text';
import { latestDossiers } from './dossiers';
import { researchItems } from './items';
import type { Dossier, ResearchKind } from './types';

/** Something the listener may ask about: the hosts told it, or could have. */
export interface AskableItem {
  /** "calendar:", "email:", "news:" or "headsup:" and an id. */
  key: string;
  kind: ResearchKind;
  title: string;
  aired: boolean;
  headsUp?: HeadsUp;
  event?: CalendarEvent;
  email?: EmailMessage;
  headline?: Headline;
  /** What the hosts said about it. */
  said?: string;
  dossier?: Dossier;
  /** The article behind the headline, once it was read. */
  article?: string;
}

export type AnswerPacket = Pick<
  ContextPacket,
  'calendar' | 'email' | 'news' | 'recentBreaks' | 'weather'
>;

const breaksBack = 6;
const itemsAtMost = 10;

function linesAbout(title: string, { lines }: BreakRecord): string {
  const words = significantWords(title).slice(0, 4);
  const about = lines.find(({ text }) => {
    const line = text.toLowerCase();
    return words.some((word) => line.includes(word));
  });
  return (about?.text ?? lines.map(({ text }) => text).join(' ')).slice(0, 300);
}

/** Finds what the topics of breaks and the research items name. */
function itemFinder({ calendar = [], email = [], news = [] }: AnswerPacket, headsUps: HeadsUp[]) {
  const eventOf = (id: string | undefined) => calendar.find((event) => event.id === id);
  const mailOf = (id: string | undefined) => email.find((mail) => mail.id === id);

  return (key: string): Omit<AskableItem, 'aired'> | undefined => {
    const [, area, id] = /^(\w+):(.+)$/.exec(key) ?? [];
    switch (area) {
      case 'headsup': {
        const headsUp = headsUps.find((known) => known.id === id);
        if (!headsUp) return undefined;
        const { title, eventId, mailId } = headsUp;
        const kind = mailId ? 'email' : 'calendar';
        return { key, kind, title, headsUp, event: eventOf(eventId), email: mailOf(mailId) };
      }
      case 'calendar': {
        const event = eventOf(id);
        return { key, kind: 'calendar', title: event?.title ?? '', event };
      }
      case 'email': {
        const mail = mailOf(id);
        return { key, kind: 'email', title: mail?.subject ?? '', email: mail };
      }
      case 'news': {
        const headline = news.find((known) => known.id === key || known.id === id);
        return { key, kind: 'news', title: headline?.title ?? '', headline };
      }
      default:
        return undefined;
    }
  };
}

/** What the hosts talked about lately, and then what else they know of the listener's day. */
export async function askableItems(packet: AnswerPacket): Promise<AskableItem[]> {
  const find = itemFinder(packet, await listHeadsUps().catch(() => []));
  const items = new Map<string, AskableItem>();
  const covered = new Set<string>();
  const add = (key: string, from?: BreakRecord) => {
    if (covered.has(key)) return;
    covered.add(key);
    const found = find(key);
    if (!found) return;
    // A heads-up tells of its event or mail, which would otherwise stand there twice.
    const { eventId, mailId } = found.headsUp ?? {};
    if (eventId) covered.add(`calendar:${eventId}`);
    if (mailId) covered.add(`email:${mailId}`);
    const said = from && linesAbout(found.title, from);
    items.set(key, { ...found, aired: from !== undefined, ...(said && { said }) });
  };
  for (const record of packet.recentBreaks.slice(0, breaksBack)) {
    for (const topic of record.topics) add(topic, record);
  }
  for (const { key } of researchItems(packet, Date.now())) add(key);

  const dossiers = await latestDossiers([...items.keys()]);
  return [...items.values()]
    .map((item) => {
      const dossier = dossiers.get(item.key);
      return { ...item, title: item.title || (dossier?.title ?? ''), ...(dossier && { dossier }) };
    })
    .filter(({ title }) => title)
    .slice(0, itemsAtMost);
}

/** Words that tell the kind of a thing whose name the listener did not say; the first kind wins. */
const kindWords: [ResearchKind, RegExp][] = [
  ['news', /story|headline|article|news/],
  ['email', /email|message|mail|wrote|^(?!.*meeting).*said/s],
  ['calendar', /meeting|event|call|appointment|invite|coming|attend|agenda|link|video/],
];

const pointsBack = /\b(?:that|this|it|its|they|them|he|she|more|there)\b/;

/** The item a question is about: by its words, else by its kind. */
export function itemForQuestion(
  question: string,
  items: readonly AskableItem[],
): AskableItem | undefined {
  // "Feed the baby" and "more about the bridge" have nothing in common.
  const asked = new Set(significantWords(question).filter((word) => contentTokens(word).length));
  let best: { item: AskableItem; shared: number } | undefined;
  for (const item of items) {
    const names = [item.title, item.event?.organizer, item.email?.from].join(' ');
    const shared = new Set(significantWords(names).filter((word) => asked.has(word))).size;
    if (shared > (best?.shared ?? 0)) best = { item, shared };
  }
  if (best) return best.item;
  const text = question.toLowerCase();
  const kind = kindWords.find(([, words]) => words.test(text))?.[0];
  const ofKind = items.filter((item) => item.kind === kind);
  // "Who are you?" is about none of them, and "why is that?" about something that was heard.
  const heard = kind ? ofKind : items.filter(() => pointsBack.test(text));
  return heard.find(({ aired }) => aired) ?? ofKind[0];
}
