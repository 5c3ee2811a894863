/*
 * Runs a seeded simulation of three devices against an account server in the same process. Each
 * round makes random edits and then lets some devices sync at once, with lost answers and restarts
 * mixed in. Quiet syncs follow, after which the views must be equal, the story of the edits must
 * hold, and another sync must write nothing. Requests go from a device's thread through `run` to
 * `Server.serve`, and the replies go back the same way.
 */
import { SyncedAccounts, syncRoutes } from '../accountSync';
import { type Call, matches, type Routes } from '../peer';
import { secretRoutes } from '../secrets';
import { Users } from '../users';
import { chances } from './chance';
import type { DeviceView, Edit, Edited, Faults, Reply, Request } from './orders';
import { firstDifference, Story } from './story';
import { Device } from './thread';

/**
 * The order counts: clock offsets go by position, and the third device is the one that may get its
 * key late.
 */
const names = ['A', 'B', 'C'] as const;

/**
 * Repeats are weights: of the 16 entries 3 are members and 2 are songs, so those are changed more
 * often.
 */
const kinds = [
  ...['hosts', 'stations', 'brains', 'voices', 'sttProviders', 'playlists', 'memories', 'tracker'],
  ...['profile', 'settings', 'songs', 'songs', 'marks', 'members', 'members', 'members'],
];

interface Outcome {
  status: string;
  error?: string;
  writes: number;
}

interface ConvergeOptions {
  /** The devices' code. */
  code: string;
  /** Prints the story of every record that has this text in it. */
  follow?: string | undefined;
}

/**
 * Three devices of one account change things at random, on bad lines, and meet again. Gives what
 * went wrong: an edit that was lost, records that differ, or a sync that never comes to rest. Only
 * one device moves at a time, and the seed says which.
 */
export async function converge(
  seed: number,
  rounds: number,
  { code, follow }: ConvergeOptions,
): Promise<string | undefined> {
  // The choices made here come from this one row of numbers. One draw more or less, or in another
  // order, changes all that follows for the same seed.
  const chance = chances(seed);
  const below = (limit: number) => Math.floor(chance() * limit);
  const server = new Server();
  const devices = names.map((name, i) => {
    // One clock is right, one behind, one ahead; in every other run all are right.
    const skewMs = (seed % 2 ? [0, -600_000, 600_000][i] : 0) ?? 0;
    return new Device({ name, skewMs, code, seed, session: server.signIn(), serve: server.serve });
  });
  // Seed 6 runs without a key, seed 7 with one from the start, and seed 11 with one that the last
  // device gets at round 4 of 8.
  const withKey = seed % 3 > 0;
  /** For so long the last device has no key. */
  const keyAt = seed % 3 === 2 ? Math.floor(rounds / 2) : 0;
  const story = new Story();
  let at = Date.UTC(2026, 0, 1);
  let count = 0;

  const known = new Map<string, string>();
  const note = async (device: Device, what: string) => {
    if (!follow) return;
    const lines = await device.tell<string[]>(at, { do: 'trace', text: follow });
    const now = lines.join('\n    ');
    if (known.get(device.name) !== now) console.log(`${device.name} ${what}\n    ${now}`);
    known.set(device.name, now);
  };

  const edit = async (device: Device, moment: string) => {
    // The second draw happens only when the first is 0.35 or more, which makes 35% add, 45.5% edit
    // and 19.5% delete.
    const how = chance() < 0.35 ? 'add' : chance() < 0.7 ? 'edit' : 'delete';
    const what = kinds[below(kinds.length)] ?? '';
    // The count runs on over all devices, so a token such as B17 belongs to one edit alone and can
    // be told apart later.
    const edit: Edit = { what, how, chance: chance(), token: `${device.name}${++count}` };
    const edited = await device.tell<Edited | undefined>(at, { do: 'edit', edit });
    // Undefined means that nothing was there to change, or that it is a change the story does not
    // follow, such as a mark.
    if (edited) story.tell(edited);
    await note(device, `${moment}: ${how} ${what} ${edit.token}`);
  };

  /** All at once: who is answered next is left to chance. */
  const run = async (all: readonly { device: Device; faults: Faults }[], moment: string) => {
    const outcomes = new Map<string, Outcome>();
    // Starts at -1 so that the first turn counts as 0 and begins the run. From then on the count
    // is the number of the request to be answered.
    const running = all.map(({ device, faults }) => ({ device, faults, requests: -1 }));
    while (running.length) {
      const next = below(running.length);
      const one = running[next];
      if (!one) break;
      const { device, faults } = one;
      const nth = ++one.requests;
      at += below(40);
      if (!nth) device.begin(at, { do: 'run' });
      else {
        const { asks } = device;
        // The listener goes on while the device waits.
        if (moment && chance() < 0.05) await edit(device, `${moment}, meanwhile`);
        const isFaulty = nth === faults.stopAt || nth === faults.cutAt;
        // With `before` a faulty request does not reach the server at all. Without it the server
        // has taken the change and only the answer is lost, so the device has to cope with its own
        // change coming back.
        const reply =
          asks && !(isFaulty && faults.before) ? await server.serve(asks.request) : undefined;
        if (follow && asks)
          console.log(
            `${device.name} ${asks.request.method} ${asks.request.path}${asks.request.search} ${isFaulty ? 'fails' : reply?.status}`,
          );
        // A device that is switched off gets no answer and leaves no outcome; it syncs again in a
        // later run.
        if (nth === faults.stopAt) {
          await device.restart(at);
          await note(device, `${moment}: was switched off`);
          running.splice(next, 1);
          continue;
        }
        device.reply(at, isFaulty ? undefined : reply);
      }
      // No outcome means that the device now waits with its next request, so it stays in the list.
      const outcome = await device.goesOn<Outcome>();
      if (!outcome) continue;
      outcomes.set(device.name, outcome);
      running.splice(next, 1);
      await note(device, `${moment}: synced, ${outcome.error ?? outcome.status}`);
    }
    return outcomes;
  };

  try {
    for (const [i, device] of devices.entries()) {
      // A and B have the key from the start when there is one. The third has it too, unless it is
      // to come late.
      if (withKey && (i < 2 || !keyAt)) device.key = { deviceId: `dev${device.name}` };
      await device.open(at + i);
    }
    at += 60_000;
    for (let round = 0; round < rounds; round++) {
      // One round in five starts without a pause, which makes equal times likely; the others wait
      // from 1 ms up to 20 minutes.
      at += chance() < 0.2 ? 0 : 1 + below(1_200_000);
      if (withKey && keyAt && round === keyAt)
        for (const device of devices.slice(2)) {
          device.key = { deviceId: `dev${device.name}` };
          await device.tell(at, { do: 'key', key: device.key });
        }
      for (const device of devices)
        for (let edits = below(4); edits > 0; edits--) await edit(device, `${round}`);
      at += below(1000);
      // Each device syncs with a chance of one half. It may be none, and then `run` comes back at
      // once.
      const syncing = devices.filter(() => chance() < 0.5);
      await run(
        syncing.map((device) => ({ device, faults: faultsBy(chance, below) })),
        `${round}`,
      );
    }
    // All is quiet: everyone comes home.
    for (let round = 0; round < 3; round++)
      for (const device of devices) {
        at += 1000;
        // The empty moment also stops the edits that happen while a device waits. What C sends in
        // one round reaches A and B in the next, so one round would not do.
        const outcome = (await run([{ device, faults: {} }], '')).get(device.name);
        if (outcome?.status !== 'idle')
          return `${device.name} ends with ${outcome?.error ?? outcome?.status}`;
      }
    const views: DeviceView[] = [];
    for (const device of devices)
      views.push(await device.tell(at, { do: 'view', deviceId: device.key?.deviceId }));
    const [first, ...others] = views;
    if (!first) return 'Nothing to see';
    // Comparing with the first is enough: two that equal A equal each other.
    for (const [i, other] of others.entries()) {
      const difference = firstDifference(first, other);
      if (difference) return `A and ${names[i + 1]} differ: ${difference}`;
    }
    const fault = story.fault(first);
    if (fault) return fault;
    // Comes after the comparison, as it runs the sync once more. `writes` counts the requests that
    // are not GET.
    for (const device of devices)
      if ((await run([{ device, faults: {} }], '')).get(device.name)?.writes)
        return `${device.name} still writes when nothing has changed`;
    return undefined;
  } finally {
    // Runs on an early return or an error too, so that the threads don't outlive the run.
    await Promise.all(devices.map((device) => device.close()));
  }
}

/** The bench's account server, without a line between it and the devices. */
export class Server {
  readonly #users = new Users();
  readonly #user = this.#users.add({ name: 'Ada' });
  readonly #routes: Routes = {
    ...syncRoutes(this.#users, new SyncedAccounts()),
    ...secretRoutes(this.#users, new Map()),
    'GET /api/config': () => ({ json: { edition: 'selfhost' } }),
  };

  signIn(): object {
    // The same user signs in each time, so the devices have sessions of their own on one account.
    return this.#users.signIn(this.#user, true).json as object;
  }

  /**
   * A field with an arrow function, as it is handed to the devices without its server and still
   * needs `this`.
   */
  serve = async ({ method, path, search, headers, body }: Request): Promise<Reply> => {
    const call: Call = {
      method,
      path,
      headers,
      query: new URLSearchParams(search),
      params: {},
      body: Buffer.from(body),
      json: body ? JSON.parse(body) : undefined,
      at: 0,
    };
    // The first route that fits answers, in the order in which they were spread.
    for (const [route, answer] of Object.entries(this.#routes)) {
      const params = matches(route, call);
      if (!params) continue;
      const { status = 200, json } = await answer({ ...call, params });
      return { status, body: json === undefined ? '' : JSON.stringify(json) };
    }
    throw new Error(`The server knows no ${method} ${path}`);
  };
}

function faultsBy(chance: () => number, below: (limit: number) => number): Faults {
  // A draw of 0.1 cuts the line, 0.23 switches the device off and 0.5 does nothing. It strikes at
  // one of the requests 1 to 5, so a shorter sync gets through unharmed.
  const kind = chance();
  const fault = kind < 0.2 ? 'cutAt' : kind < 0.27 ? 'stopAt' : undefined;
  return { ...(fault && { [fault]: 1 + below(5), before: chance() < 0.3 }) };
}
