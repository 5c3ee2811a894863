/*
 * Turns errors, moments and byte counts into short texts for the screen.
 */
import type { Time } from '@/core/db';
import { errorMessage } from '@/core/text';

export function errorText(error: unknown): string {
  return error === undefined || error === null ? 'Something went wrong' : errorMessage(error);
}

export function timeAgo(at: Time | undefined, now: Time = Date.now()): string {
  if (!at) return 'never';
  // Each unit is rounded from the one before and only then compared: 3580 s gives 60 min, which
  // reads "1 h ago", not "60 min ago". A moment in the future comes out negative and reads "just
  // now".
  const seconds = Math.round((now - at) / 1000);
  if (seconds < 45) return 'just now';
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} h ago`;
  return new Date(at).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}

const kb = 1024;
const mb = kb * 1024;
const gb = mb * 1024;

export function formatBytes(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return '0 MB';
  // At least 1 KB, so that a file of one byte does not read as empty.
  if (bytes < mb) return `${Math.max(1, Math.round(bytes / kb))} KB`;
  if (bytes < gb) return `${(bytes / mb).toFixed(bytes < 10 * mb ? 1 : 0)} MB`;
  return `${(bytes / gb).toFixed(1)} GB`;
}
