/*
 * Holds the catalogue of lookups, keyed by name, in the form a brain is shown. `lookup` turns a
 * short parameter table into an object schema, and the resulting pairs become one record.
 * `AgentRun` picks its specs from that record when a run has no kit, and `isLookup` tests names
 * against it. A name in `tools` that has no entry here is dropped from the offered specs without
 * an error, so the names in `availableLookups` must match these keys.
 */
import type { ToolSpec } from '../types';

type Parameter = string | { type: string; description: string };

/**
 * A range such as "0 to 30" in the description is only text for the brain: the schema carries no
 * minimum or maximum, so it does not rule out 90.
 */
const number = (description: string) => ({ type: 'number', description });

/** `required` names the parameters a lookup cannot do without. */
function lookup(
  name: string,
  description: string,
  parameters: Record<string, Parameter>,
  required: string[] = Object.keys(parameters).slice(0, 1),
): [string, ToolSpec] {
  // A plain string is short for a string parameter: `query: 'words or a name'` becomes `{ type:
  // 'string', description: 'words or a name' }`. Objects, such as those from `number`, pass as
  // they are.
  const properties = Object.fromEntries(
    Object.entries(parameters).map(([key, value]) => [
      key,
      typeof value === 'string' ? { type: 'string', description: value } : value,
    ]),
  );
  // Without an explicit list the first key is the required one, so the order of parameters counts:
  // `calendar_search` gets `['query']`, while `weather` passes `[]` and may be called with no
  // arguments.
  return [name, { name, description, parameters: { type: 'object', properties, required } }];
}

/** The read-only questions a brain may ask while it writes. */
export const lookupSpecs: Readonly<Record<string, ToolSpec>> = Object.fromEntries([
  lookup(
    'calendar_event',
    'Full details of one calendar event by its id: what it is about, organizer, guests and who said yes, video call, attachments.',
    { id: 'the event id from ITEMS' },
  ),
  lookup(
    'calendar_search',
    "Find the listener's calendar events by words or a person's name, from 30 days back to 30 days ahead.",
    {
      query: 'words or a name',
      days_back: number('0 to 30, default 30'),
      days_ahead: number('0 to 30, default 30'),
    },
  ),
  lookup(
    'email_search',
    "Search the listener's email. Gmail words work: from:anna, subject:budget, newer_than:7d.",
    { query: 'what to look for' },
  ),
  lookup('email_read', 'Read one email in full by its id.', { id: 'the email id' }),
  lookup('email_thread', 'Read the whole conversation an email belongs to, by the email id.', {
    id: 'the email id',
  }),
  lookup('notion_search', 'Search the Notion pages the listener shared with the hosts.', {
    query: 'words to look for',
  }),
  lookup('notion_read', 'Read one of the shared Notion pages in full, by its id.', {
    id: 'the Notion page id',
  }),
  lookup(
    'open_link',
    'Read a web page linked from one of the items (an agenda, a shared document). Pages behind a sign-in cannot be read.',
    { url: 'the http(s) link' },
  ),
  lookup(
    'news_article',
    'Read the full article behind a news headline, by the headline id from ITEMS.',
    { id: 'the headline id' },
  ),
  lookup(
    'weather',
    "The forecast for a place (default the listener's town), today or a day in the next 7 days.",
    {
      place: 'a town or city, optional',
      day: 'YYYY-MM-DD, a weekday, "today" or "tomorrow"; optional',
    },
    [],
  ),
  lookup(
    'memory_search',
    'What you remember about the listener (things they told you, their plans, people, preferences, patterns), by words.',
    { query: 'words to look for, e.g. "weekend", "sister", "job"' },
  ),
  lookup(
    'my_list',
    "The listener's list (Your list): things to do, deadlines, bills, deliveries, invitations to answer, with due dates and where each came from. Read only.",
    {
      query: 'words to look for, or "all"; optional',
      status: '"open" (default) or "done"',
    },
    [],
  ),
  lookup(
    'journal_search',
    'What happened on the radio in the last 14 days: what the listener said in call-ins, songs they liked, skipped or asked for, by words.',
    { query: 'words to look for', days: number('1 to 14, default 14') },
  ),
  lookup(
    'web_search',
    'Search the web (for public facts the items do not have: a company, a place, a news story).',
    { query: 'the search words' },
  ),
]);

/**
 * One offered name outside the record is enough for `jsonModePrompt` to speak of tools instead of
 * lookups. `hasOwn` keeps inherited names such as `toString` from counting.
 */
export function isLookup(name: string): boolean {
  return Object.hasOwn(lookupSpecs, name);
}
