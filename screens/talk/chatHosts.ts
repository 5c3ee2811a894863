import type { Host } from '@/core/db';
import { hostsByIds, hostsStore, useCurrentStation } from '@/stores';

/** Those the listener reaches, the lead first. */
export function useStationHosts(): Host[] {
  const hosts = hostsStore((state) => state.hosts);
  return hostsByIds(hosts, useCurrentStation()?.hostIds ?? []);
}

/** "Maya & Jules". */
export const andNames = (hosts: readonly Host[]): string =>
  hosts.map(({ name }) => name).join(' & ') || 'your hosts';
