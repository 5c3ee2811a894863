/*
 * Runs one lookup that a brain asked for by name and hands back text it can read, together with a
 * flag for success and a short label. runLookup checks the name and the daily limit, then takes a
 * handler from `lookups` or, when there is none, the account server. Handlers return a Found: its
 * `result` is stripped of login codes and clipped for the brain, while its `what` goes to the log
 * and the caller. The two flags on a Found decide whether the run is logged and reported here.
 */
import {
  agentStatus,
  canUseServer,
  clipToolResult,
  errorContent,
  isLookup,
  type LookupContext,
  type LookupResult,
  serverTool,
  type ToolArgs,
} from '@/core/brains';
import { searchJournal, searchList, searchMemory } from '@/core/memory';
import { errorMessage, withoutLoginCodes } from '@/core/text';
import { eventForTool, findLinkEvent, searchLinkEvents } from './calendarLookup';
import { logLookup, lookupsPerDay, lookupsToday } from './lookupLog';
import { lookUpWeather } from './weatherLookup';

interface Found {
  result: unknown;
  what: string;
  /** The server keeps its own log of what it ran. */
  byServer?: boolean;
  /**
   * Set when the handler itself explains why there is nothing: the brain still gets `result`, but
   * with `ok` false and without a log entry.
   */
  failed?: boolean;
}

type Lookup = (args: ToolArgs, ctx: LookupContext, signal?: AbortSignal) => Promise<Found>;

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
/**
 * Shortens the query for the label only; the search itself gets the whole text.
 */
const quoted = (query: string): string => `"${query.slice(0, 40)}"`;

/**
 * `byServer` comes after the spread, so it holds whatever the server's answer contains.
 */
const onServer =
  (name: string): Lookup =>
  async (args, ctx, signal) => ({
    ...(await serverTool(name, args, ctx, signal)),
    byServer: true,
  });

/** The lookups that need more than the account server, or do without it. */
const lookups: Record<string, Lookup> = {
  weather: lookUpWeather,

  async memory_search(args) {
    const query = textOf(args.query);
    const result = await searchMemory(query);
    return { result, what: `Memory: ${quoted(query)} (${result.cards.length} found)` };
  },

  async my_list(args) {
    const query = textOf(args.query);
    // Anything but exactly "done", a missing status included, searches the open items.
    const result = await searchList(query, args.status === 'done' ? 'done' : 'open');
    return { result, what: `Your list: ${quoted(query || 'all')} (${result.items.length} found)` };
  },

  async journal_search(args) {
    const query = textOf(args.query);
    // A missing, zero or unreadable number of days becomes undefined, which leaves the period to
    // searchJournal.
    const result = await searchJournal(query, Number(args.days) || undefined);
    return { result, what: `Recently: ${quoted(query)} (${result.rows.length} found)` };
  },

  async calendar_event(args, ctx, signal) {
    const id = textOf(args.id);
    // Events from calendar links are found through the connections in `ctx`; other ids go to the
    // server. withPlainId has run by then, so "calendar:ics:5" arrives here as "ics:5".
    if (!id.startsWith('ics:')) return onServer('calendar_event')(args, ctx, signal);
    const event = await findLinkEvent(ctx.connections, id);
    return {
      result: { events: event ? [eventForTool(event)] : [] },
      what: `Calendar event: ${event?.title ?? 'not found'}`,
    };
  },

  async calendar_search(args, ctx, signal) {
    const query = textOf(args.query);
    const linked = (await searchLinkEvents(ctx.connections, query)).map(eventForTool);
    // Without a calendar tool on the server, the linked events are the whole answer. It carries no
    // `byServer`, so runLookup reports it.
    if (!(await agentStatus())?.tools.calendar) {
      const what = `Calendar search: ${quoted(query)} (${linked.length} found)`;
      return { result: { events: linked }, what };
    }
    const found = await onServer('calendar_search')(args, ctx, signal);
    if (linked.length === 0) return found;
    const { events = [], ...rest } = found.result as { events?: unknown[] };
    // Server events come first, linked ones after them; other fields of the server's result and
    // its label are kept.
    return { ...found, result: { ...rest, events: [...events, ...linked] } };
  },

  async news_article(args, ctx, signal) {
    const id = textOf(args.id);
    // A brain may give the id or the exact title. Only the address stored with a headline in `ctx`
    // is passed on, not one from `args`.
    const headline = ctx.headlines.find((known) => known.id === id || known.title === id);
    if (headline?.url) return onServer('news_article')({ url: headline.url }, ctx, signal);
    const error = 'That headline has no article link.';
    return { result: { error }, what: 'News article (no link)', failed: true };
  },
};

/** A prompt names an item by its area and its id, and brains copy the whole name. */
const withPlainId = (args: ToolArgs): ToolArgs =>
  typeof args.id === 'string'
    ? { ...args, id: args.id.trim().replace(/^(?:calendar|email):/, '') }
    : args;

/** A mail's one-time code opens an account: it never reaches an AI provider. */
function withoutCodes(value: unknown, key = ''): unknown {
  // `key` is the name of the field that holds the text. Values under "id", "url" or names ending
  // in "_id" or "_url" stay whole, because changing a character would break a later lookup or
  // link.
  if (typeof value === 'string')
    return /(?:^|_)(?:id|url)$/i.test(key) ? value : withoutLoginCodes(value);
  // Items of a list are judged by the name of the list, since they have none of their own.
  if (Array.isArray(value)) return value.map((item) => withoutCodes(item, key));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [name, withoutCodes(field, name)]),
  );
}

const failure = (error: string, what: string): LookupResult => ({
  ok: false,
  content: errorContent(error),
  what,
});

/** Runs one lookup. It never fails: the brain reads what went wrong and answers with what it has. */
export async function runLookup(
  name: string,
  args: ToolArgs,
  ctx: LookupContext,
  signal?: AbortSignal,
): Promise<LookupResult> {
  // An unknown name ends here, before anything is counted or logged.
  if (!isLookup(name)) return failure(`There is no lookup called ${name}.`, name);
  const words = name.replaceAll('_', ' ');
  const { host, purpose } = ctx;
  const startedAt = Date.now();
  const log = (what: string, ok: boolean, report: boolean) =>
    logLookup({ tool: name, what, host, purpose, ok, ms: Date.now() - startedAt }, { report });
  try {
    // The count is kept only while the server cannot be used. Standing inside the `try`, a count
    // that fails also becomes an answer for the brain instead of an exception.
    if (!canUseServer() && (await lookupsToday()) >= lookupsPerDay) {
      return failure('No more lookups today: answer with what you have.', `${words} (daily limit)`);
    }
    const found = await (lookups[name] ?? onServer(name))(withPlainId(args), ctx, signal);
    const { result, what, byServer = false, failed = false } = found;
    // What the server ran is logged but not reported, as the server has its own record.
    if (!failed) log(what, true, !byServer);
    return { ok: !failed, content: clipToolResult(withoutCodes(result)), what };
  } catch (error) {
    const what = `${words} (did not work)`;
    log(what, false, name === 'weather');
    return failure(errorMessage(error).slice(0, 200), what);
  }
}
