/*
 * Decides which lookups a listener can be offered and whether a brain may use them, and gathers
 * the context they run with. The names come from the account server's status combined with the
 * local connection settings. The context adds the place and units from the profile to what the
 * caller passes in.
 */
import { type AppSettings, type Brain, type ConnectionSettings, getProfile } from '@/core/db';
import { isRealBrain } from '../resolve';
import { agentStatus } from './serverTools';
import type { LookupContext, LookupHeadline } from './types';

/** The names of the lookups that this listener can use now. */
export async function availableLookups({
  connections,
  headlines = [],
}: {
  connections: ConnectionSettings;
  headlines?: readonly unknown[];
}): Promise<string[]> {
  // Without a sign-in or a known status this is empty: the calendar then depends on an ICS address
  // in the settings, and the row marked `true` is still offered.
  const server = (await agentStatus())?.tools ?? {};
  const hasCalendar = server.calendar || Boolean(connections.calendar?.icsUrls?.length);
  const offered: [unknown, ...string[]][] = [
    [hasCalendar, 'calendar_event', 'calendar_search'],
    [server.gmail || server.imap, 'email_search', 'email_read', 'email_thread'],
    [server.notion, 'notion_search', 'notion_read'],
    [server.links, 'open_link'],
    [server.links && headlines.length > 0, 'news_article'],
    [true, 'weather', 'memory_search', 'journal_search', 'my_list'],
    [server.web && connections.lookups?.web !== false, 'web_search'],
  ];
  return offered.flatMap(([isOffered, ...names]) => (isOffered ? names : []));
}

/** Whether this brain may look things up: the listener can switch that off. */
export function lookupsAllowed(
  settings: Pick<AppSettings, 'connections'>,
  brain: Brain | null | undefined,
): brain is Brain {
  // A missing setting counts as on; only an explicit `false` switches lookups off.
  return settings.connections.lookups?.enabled !== false && isRealBrain(brain);
}

export async function lookupContext(
  settings: Pick<AppSettings, 'connections'>,
  { news = [] }: { news?: readonly LookupHeadline[] },
  host: { name: string } | undefined,
  purpose: string,
): Promise<LookupContext> {
  const { location, units } = await getProfile();
  const { connections } = settings;
  return { connections, place: location, units, headlines: [...news], host: host?.name, purpose };
}
