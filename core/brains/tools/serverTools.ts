import { apiRequest, serverClient } from '@/core/server';
import type { ToolArgs } from '../types';
import { localTimeZone } from './toolText';
import type { LookupContext } from './types';

/** The lookups that the account server runs for this listener. */
export interface LookupStatus {
  tools: Partial<
    Record<
      | 'calendar'
      | 'gmail'
      | 'imap'
      | 'notion'
      | 'links'
      | 'web'
      /** A Notion account is linked; the hosts may write to its page. */
      | 'notionLinked'
      | 'notionWrite',
      boolean
    >
  >;
}

const statusMaxAgeMs = 5 * 60_000;
const retryAfterMs = 60_000;

/** Another account, or another server, offers other things. */
const accountKey = () => `${serverClient.baseUrl} ${serverClient.session?.user.id}`;

let known: { status?: LookupStatus; at: number; account: string } | undefined;
let asked: { status: Promise<LookupStatus | undefined>; account: string } | undefined;

export function canUseServer(): boolean {
  return serverClient.available && serverClient.signedIn;
}

/** What the account server could look up when it last said so. */
export function lastAgentStatus(): LookupStatus | undefined {
  return known?.account === accountKey() ? known.status : undefined;
}

/** What the account server can look up; nothing when the listener is not signed in. */
export async function agentStatus(
  force = false,
  maxAgeMs = statusMaxAgeMs,
): Promise<LookupStatus | undefined> {
  if (!canUseServer()) return undefined;
  const account = accountKey();
  const isFresh = known?.account === account && Date.now() - known.at < maxAgeMs;
  if (isFresh && !force) return known?.status;
  if (asked?.account !== account) {
    const status = readStatus(account).finally(() => {
      if (asked?.status === status) asked = undefined;
    });
    asked = { status, account };
  }
  return asked.status;
}

async function readStatus(account: string): Promise<LookupStatus | undefined> {
  const before = lastAgentStatus();
  let read = { status: before, at: Date.now() - statusMaxAgeMs + retryAfterMs, account };
  try {
    const path = '/api/agent/status';
    const status = await apiRequest<LookupStatus>('GET', path, undefined, { timeoutMs: 8_000 });
    read = { status, at: Date.now(), account };
  } catch {
    // It is asked again soon.
  }
  if (account === accountKey()) known = read;
  return read.status;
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
