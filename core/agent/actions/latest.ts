import type { ServerAction } from '@/core/radio';
import { serverClient } from '@/core/server';
import { actionEvents, actionsApi } from './client';
import { withoutRefused } from './refused';

/** The latest actions, waiting or over; the server's refusal reaches the caller. */
export async function listActions(limit = 50): Promise<ServerAction[]> {
  return serverClient.ready ? ((await actionsApi.list(limit)).actions ?? []) : [];
}

/** The actions that wait for a yes, newest first: all of them, or the named ones. */
export async function pendingActions(
  ids?: readonly string[],
  now = Date.now(),
): Promise<ServerAction[]> {
  if (!serverClient.ready || ids?.length === 0) return [];
  const listed = await actionsApi.list(10, 'proposed').catch(() => undefined);
  const actions = listed?.actions ?? (await readEach(ids ?? []));
  const waiting = actions.filter(
    ({ id, status, expiresAt }) =>
      status === 'proposed' && expiresAt > now && (ids?.includes(id) ?? true),
  );
  return (await withoutRefused(waiting, now)).sort((a, b) => b.createdAt - a.createdAt);
}

async function readEach(ids: readonly string[]): Promise<ServerAction[]> {
  const answers = await Promise.all(ids.map((id) => actionsApi.get(id).catch(() => undefined)));
  return answers.flatMap((answer) => answer?.action ?? []);
}

export async function undoAction(id: string): Promise<ServerAction> {
  const { action } = await actionsApi.undo(id);
  actionEvents.emit('change', { action });
  return action;
}

/** Asks how an action stands that someone else carries out; those who show it learn of it. */
export async function followAction(id: string): Promise<void> {
  const { action } = await actionsApi.get(id);
  actionEvents.emit('change', { action });
}
