import { tabLock } from '@/core/db';

/**
 * One tab at a time works on the account's records as a whole: syncs them, exchanges them or
 * removes them.
 */
export const inAccountLock = tabLock('account', 'sync:lease');
