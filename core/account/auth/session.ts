import { isNative } from '@/core/platform';
import { serverClient } from '@/core/server';
import { AccountSessions } from './sessions';

export const sessions = new AccountSessions(serverClient);

/** Whether a sign-in comes back to the app by link, with a token, and not by the page's cookie. */
export const isAppMode = (): boolean => isNative || serverClient.baseUrl !== '';
