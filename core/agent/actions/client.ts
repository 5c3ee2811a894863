import { localTimeZone } from '@/core/brains';
import { createEmitter } from '@/core/flow';
import type { ServerAction, ServerActionStatus, ServerActionType } from '@/core/radio';
import { apiRequest } from '@/core/server';
import type { ActionsStatus } from '../types';

/** Who proposed an action, and how the listener said yes. */
export type ActionOrigin = 'call-in' | 'call' | 'chat' | 'ai-app' | 'app';
export type ActionVia = 'call-in' | 'call' | 'chat' | 'tap' | 'auto';

/** Cards and lists follow an action through these. */
export const actionEvents = createEmitter<{ change: { action: ServerAction } }>();

const answerMs = 20_000;
/** Carrying an action out waits for Google or Notion. */
const runMs = 45_000;

const pathOf = (id: string, step = '') => `/api/actions/${encodeURIComponent(id)}${step}`;

type Answer = { action: ServerAction };

/** Changes in the listener's other accounts, which the account server holds until they say yes. */
export const actionsApi = {
  status: () => apiRequest<ActionsStatus>('GET', '/api/actions/status'),
  propose: (proposal: {
    type: ServerActionType;
    payload: Record<string, unknown>;
    origin: ActionOrigin;
    said: string;
    ref?: string;
  }) =>
    apiRequest<Answer>(
      'POST',
      '/api/actions/propose',
      { ...proposal, tz: localTimeZone() ?? 'UTC' },
      { timeoutMs: answerMs },
    ),
  confirm: ({ id, payloadHash }: ServerAction, via: ActionVia) =>
    apiRequest<Answer & { token?: string }>(
      'POST',
      pathOf(id, '/confirm'),
      { payloadHash, via },
      { timeoutMs: answerMs },
    ),
  execute: ({ id, payload }: ServerAction, token: string) =>
    apiRequest<Answer>('POST', pathOf(id, '/execute'), { token, payload }, { timeoutMs: runMs }),
  get: (id: string) => apiRequest<Answer>('GET', pathOf(id), undefined, { timeoutMs: answerMs }),
  list: (limit = 50, status?: ServerActionStatus) =>
    apiRequest<{ actions: ServerAction[] }>(
      'GET',
      `/api/actions?limit=${limit}${status ? `&status=${status}` : ''}`,
      undefined,
      { timeoutMs: answerMs },
    ),
  cancel: (id: string) =>
    apiRequest<Answer>('POST', pathOf(id, '/cancel'), {}, { timeoutMs: answerMs }),
  /** Which of these addresses the listener has written to before. */
  knownSenders: (emails: string[]) =>
    apiRequest<{ known: Record<string, boolean> }>(
      'POST',
      '/api/google/known-senders',
      { emails },
      { timeoutMs: answerMs },
    ),
  undo: (id: string) => apiRequest<Answer>('POST', pathOf(id, '/undo'), {}, { timeoutMs: runMs }),
};
