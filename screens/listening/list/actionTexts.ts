/*
 * Puts the state of an action into words and decides whether it can be undone or opened. The
 * functions hold no state and get the time from the caller, so the card and the history agree when
 * they pass the same action and the same moment.
 */
import type { ServerAction, ServerActionStatus } from '@/core/radio';
import { clockText, dayMs } from '@/core/text';
import { commaDashes } from './itemTexts';

type Tone = 'ok' | 'danger' | 'neutral' | 'warm';

/** How an action stands, in a few words. */
export function actionStatusText({ status, error }: Pick<ServerAction, 'status' | 'error'>): {
  text: string;
  tone: Tone;
} {
  // The final full stop goes because the reason may land inside brackets: "No access." becomes
  // "Done (could not undo: No access)". An empty reason takes its colon away with it.
  const reason = commaDashes(error?.message ?? '').replace(/\.$/, '');
  const texts: Partial<Record<ServerActionStatus, [Tone, string]>> = {
    done: ['ok', 'Done'],
    undo_failed: ['ok', `Done (could not undo${reason && `: ${reason}`})`],
    failed: ['danger', `Not done${reason && `: ${reason}`}`],
    undone: ['neutral', 'Undone'],
    cancelled: ['neutral', 'Cancelled'],
    expired: ['neutral', 'Expired'],
    proposed: ['warm', 'Waiting for your answer'],
  };
  // 'confirmed' and 'executing' have no entry and end up here.
  const [tone, text] = texts[status] ?? ['warm', 'Working on it'];
  return { text, tone };
}

const undoableMs = 7 * dayMs;

/**
 * Needs a plain `true`, so a missing `undoable` means no. The window runs from the execution, or
 * from the creation if that time is unknown, and exactly seven days is already too late.
 */
export const canUndoAction = (
  { status, undoable, executedAt, createdAt }: ServerAction,
  now: number,
): boolean =>
  status === 'done' && undoable === true && now - (executedAt ?? createdAt) < undoableMs;

/** The page that an action made or changed. */
export function actionLink({ result }: Pick<ServerAction, 'result'>): string | undefined {
  const link = result?.link;
  // The link comes as data of unchecked type. Without http or https in front it yields undefined,
  // and the callers then draw no button.
  return typeof link === 'string' && /^https?:\/\//i.test(link) ? link : undefined;
}

export function actionLinkLabel({ type }: Pick<ServerAction, 'type'>): string {
  if (type.startsWith('task.')) return 'Open in Google Tasks';
  return type.startsWith('notion.') ? 'Open in Notion' : 'Open in Google Calendar';
}

/** "4:59"; a begun second counts. */
export const countdownText = (ms: number): string =>
  clockText(Math.max(0, Math.ceil(ms / 1000) * 1000));
