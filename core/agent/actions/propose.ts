/*
 * Takes a wish for a change to the server, which answers with an action that waits for the
 * listener's yes. Readiness is checked first, so a service that is switched off costs no proposal.
 * A new action is announced to those who listen for changes, and a failed proposal comes back as a
 * result with `ok: false` instead of an exception.
 */
import type { ServerAction, ServerActionType } from '@/core/radio';
import { ApiError, isOfflineError } from '@/core/server';
import { type ActionOrigin, actionEvents, actionsApi } from './client';
import { type ActionProblem, type ActionService, actionsReady, serviceOf } from './ready';

export interface ProposalWords {
  origin: ActionOrigin;
  /** What the listener said, for the server's own check. */
  said: string;
  ref?: string;
}

export type Proposal =
  | { ok: true; action: ServerAction }
  | { ok: false; problem: ActionProblem; message?: string; service: ActionService };

const problems: Record<string, ActionProblem> = {
  scope_missing: 'reconnect',
  google_not_connected: 'reconnect',
  invalid_action: 'invalid',
  action_not_allowed: 'not-allowed',
  proposals_limit: 'limit',
  actions_limit: 'limit',
};

/**
 * The server's code goes before the status: a 401 with a listed code keeps that code's problem,
 * and only an unlisted one means signed out.
 */
function problemOf(error: unknown): ActionProblem {
  if (isOfflineError(error)) return 'offline';
  if (!(error instanceof ApiError)) return 'error';
  return problems[error.code] ?? (error.status === 401 ? 'signed-out' : 'error');
}

/** Has the server prepare a change and put it into words. Nothing happens before the listener's yes. */
export async function proposeAction(
  type: ServerActionType,
  payload: Record<string, unknown>,
  { origin, said, ref }: ProposalWords,
): Promise<Proposal> {
  const service = serviceOf(type);
  const ready = await actionsReady(service);
  if (!ready.ok) return { ...ready, service };
  try {
    const { action } = await actionsApi.propose({
      type,
      payload,
      origin,
      said: said.slice(0, 500),
      ref,
    });
    actionEvents.emit('change', { action });
    return { ok: true, action };
  } catch (error) {
    // Only an error with a status passes its message on; other failures are told by their problem
    // alone.
    const message = error instanceof ApiError && error.status ? error.message : undefined;
    return { ok: false, problem: problemOf(error), message, service };
  }
}
