/*
 * Mirrors the saved hosts into a store for the screens. The list stays empty until watchHosts
 * runs, and nothing here edits it after a save or removal: it is filled from the watched query.
 */
import { type Host, listHosts, removeHost, saveHost, watchQuery } from '@/core/db';
import { createStore } from '@/core/flow';

export interface HostsState {
  hosts: Host[];
  /**
   * Tells a list that is really empty from one that hasn't arrived yet.
   */
  ready: boolean;
  save: typeof saveHost;
  remove: typeof removeHost;
}

export const hostsStore = createStore<HostsState>(() => ({
  hosts: [],
  ready: false,
  save: saveHost,
  remove: removeHost,
}));

export const watchHosts = (): (() => void) =>
  watchQuery(listHosts, (hosts) => hostsStore.setState({ hosts, ready: true }));

export const useHost = (id: string | undefined): Host | undefined =>
  hostsStore(({ hosts }) => hosts.find((host) => host.id === id));

/** In the order of the ids; ids of hosts that are gone are left out. */
export const hostsByIds = (hosts: readonly Host[], ids: readonly string[]): Host[] =>
  ids.flatMap((id) => hosts.find((host) => host.id === id) ?? []);
