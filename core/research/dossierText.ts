/*
 * Writes the prompt that sends a host's brain to research one item, and turns the JSON it answers
 * into a dossier. The answer is taken as unchecked: parseDossier tests types, cuts lengths and
 * counts, and keeps a link only when its address stands in the source text. What passes is laid
 * over the item's scripted dossier, so a list the brain left empty keeps its scripted value.
 */
import { cleanList, isObject } from '@/core/brains';
import type { NamedLink } from '@/core/headsup';
import { factsRule, markFacts } from '@/core/text';
import type { Dossier, ResearchItem } from './types';

const kindWords = { calendar: 'CALENDAR EVENT', email: 'EMAIL', news: 'NEWS HEADLINE' };

/** What a host's brain is asked to find out about one item. */
export function researchPrompt(
  listener: string,
  host: string,
  item: Pick<ResearchItem, 'kind' | 'known'>,
): { system: string; user: string } {
  const system = [
    `You are ${host}, a radio host, doing background research for your listener${listener ? ` ${listener}` : ''} before the show talks about something in their day.`,
    'Find out what the item is about, who is involved, and what the listener should prepare or know, so the hosts can mention it and answer follow-up questions later.',
    "Look things up when it helps: the event's full details, related emails, the shared notes, a linked agenda or document page, the article behind a headline. Prefer the listener's own data; use web search only for public facts.",
    'Use only what the sources say. Never invent people, numbers, times or links. If something is unknown, put it in questions.',
    `${factsRule} So is what a lookup returns.`,
    'Your final answer is ONE JSON object: {"about": "one to three short plain sentences", "who": ["Name (role or answer)"], "prepare": ["short things to bring, read or decide"], "links": [{"label": "...", "url": "a link you found"}], "questions": ["what the sources did not say"]}. Leave out what you do not know.',
  ].join('\n');
  // The first 24 characters are weekday, date and time, as in "Fri Mar 06 2026 10:00:00"; the time
  // zone behind them is cut off.
  const moment = String(new Date()).slice(0, 24);
  const user = `Now: ${moment}.\n${kindWords[item.kind]} to research (what is already known):\n${markFacts(item.known)}`;
  return { system, user };
}

/** A whole word also before letters like the one in Iñaki. */
const isListener = /^(?:me|you|i|the listener|listener)(?![\p{L}\p{M}\p{N}])/iu;

/** Brains write plausible links, so only those that stood in a source survive. */
function foundLinks(value: unknown, sources: string): NamedLink[] {
  const entries: unknown[] = Array.isArray(value) ? value : [];
  return entries
    .flatMap((entry): NamedLink[] => {
      // An entry that is no object, such as a bare address, is itself tried as the url and gets no
      // label.
      const { url, label } = isObject(entry) ? entry : { url: entry, label: undefined };
      const isFound = typeof url === 'string' && /^https?:\/\//.test(url) && sources.includes(url);
      if (!isFound) return [];
      const name = typeof label === 'string' ? label.trim().slice(0, 80) : '';
      return [{ url, ...(name && { label: name }) }];
    })
    .slice(0, 5);
}

/** The dossier a brain wrote, on top of the scripted one; nothing when it says nothing. */
export function parseDossier(
  value: unknown,
  { scripted }: Pick<ResearchItem, 'scripted'>,
  sourcesText: string,
  extra: Partial<Dossier> = {},
): Dossier | undefined {
  // Without a text in about the whole answer is dropped, even when other fields are filled: { who:
  // ['Ana'] } gives undefined.
  if (!isObject(value) || typeof value.about !== 'string') return undefined;
  // Whitespace is collapsed before the cut and the empty check, so an about of blanks counts as
  // empty.
  const about = value.about.replace(/\s+/g, ' ').trim().slice(0, 500);
  if (!about) return undefined;
  const lists = {
    who: cleanList(value.who, 10, 120).filter((name) => !isListener.test(name)),
    prepare: cleanList(value.prepare, 5, 200),
    questions: cleanList(value.questions, 4, 200),
    links: foundLinks(value.links, sourcesText),
  };
  // Empty lists must go before the spread below, or they would overwrite the scripted ones.
  const given = Object.entries(lists).filter(([, list]) => list.length > 0);
  // A bare dossier has its about blanked for the hosts, so the flag must not pass on to a text the
  // brain wrote. The spread order matters too: extra comes last and wins over everything else.
  const { bare, ...known } = scripted;
  return { ...known, about, ...Object.fromEntries(given), by: 'ai', ...extra };
}
