/*
 * Writes the parts of the prompt that tell a brain what has changed, what waits for a yes and what
 * happened lately. Each block is an empty string when it has nothing to say, which lets the caller
 * drop it. Only changedSinceBlock keeps state, in the `last` object that its caller hands over;
 * the others depend on their arguments alone.
 */
import type { ServerAction, ServerActionStatus } from '@/core/radio';
import { minuteMs, outsideText } from '@/core/text';
import type { ChangeNote, ToolBox } from '../types';

/** What the listener switched on or off while they talk: the brain may have said otherwise before. */
export function changedSinceBlock(box: ToolBox, last: { offered?: string[] }): string {
  // Read before it is overwritten. The first call has nothing to compare with, so it only stores
  // the names and returns an empty block.
  const before = last.offered;
  last.offered = box.offered.map(({ tool }) => tool.name);
  if (!before) return '';
  const off = box.off
    .filter(({ tool }) => before.includes(tool.name))
    .map(({ tool, fix }) => `- now OFF: ${tool.title} (${fix})`);
  const on = box.offered
    .filter(({ tool }) => tool.group !== 'Approvals' && !before.includes(tool.name))
    .map(({ tool }) => `- now ON: ${tool.title}`);
  if (off.length + on.length === 0) return '';
  const heading =
    'CHANGED SINCE YOUR LAST ANSWER (Settings changed during this conversation; this is what is true now):';
  return [heading, ...off, ...on].join('\n');
}

/** The questions that the listener has heard and not answered yet. */
export function waitingBlock(
  waiting: readonly ServerAction[],
  lastAsked: readonly string[],
): string {
  if (waiting.length === 0) return '';
  // An id outside `lastAsked` is called older, which holds only if the caller passes questions
  // that were heard.
  const lines = waiting.slice(0, 3).map(({ id, summary }) => {
    const where = lastAsked.includes(id)
      ? 'in the question just read back'
      : 'older, still on its card';
    return `- action_id ${id}: ${outsideText(summary, 200)} (${where})`;
  });
  return [
    "WAITING FOR THE LISTENER'S YES (already read back to them; a plain yes or no answers the question just read back, all of it: call approve_action or cancel_action first, without an action_id):",
    ...lines,
  ].join('\n');
}

/** How far back "that" and "again" may point. */
export const latelyMs = 30 * minuteMs;

/**
 * A status without an entry here, such as `proposed`, keeps its action out of the block.
 */
const endings: Partial<Record<ServerActionStatus, string>> = {
  done: 'done',
  cancelled: 'they said no',
  failed: 'did not work',
  undone: 'undone',
  expired: 'nobody said yes',
};

/**
 * The switch lies at a minute and a half, where rounding already gives 2, so "1 min ago" does not
 * occur.
 */
function age(ms: number): string {
  return ms < 90_000 ? 'just now' : `${Math.round(ms / minuteMs)} min ago`;
}

export function latelyBlock(
  changes: readonly ChangeNote[],
  actions: readonly ServerAction[],
  now: number,
): string {
  // The window is measured from the creation, the shown age from the latest step known. Created at
  // 12:00, confirmed at 12:04 and executed at 12:05, an action reads "3 min ago" at 12:08.
  const ended = actions.flatMap(({ createdAt, confirmedAt, executedAt, status, summary }) => {
    const ending = endings[status];
    if (!ending || createdAt < now - latelyMs) return [];
    const at = executedAt ?? confirmedAt ?? createdAt;
    return { at, what: `${outsideText(summary, 160)} (${ending})` };
  });
  // Both sources are sorted together before the cut, so the five newest stay whichever list they
  // come from. Changes get no age check here: the caller has to pick them by `latelyMs`.
  const lines = [...changes.map(({ at, what }) => ({ at, what: outsideText(what, 160) })), ...ended]
    .sort((a, b) => b.at - a.at)
    .slice(0, 5)
    .map(({ at, what }) => `- ${age(now - at)}: ${what}`);
  if (lines.length === 0) return '';
  return [
    'LATELY FOR THE LISTENER (newest first; only to understand "that", "it", "again" or "undo". A request that names something is a new request: do it, even when it sounds like one of these):',
    ...lines,
  ].join('\n');
}
