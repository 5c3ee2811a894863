import type { ToolArgs } from '@/core/brains';
import type { ListItem, ToolPolicy } from '@/core/db';
import { openListItems } from '@/core/memory';
import type { ServerAction, ServerActionType } from '@/core/radio';
import { outsideText } from '@/core/text';
import {
  type ActionVia,
  confirmAction,
  doneLine,
  dropGoogleTasks,
  failedLine,
  googleTimeZone,
  linkToItem,
  problemLine,
  proposeAction,
} from '../actions';
import {
  isListenerTurn,
  refusal,
  type Tool,
  type ToolCallContext,
  type ToolResult,
} from '../types';
import { type GoogleService, googleWriteReady } from './availability';

export type Payload = Record<string, unknown>;

/** Ends a tool's work with what its brain is to do instead. */
export class Refused extends Error {
  constructor(readonly result: ToolResult) {
    super('refused');
  }
}

export function refuse(error: string, what: string): never {
  throw new Refused(refusal(error, what));
}

const readBackNote =
  'NOT DONE YET. The app reads read_back to the listener word for word right after your reply and waits for their yes. Do not repeat it, do not say it is done, do not ask the question yourself. If they asked for more in this turn (a reminder, a second change), do that now with its tool.';

/** Carries out what was approved, and tells how it went. */
export async function runAction(action: ServerAction, via: ActionVia): Promise<ToolResult> {
  const ended = await confirmAction(action, via).catch(() => undefined);
  const isDone = ended?.status === 'done';
  const summary = outsideText(action.summary, 50);
  const zone = action.type === 'calendar.add' ? await googleTimeZone().catch(() => {}) : undefined;
  return {
    ok: isDone,
    content: {
      status: ended?.status ?? 'not_reached',
      said: isDone ? doneLine(ended, zone || undefined) : failedLine(ended),
    },
    what: `${isDone ? 'Done' : 'Not done'}: ${summary}`,
    effect: { kind: 'ran', action: ended ?? { ...action, status: 'failed' } },
  };
}

/** The item of Your list that a change in another account is about. */
function itemOf(type: ServerActionType, payload: Payload, items: readonly ListItem[]) {
  const { title, taskId, eventId } = payload;
  if (type === 'task.add') {
    const words = String(title).toLowerCase();
    return items.find(({ what, gtask }) => !gtask && what.toLowerCase() === words);
  }
  if (type === 'task.complete') return items.find(({ gtask }) => gtask?.taskId === taskId);
  if (type !== 'invite.respond') return undefined;
  return items.find(
    ({ kind, source }) =>
      kind === 'invite' && source.type === 'event' && source.id?.endsWith(`:${eventId}`),
  );
}

/**
 * Proposes a change in another account. The calls of one step run together, so a place among the
 * questions is taken before anything is waited for.
 */
export async function runOutsideWrite(
  type: ServerActionType,
  payload: Payload,
  ctx: ToolCallContext,
  notAllowed?: () => Promise<ToolResult>,
): Promise<ToolResult> {
  const { env, said, questions, policy } = ctx;
  if (questions.left <= 0) {
    const error =
      'One thing at a time: ask about the rest after the listener answers the read-back.';
    return refusal(error, 'Waiting (one at a time)');
  }
  questions.left--;
  let isAsked = false;
  try {
    const proposal = await proposeAction(type, payload, { origin: env.turn, said });
    if (!proposal.ok) {
      const { problem, service, message } = proposal;
      if (problem === 'not-allowed' && notAllowed) return await notAllowed();
      const line = problemLine(problem, service, message);
      return refusal(`${line} Nothing changed.`, `Not possible: ${type}`);
    }
    const { action } = proposal;
    // It may be approved with a tap in another tab or on another device.
    if (type.startsWith('task.')) dropGoogleTasks();
    const item = itemOf(type, payload, await openListItems().catch(() => []));
    if (item) await linkToItem(action.id, item.id).catch(() => {});
    if (mayRunAtOnce(policy, action, ctx)) return await runAction(action, 'auto');
    isAsked = true;
    const summary = outsideText(action.summary, 300);
    return {
      ok: true,
      content: {
        status: 'waiting_for_yes',
        action_id: action.id,
        read_back: summary,
        note: readBackNote,
      },
      what: `Asked: ${summary.slice(0, 60)}`,
      effect: { kind: 'asked', action },
    };
  } finally {
    if (!isAsked) questions.left++;
  }
}

const mayRunAtOnce = (policy: ToolPolicy, { level }: ServerAction, { env }: ToolCallContext) =>
  policy === 'auto' && level === 2 && isListenerTurn(env.turn);

interface GoogleWrite
  extends Pick<Tool, 'name' | 'title' | 'keywords' | 'description' | 'parameters' | 'level'> {
  service: GoogleService;
  type: ServerActionType;
  /** What the server is asked to change; refuses what the listener's words don't bear out. */
  payload: (args: ToolArgs, ctx: ToolCallContext) => Promise<Payload> | Payload;
}

/** A change in the listener's Google account as a tool. */
export function googleWriteTool({ service, type, payload, level = 2, ...tool }: GoogleWrite): Tool {
  return {
    ...tool,
    group: service === 'tasks' ? 'Google Tasks' : 'Google Calendar',
    kind: 'outside-write',
    level,
    core: true,
    available: (env) => googleWriteReady(env, service),
    run: (args, ctx) => refusable(async () => runOutsideWrite(type, await payload(args, ctx), ctx)),
  };
}

/** A refusal is an ordinary result. */
async function refusable(work: () => Promise<ToolResult>): Promise<ToolResult> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof Refused) return error.result;
    throw error;
  }
}
