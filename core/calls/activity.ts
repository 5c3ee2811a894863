/*
 * Folds the events of a streamed reply into one picture of what the host is doing. `newActivity`
 * starts it, and `applyActivity` returns the next picture for each event without changing the one
 * it was given, so callers must keep the result. Reasoning time is kept as a finished sum plus the
 * start of a running stretch, which `elapsedReasoningMs` adds up.
 */
import type { ReplyActivity } from '@/core/server';

/** What a host does while the listener waits for the reply. */
export interface LiveActivity {
  since: number;
  /** Stretches of it stand apart by a blank line. */
  reasoning: string;
  /** How long it took so far, the running stretch left out. */
  reasonedMs: number;
  /**
   * Set only while a stretch of reasoning runs.
   */
  reasoningSince?: number;
  text: string;
  /** "Loading llama3…". */
  loading?: string;
  /** The tool in use, in the listener's words. */
  tool?: string;
}

export const newActivity = (now = Date.now()): LiveActivity => ({
  since: now,
  reasoning: '',
  reasonedMs: 0,
  text: '',
});

/**
 * The first match wins, so exact names stand before their prefixes: `calendar_add` must meet its
 * own row before `/^calendar_/`.
 */
const toolLabels: [RegExp, string][] = [
  [/^find_tools$/, 'Finding the right tool'],
  [/^(?:calendar_(?:add|update|delete)|invite_answer)$/, 'Working on your calendar'],
  [/^calendar_/, 'Checking your calendar'],
  [/^email_/, 'Checking your email'],
  [/^google_tasks?$/, 'Checking your tasks'],
  [/^google_task_/, 'Updating your tasks'],
  [/^my_list$/, 'Checking your list'],
  [/^list_/, 'Updating your list'],
  [/^memory_search$/, 'Checking what I remember'],
  [/^memory_/, 'Updating what I remember'],
  [/^journal_search$/, 'Checking your journal'],
  [/^notion_add$/, 'Writing to Notion'],
  [/^notion_/, 'Checking Notion'],
  [/^web_search$/, 'Searching the web'],
  [/^open_link$/, 'Reading a page'],
  [/^news_article$/, 'Reading the news'],
  [/^weather$/, 'Checking the weather'],
  [/^music_search$/, 'Looking for music'],
  [/^play_song$/, 'Picking a song'],
  [/^(?:garden_)?lights$/, 'Working the lights'],
  [/^(?:garden_water|watering)$/, 'Working the watering'],
  [/^(?:approve_action|cancel_action|undo_change)$/, 'Working on it'],
];

/**
 * A tool without a row gets its name with spaces: `lamp_on` becomes "Using lamp on".
 */
export const toolLabel = (name: string): string =>
  toolLabels.find(([names]) => names.test(name))?.[1] ?? `Using ${name.replaceAll('_', ' ')}`;

export const elapsedReasoningMs = (activity: LiveActivity, now = Date.now()): number =>
  activity.reasonedMs + (activity.reasoningSince === undefined ? 0 : now - activity.reasoningSince);

/**
 * Closes the running stretch by moving its time into the sum. Without a running stretch the sum
 * stays as it is.
 */
const afterReasoning = (activity: LiveActivity, now: number): LiveActivity => ({
  ...activity,
  reasonedMs: elapsedReasoningMs(activity, now),
  reasoningSince: undefined,
});

/** The picture after one more event of the streamed reply. */
export function applyActivity(
  activity: LiveActivity,
  event: ReplyActivity,
  now = Date.now(),
): LiveActivity {
  if (event.kind === 'reasoning') {
    if (!event.text) return activity;
    const { reasoning, reasoningSince } = activity;
    // A blank line goes in only when earlier reasoning exists and its stretch has ended; pieces of
    // one stretch join directly.
    const gap = reasoning && reasoningSince === undefined ? '\n\n' : '';
    return {
      ...activity,
      reasoning: reasoning + gap + event.text,
      reasoningSince: reasoningSince ?? now,
      loading: undefined,
      tool: undefined,
    };
  }
  const quiet = afterReasoning(activity, now);
  if (event.kind === 'tool') {
    // Words said before a tool are set apart from those after it. Two tools in a row add just one
    // blank line.
    const gap = quiet.text && !quiet.text.endsWith('\n\n') ? '\n\n' : '';
    const text = quiet.text + gap;
    return { ...quiet, text, loading: undefined, tool: toolLabel(event.name) };
  }
  if (event.reset) return { ...quiet, text: '' };
  // An empty piece returns the old picture, not `quiet`, so it doesn't end a running stretch of
  // reasoning.
  if (!event.text) return activity;
  return {
    ...quiet,
    text: quiet.text + event.text,
    loading: undefined,
    tool: event.text.trim() ? undefined : quiet.tool,
  };
}
