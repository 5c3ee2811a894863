import { apiRequest, perAccount, serverClient } from './account';
import type { InboxItem } from './sources';

export interface Connector {
  id: string;
  name: string;
  url?: string;
  lastUsedAt?: number;
}

const rememberMs = 600_000;

/** Whether the account has any connector: a song's start must not ask for the list each time. */
const knowledge = perAccount(() => ({ has: false, until: 0 }));

const forget = () => {
  knowledge().until = 0;
};

async function listConnectors(): Promise<{ connectors: Connector[] }> {
  const answer = await apiRequest<{ connectors?: Connector[] }>('GET', '/api/connectors');
  return { connectors: answer.connectors ?? [] };
}

export const serverConnectors = {
  list: listConnectors,
  create(name: string): Promise<Connector> {
    forget();
    return apiRequest<Connector>('POST', '/api/connectors', { name }).finally(forget);
  },
  rename: (id: string, name: string) =>
    apiRequest<Connector>('PATCH', `/api/connectors/${encodeURIComponent(id)}`, { name }),
  async remove(id: string): Promise<void> {
    forget();
    await apiRequest('DELETE', `/api/connectors/${encodeURIComponent(id)}`).finally(forget);
  },
};

async function hasConnectors(): Promise<boolean> {
  const known = knowledge();
  if (Date.now() < known.until) return known.has;
  try {
    const { connectors } = await listConnectors();
    known.has = connectors.length > 0;
    known.until = Date.now() + rememberMs;
  } catch {
    // The last answer still stands.
  }
  return known.has;
}

/** Tells the listener's AI apps what plays; nobody waits for it. */
export async function postNowPlaying(report: Record<string, unknown>): Promise<void> {
  if (!serverClient.ready || !(await hasConnectors())) return;
  await apiRequest('POST', '/api/now-playing', report).catch(() => {});
}

export const serverInbox = {
  poll: () => apiRequest<{ items: InboxItem[] }>('GET', '/api/inbox'),
  /** Takes items off the server, which then has them no more. */
  async consume(ids: readonly string[]): Promise<void> {
    await apiRequest('POST', '/api/inbox/consume', { ids });
  },
  async remove(id: string): Promise<void> {
    await apiRequest('DELETE', `/api/inbox/${encodeURIComponent(id)}`);
  },
};
