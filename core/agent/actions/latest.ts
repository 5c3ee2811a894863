import type { ServerAction } from '@/core/radio';
import { serverClient } from '@/core/server';
import { actionEvents, actionsApi } from './client';

/** The latest actions, waiting or over; the server's refusal reaches the caller. */
export async function listActions(limit = 50): Promise<ServerAction[]> {
  return serverClient.ready ? ((await actionsApi.list(limit)).actions ?? []) : [];
}

/** The actions that wait for a yes, newest first: all of them, the named ones, or those older than a time. */
export async function pendingActions(
  filter?: readonly string[] | number,
  now = Date.now(),
): Promise<ServerAction[]> {
  if (!serverClient.ready) return [];
  const answer = await actionsApi.list(10, 'proposed').catch(() => undefined);
  const isMeant = ({ id, createdAt }: ServerAction) =>
    typeof filter === 'number' ? createdAt < filter : (filter?.includes(id) ?? true);
  return (answer?.actions ?? [])
    .filter((action) => action.status === 'proposed' && action.expiresAt > now && isMeant(action))
    .sort((a, b) => b.createdAt - a.createdAt);
}

export async function undoAction(id: string): Promise<ServerAction> {
  const { action } = await actionsApi.undo(id);
  actionEvents.emit('change', { action });
  return action;
}
