/*
 * Turns the account's sync state into one line of text for the settings. The status picks the
 * sentence, and an idle state with a sync behind it goes on to syncedText, which adds the limits
 * that sync ran into. The caller passes the time in as now.
 */
import { timeAgo } from '@/components';
import { lockedText, type SyncState } from '@/core/account';

export function syncStatusText(sync: SyncState, now: number): string {
  switch (sync.status) {
    case 'syncing':
      return 'Syncing…';
    case 'offline':
      return 'Offline. Changes sync when the server is back.';
    case 'error':
      return `Sync problem: ${sync.error}`;
    case 'choice':
      return 'Waiting for your answer: add the stations and hosts on this device to your account?';
    case 'idle':
      // The first one is about to begin.
      return sync.lastSyncedAt ? syncedText(sync, now) : 'Syncing…';
    default:
      return 'Not syncing';
  }
}

function syncedText(sync: SyncState, now: number): string {
  const { lastSyncedAt, songsRefused, songsMax = 0, locked } = sync;
  const synced = `Synced ${timeAgo(lastSyncedAt, now)}`;
  const refused =
    songsRefused &&
    `${songsRefused.toLocaleString('en-US')} songs stay on this device only: your account holds ${songsMax.toLocaleString('en-US')} synced songs and lists`;
  // A count of 0 refused songs is falsy, so the filter drops it.
  const more = [refused, locked && lockedText].filter(Boolean);
  return more.length > 0 ? `${[synced, ...more].join('. ')}.` : synced;
}
