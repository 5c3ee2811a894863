/*
 * Builds a report of bounded size from lines the hosts said and posts it to the account server.
 * Building needs no connection; sending first checks that the client is ready and otherwise fails
 * with the sign-in text.
 */
import type { Host } from '@/core/db';
import { apiRequest, serverClient } from './account';
import { ApiError } from './apiError';

/** What a listener reports of something the hosts said. */
export interface BreakReport {
  kind: 'break' | 'reply';
  /** Where a reply was given, such as "call". */
  where?: string;
  at: number;
  stationName?: string;
  lines: { hostName: string; text: string }[];
  note?: string;
}

export const reportNoteMax = 1000;
export const reportSignInText = 'Sign in to report a break';

const maxLines = 20;
const maxChars = 6_000;

export function buildBreakReport(
  lines: readonly { hostId: string; text: string }[],
  hosts: readonly Pick<Host, 'id' | 'name'>[],
  options: { at: number; reply?: string; stationName?: string; note?: string },
): BreakReport {
  // Blank lines are dropped before the count, so they take no places.
  const said = lines.filter(({ text }) => text.trim()).slice(0, maxLines);
  // The lines share the 6,000 characters: 20 get 300 each, a single one gets them all. With no
  // lines the division gives Infinity, which then cuts nothing.
  const perLine = Math.max(200, Math.floor(maxChars / said.length));
  const { at, reply, stationName } = options;
  // A note of spaces becomes empty here and is left out below.
  const note = options.note?.trim().slice(0, reportNoteMax);
  return {
    kind: reply ? 'reply' : 'break',
    ...(reply && { where: reply }),
    at,
    ...(stationName && { stationName: stationName.slice(0, 120) }),
    lines: said.map(({ hostId, text }) => ({
      hostName: (hosts.find(({ id }) => id === hostId)?.name ?? 'A former host').slice(0, 80),
      text: text.trim().slice(0, perLine),
    })),
    ...(note && { note }),
  };
}

/** Fails with a sentence for the listener. */
export async function sendReport(report: BreakReport): Promise<void> {
  if (!serverClient.ready) throw new ApiError(401, 'not_signed_in', reportSignInText);
  await apiRequest('POST', '/api/reports', report);
}
