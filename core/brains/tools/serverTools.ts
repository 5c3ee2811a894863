import { apiRequest, serverClient } from '@/core/server';
import type { ToolArgs } from '../types';
import { localTimeZone } from './toolText';
import type { LookupContext } from './types';

/** The lookups that the account server runs for this listener. */
export interface LookupStatus {
  tools: Partial<Record<'calendar' | 'gmail' | 'imap' | 'notion' | 'links' | 'web', boolean>>;
}

const statusMaxAgeMs = 5 * 60_000;
const retryAfterMs = 60_000;

let known: LookupStatus | undefined;
let knownAt = Number.NEGATIVE_INFINITY;

export function canUseServer(): boolean {
  return serverClient.available && serverClient.signedIn;
}

/** What the account server can look up; nothing when the listener is not signed in. */
export async function agentStatus(
  force = false,
  maxAgeMs = statusMaxAgeMs,
): Promise<LookupStatus | undefined> {
  if (!canUseServer()) return undefined;
  if (!force && Date.now() - knownAt < maxAgeMs) return known;
  try {
    known = await apiRequest('GET', '/api/agent/status', undefined, { timeoutMs: 8_000 });
    knownAt = Date.now();
  } catch {
    knownAt = Date.now() - statusMaxAgeMs + retryAfterMs;
  }
  return known;
}

/** Runs a tool on the account server. `what` says in a few words what it read. */
export function serverTool(
  name: string,
  args: ToolArgs,
  { host, purpose }: Pick<LookupContext, 'host' | 'purpose'>,
  signal?: AbortSignal,
): Promise<{ result: unknown; what: string }> {
  const body = { name, args, host, purpose, tz: localTimeZone() };
  return apiRequest('POST', '/api/agent/tool', body, { timeoutMs: 30_000, signal });
}
