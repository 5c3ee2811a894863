import { isDesktop } from '@/core/platform';
import { apiRequest } from './account';
import { helperApi } from './helper';

export interface ChatgptStatus {
  enabled?: boolean;
  connected?: boolean;
  status?: string;
  account?: { email?: string; name?: string };
  limitedUntil?: number;
  welcome?: boolean;
  attempt?: { status: string; message?: string };
}

export interface ChatgptStart {
  /** Asks again for the leave to use the plan. */
  reconsent?: boolean;
  /** Signs in with another account. */
  fresh?: boolean;
  /** Where the phone waits for ChatGPT's answer. */
  loopbackPort?: number;
}

export interface ChatgptModel {
  slug: string;
  displayName?: string;
}

/** On a computer the sign-in belongs to the desktop app's own helper, elsewhere to the server. */
const api = isDesktop ? helperApi : apiRequest;

export const chatgptSignIn = {
  status: () => api<ChatgptStatus>('GET', '/api/chatgpt/status'),
  start: (options: ChatgptStart = {}) =>
    api<{ authorizeUrl: string; listening?: boolean }>('POST', '/api/chatgpt/start', options),
  finish: (url: string) => api<ChatgptStatus>('POST', '/api/chatgpt/finish', { url }),
  cancel: () => api('POST', '/api/chatgpt/cancel', {}),
  welcomed: () => api('POST', '/api/chatgpt/welcome', {}),
  models: () => api<{ models: ChatgptModel[] }>('GET', '/api/chatgpt/models'),
  disconnect: () => api<{ revoked?: boolean }>('POST', '/api/chatgpt/disconnect', {}),
};

export const chatgptUsageUrl =
  import.meta.env.VITE_CHATGPT_USAGE_URL || 'https://chatgpt.com/#settings';
