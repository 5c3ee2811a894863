/*
 * Decides whether a change may be proposed, and if not, why. The checks run from the client's own
 * state through the listener's settings to the permissions the server reports, and the first that
 * fails gives the reason.
 */
import { getSettings } from '@/core/db';
import type { ServerActionType } from '@/core/radio';
import { serverClient } from '@/core/server';
import { getActionsStatus } from './status';

export type ActionService = 'tasks' | 'calendar' | 'notion';

/** Why an action can't be proposed. */
export type ActionProblem =
  'offline' | 'signed-out' | 'off' | 'reconnect' | 'invalid' | 'not-allowed' | 'limit' | 'error';

export type Readiness = { ok: true } | { ok: false; problem: ActionProblem };

/**
 * Whatever has neither prefix belongs to the calendar, so `invite.respond` falls under its switch
 * and permission.
 */
export function serviceOf(type: ServerActionType): ActionService {
  if (type.startsWith('task.')) return 'tasks';
  return type.startsWith('notion.') ? 'notion' : 'calendar';
}

/** Whether the hosts may change something there now. */
export async function actionsReady(service: ActionService): Promise<Readiness> {
  const no = (problem: ActionProblem): Readiness => ({ ok: false, problem });
  if (!serverClient.available) return no('offline');
  if (!serverClient.signedIn) return no('signed-out');
  // The server keeps Notion's own switches.
  if (service === 'notion') return { ok: true };
  const { connections } = await getSettings();
  // A switch that was never set counts as off.
  if (!connections.actions?.[service]) return no('off');
  const status = await getActionsStatus();
  const isGranted = service === 'tasks' ? status?.tasks : status?.calendarWrite;
  // An unknown status does not block: only a known one that lacks the permission asks to
  // reconnect. Otherwise the server's answer to the proposal decides.
  return status && !isGranted ? no('reconnect') : { ok: true };
}
