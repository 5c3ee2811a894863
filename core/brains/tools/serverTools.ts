import { apiRequest, perAccount, serverClient } from '@/core/server';
import { withoutLoginCodes } from '@/core/text';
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

const knowledge = perAccount(
  (): { status?: LookupStatus; at: number; asked?: Promise<LookupStatus | undefined> } => ({
    at: Number.NEGATIVE_INFINITY,
  }),
);

export function canUseServer(): boolean {
  return serverClient.available && serverClient.signedIn;
}

/** What the account server could look up when it last said so. */
export const lastAgentStatus = (): LookupStatus | undefined => knowledge().status;

/** What the account server can look up; nothing when the listener is not signed in. */
export async function agentStatus(
  force = false,
  maxAgeMs = statusMaxAgeMs,
): Promise<LookupStatus | undefined> {
  if (!canUseServer()) return undefined;
  const known = knowledge();
  if (!force && Date.now() - known.at < maxAgeMs) return known.status;
  known.asked ??= readStatus()
    .then(
      (status) => {
        known.status = status;
        known.at = Date.now();
      },
      () => {
        known.at = Date.now() - statusMaxAgeMs + retryAfterMs;
      },
    )
    .then(() => {
      known.asked = undefined;
      return known.status;
    });
  return known.asked;
}

async function readStatus(): Promise<LookupStatus> {
  const limit = { timeoutMs: 8_000 };
  const answer = await apiRequest<Partial<LookupStatus>>(
    'GET',
    '/api/agent/status',
    undefined,
    limit,
  );
  return { tools: answer.tools ?? {} };
}

/**
 * Runs a tool on the account server. `what` says in a few words what it read. Login codes in the
 * listener's mail stay with them: a brain may be somebody else's computer.
 */
export async function serverTool(
  name: string,
  args: ToolArgs,
  { host, purpose }: Pick<LookupContext, 'host' | 'purpose'>,
  signal?: AbortSignal,
): Promise<{ result: unknown; what: string }> {
  const body = { name, args, host, purpose, tz: localTimeZone() };
  return withoutLoginCodes(
    await apiRequest<{ result: unknown; what: string }>('POST', '/api/agent/tool', body, {
      timeoutMs: 30_000,
      signal,
    }),
  );
}
