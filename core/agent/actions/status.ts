import { perAccount, serverClient } from '@/core/server';
import type { ActionsStatus } from '../types';
import { actionsApi } from './client';

const maxAgeMs = 60_000;

const knowledge = perAccount(
  (): { status?: ActionsStatus; at: number; asked?: Promise<ActionsStatus | undefined> } => ({
    at: Number.NEGATIVE_INFINITY,
  }),
);

/** What the listener's Google grant allowed when the server last said so. */
export const lastActionsStatus = (): ActionsStatus | undefined => knowledge().status;

/** What the listener's Google grant lets the hosts change; the last answer when there is no new one. */
export async function getActionsStatus(force = false): Promise<ActionsStatus | undefined> {
  if (!serverClient.ready) return undefined;
  const known = knowledge();
  if (!force && Date.now() - known.at < maxAgeMs) return known.status;
  known.asked ??= actionsApi
    .status()
    .then(
      (status) => Object.assign(known, { status, at: Date.now() }),
      () => {},
    )
    .then(() => {
      known.asked = undefined;
      return known.status;
    });
  return known.asked;
}
