import { runAction } from '@/components';
import type { ConnectionSettings } from '@/core/db';
import { settingsStore } from '@/stores';

export type ConnectionChange = (
  stored: ConnectionSettings,
) => Partial<ConnectionSettings> | undefined;

/**
 * Replaces single keys of the stored connections. The change is worked out from the record itself:
 * several cards write while their page opens, and none may undo another's change.
 */
export const changeConnections = (change: ConnectionChange): Promise<unknown> =>
  settingsStore.getState().update(({ connections }) => ({
    connections: { ...connections, ...change(connections) },
  }));

/** The same for a switch: a change that can't be stored is told, and the switch stays as it was. */
export const switchConnections = (change: ConnectionChange): void =>
  void runAction(() => changeConnections(change));
