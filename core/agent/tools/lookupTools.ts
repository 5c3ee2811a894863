/*
 * Turns the lookup specs shared with other brains into read-only tools for the hosts. The table
 * below adds what a spec lacks, such as a title, a group and a test of whether the lookup can be
 * used now. readTool joins the two by name and sends the call to runLookup. The tests look only at
 * the environment they are given: the listener's switches, their connections and what the account
 * server says it offers.
 */
import { lookupSpecs } from '@/core/brains';
import { runLookup } from '@/core/research';
import type { Availability, Tool, ToolEnv, ToolGroup } from '../types';
import { available, fixTexts, needsServer, unavailable } from './availability';

/** A service that the account server reads for the hosts. */
function onServer(
  env: ToolEnv,
  isOffered: boolean | undefined,
  missing: Availability,
): Availability {
  // The order decides which reason the listener hears. An offered service is available at once;
  // next comes whatever keeps the server from being reached; only then is the service itself
  // blamed. If the server counts as reachable but env.server is undefined, the answer is "not
  // working" and not "not connected".
  if (isOffered) return available;
  const reachable = needsServer(env);
  if (!reachable.ok) return reachable;
  // A server that didn't say what it offers must not send the listener to connect it once more.
  return env.server ? missing : unavailable('unavailable', fixTexts.notWorking);
}

const notConnected = (service: 'calendar' | 'email' | 'notion') =>
  unavailable('not-connected', fixTexts[service]);

/**
 * For lookups that need no account. Most of them can still be switched off, since readTool wraps
 * this test as well.
 */
const always = () => available;

/**
 * A single calendar address among the connections is enough and needs no server. An empty or
 * missing list has no truthy length and falls through to what the server offers.
 */
export const calendarReadable = (env: ToolEnv): Availability =>
  env.connections.calendar?.icsUrls?.length
    ? available
    : onServer(env, env.server?.calendar, notConnected('calendar'));

/**
 * Either kind of mailbox will do, so `missing` applies only when the server offers neither.
 */
const emailReadable = (env: ToolEnv) =>
  onServer(env, env.server?.gmail || env.server?.imap, notConnected('email'));

const notionReadable = (env: ToolEnv) => onServer(env, env.server?.notion, notConnected('notion'));

const linksReadable = (env: ToolEnv) =>
  onServer(
    env,
    env.server?.links,
    unavailable('unavailable', 'Reading web pages is not offered on this server'),
  );

/**
 * An article is reached through a link, so the link test goes first and its reason wins. Having no
 * headlines matters only once pages can be read.
 */
function newsReadable(env: ToolEnv): Availability {
  const readable = linksReadable(env);
  if (!readable.ok || env.ctx.headlines.length > 0) return readable;
  return unavailable('unavailable', 'There are no headlines right now');
}

function webSearchable(env: ToolEnv): Availability {
  // Only an explicit false switches the web off; an unset value counts as on. Asking this first
  // keeps a listener who turned it off from being told about a server problem.
  if (env.connections.lookups?.web === false) return unavailable('switched-off', fixTexts.web);
  const missing = unavailable('unavailable', 'Web search is not offered on this server');
  return onServer(env, env.server?.web, missing);
}

/** The listener can switch off all looking up at once. */
export const whileLookingUp =
  (isAvailable: (env: ToolEnv) => Availability) =>
  (env: ToolEnv): Availability =>
    env.connections.lookups?.enabled === false
      ? unavailable('switched-off', fixTexts.lookups)
      : isAvailable(env);

/**
 * readTool takes out `when` and `more` and spreads the rest straight into the tool, so another
 * field added here ends up on the tool unless it is taken out there too.
 */
type Lookup = Pick<Tool, 'title' | 'core' | 'keywords' | 'readsOutside'> & {
  group: ToolGroup;
  when: (env: ToolEnv) => Availability;
  /** Added to the lookup's own description. */
  more?: string;
};

/**
 * Spread into an entry, this leaves the flag either true or absent, never false.
 */
const outside = { readsOutside: true } as const;

/**
 * The keys must equal the names in lookupSpecs. An entry without a spec yields no tool and raises
 * no error, so a misspelt key makes a lookup vanish silently.
 */
const lookups: Record<string, Lookup> = {
  calendar_event: {
    title: 'Read an event in full',
    group: 'Calendar',
    core: true,
    when: calendarReadable,
    // Whoever invites the listener writes the description.
    ...outside,
  },
  calendar_search: {
    title: 'Search the calendar',
    group: 'Calendar',
    core: true,
    keywords: ['when is', 'meeting', 'appointment', 'event', 'schedule'],
    when: calendarReadable,
    more: ' It matches words, not days: for what is on a day, use calendar_day.',
  },
  email_search: {
    title: 'Search email',
    group: 'Email',
    core: true,
    keywords: ['mail', 'inbox', 'message from', 'wrote'],
    when: emailReadable,
    ...outside,
  },
  email_read: { title: 'Read an email', group: 'Email', when: emailReadable, ...outside },
  email_thread: {
    title: 'Read an email conversation',
    group: 'Email',
    when: emailReadable,
    ...outside,
  },
  notion_search: {
    title: 'Search Notion pages',
    group: 'Notion',
    when: notionReadable,
    ...outside,
  },
  notion_read: { title: 'Read a Notion page', group: 'Notion', when: notionReadable, ...outside },
  open_link: { title: 'Open a linked page', group: 'Web', when: linksReadable, ...outside },
  news_article: { title: 'Read a news article', group: 'News', when: newsReadable, ...outside },
  weather: {
    title: 'Check the weather',
    group: 'Weather',
    core: true,
    keywords: ['rain', 'sunny', 'temperature', 'forecast', 'umbrella'],
    when: always,
  },
  memory_search: {
    title: 'Look in memory',
    group: 'What you remember',
    keywords: ['remember', 'told you', 'recall'],
    when: always,
  },
  my_list: {
    title: 'Read Your list',
    group: 'Your list',
    core: true,
    keywords: ['to do', 'todo', 'reminders', 'what is left', 'due'],
    when: always,
  },
  journal_search: {
    title: 'Look at what happened lately',
    group: 'What you remember',
    when: always,
  },
  web_search: {
    title: 'Search the web',
    group: 'Web',
    core: true,
    keywords: ['look up', 'search', 'find out', 'score', 'news'],
    when: webSearchable,
    ...outside,
  },
};

/** A lookup as a tool of the hosts. */
function readTool(name: string): Tool[] {
  const [spec, lookup] = [lookupSpecs[name], lookups[name]];
  // Returning a list lets flatMap drop a name that is missing on either side.
  if (!spec || !lookup) return [];
  // `more` falls back to an empty string because it is appended to the description; undefined
  // would show up there as a word. Further down, my_list keeps its bare test, so the listener's
  // own list stays readable when all looking up is switched off.
  const { when, more = '', ...about } = lookup;
  return [
    {
      ...spec,
      ...about,
      description: spec.description + more,
      kind: 'read',
      available: name === 'my_list' ? when : whileLookingUp(when),
      // The signal goes along so that a cancelled call can also stop the lookup.
      run: (args, { env, signal }) => runLookup(name, args, env.ctx, signal),
    },
  ];
}

/**
 * Built once when the module loads, in the order of lookupSpecs. Availability is still worked out
 * per call, since `available` is a function of the environment.
 */
export const lookupTools: readonly Tool[] = Object.keys(lookupSpecs).flatMap(readTool);
