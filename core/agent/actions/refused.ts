import { changeKv, getKv } from '@/core/db';
import type { ServerAction } from '@/core/radio';
import { actionEvents, actionsApi } from './client';

/**
 * What the listener said no to, by id with the time it expires. The server may not have heard of the
 * no: until it has, a later yes must not run it, in this tab or another.
 */
const refusedKey = 'actions:refused';
type Refused = Record<string, number>;

const current = (refused: Refused | undefined, now: number): Refused =>
  Object.fromEntries(Object.entries(refused ?? {}).filter(([, expiresAt]) => expiresAt > now));

async function sendCancel(id: string): Promise<ServerAction> {
  const { action } = await actionsApi.cancel(id);
  await changeKv<Refused>(refusedKey, (refused) => {
    const { [id]: _, ...others } = refused ?? {};
    return others;
  }).catch(() => {});
  return action;
}

/** Drops an action. For the listener it is cancelled at once, whatever the server says. */
export async function cancelAction(action: ServerAction): Promise<ServerAction> {
  const noted = changeKv<Refused>(refusedKey, (refused) => ({
    ...current(refused, Date.now()),
    [action.id]: action.expiresAt,
  }));
  await noted.catch(() => {});
  const cancelled = await sendCancel(action.id).catch(async (): Promise<ServerAction> => {
    // A no that neither the server nor a full disk has taken would be forgotten.
    await noted;
    return { ...action, status: 'cancelled' };
  });
  actionEvents.emit('change', { action: cancelled });
  return cancelled;
}

/** Those of the actions that the listener has not refused; the server is told again of the others. */
export async function withoutRefused(
  actions: readonly ServerAction[],
  now = Date.now(),
): Promise<ServerAction[]> {
  const refused = current((await getKv<Refused>(refusedKey).catch(() => undefined))?.value, now);
  return actions.filter(({ id }) => {
    if (!(id in refused)) return true;
    sendCancel(id).catch(() => {});
    return false;
  });
}
