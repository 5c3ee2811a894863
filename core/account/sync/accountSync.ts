/*
 * Stands in front of the sync engine, loads its code on first need and holds the state that
 * listeners see. The engine reports back through publish and notify. Calls share one loading
 * promise, and turn lets a start notice that a later start or stop has overtaken it.
 */
import { createEmitter } from '@/core/flow';
import { serverClient } from '@/core/server';
import type { AccountSync, SyncNotice, SyncState } from '../types';

// Who has no account needs none of it.
const load = () => import('./engine');
type Engine = InstanceType<Awaited<ReturnType<typeof load>>['SyncEngine']>;

const events = createEmitter<{ state: SyncState; notice: SyncNotice }>();
let state: SyncState = { status: 'off' };
let engine: Promise<Engine> | undefined;
/** Grows with each start and stop, for what waits for the code meanwhile. */
let turn = 0;

function publish(change: Partial<SyncState>): void {
  // A field given as undefined is removed from the state, which is how a change clears it.
  const next = Object.entries({ ...state, ...change }).filter(([, value]) => value !== undefined);
  state = Object.fromEntries(next) as unknown as SyncState;
  events.emit('state', state);
}

function getEngine(): Promise<Engine> {
  engine ??= load().then(
    ({ SyncEngine }) =>
      new SyncEngine({
        publish,
        state: () => state,
        notify: (notice) => events.emit('notice', notice),
      }),
    (error) => {
      // A failed load is not kept, so the next call tries again.
      engine = undefined;
      throw error;
    },
  );
  return engine;
}

async function start(): Promise<void> {
  if (!serverClient.signedIn) return;
  const mine = ++turn;
  if (state.status === 'off') publish({ status: 'idle' });
  const loaded = await getEngine();
  // If stop came while the code was loading, turn has moved on and the engine stays unstarted.
  if (mine === turn) await loaded.start();
}

export const accountSync: AccountSync = {
  get state() {
    return state;
  },
  on: events.on,
  start: () =>
    void start().catch((error) => console.error('[tembrel] could not start the sync', error)),
  async stop(keep) {
    turn++;
    // With keep and no engine there is nothing to stop; without keep the engine is loaded just for
    // this.
    if (engine || !keep) await (await getEngine()).stop(keep);
    // Replaced whole, since publish would carry the old fields over.
    state = { status: 'off' };
    events.emit('state', state);
  },
  flush: async () => (await getEngine()).flush(),
  syncNow: async () => (await getEngine()).run(true),
  nudged: () => void engine?.then((loaded) => loaded.nudged()),
  chooseJoin: async (choice) => (await getEngine()).chooseJoin(choice),
  holdsAccountData: async (userId) => (await getEngine()).holdsAccountData(userId),
};
