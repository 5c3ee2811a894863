import { type ChildProcess, fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { type AccountServer, startAccountServer } from '../account';
import type { BenchUser } from '../users';
import type { DeviceKey, DeviceView, Edit, Edited, Faults, Order, StoredTables } from './orders';

const names = ['A', 'B', 'C'] as const;
/** A device that says nothing for so long is stuck. */
const answerMs = 20_000;
type OrderBody = Order extends infer One ? (One extends Order ? Omit<One, 'at'> : never) : never;

export interface DeviceCode {
  file: string;
  remove(): void;
}

/** The device's code in one file, which starts at once. */
export async function buildDevice(): Promise<DeviceCode> {
  const dir = mkdtempSync(join(tmpdir(), 'tembrel-device-'));
  await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': resolve('.') } },
    ssr: { noExternal: true },
    build: {
      ssr: 'bench/converge/device.ts',
      outDir: dir,
      emptyOutDir: true,
      rolldownOptions: { output: { entryFileNames: 'device.mjs', codeSplitting: false } },
    },
  });
  return { file: join(dir, 'device.mjs'), remove: () => rmSync(dir, { recursive: true }) };
}

/** Numbers between 0 and 1, the same ones for the same seed. */
export function chances(seed: number): () => number {
  let state = seed * 0x9e3779b9;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A device of the account, in a process that may be stopped at any moment. */
class Device {
  key: DeviceKey | undefined;
  #process: ChildProcess | undefined;

  constructor(
    readonly name: string,
    readonly skewMs: number,
    private readonly code: string,
    private readonly server: AccountServer,
    private readonly session: object,
  ) {}

  async open(at: number, stored?: StoredTables): Promise<void> {
    this.#process = fork(this.code, { serialization: 'advanced', silent: false });
    const { session, key, server } = this;
    await this.tell(at, {
      do: 'open',
      url: server.url,
      session,
      ...(stored && { stored }),
      ...(key && { key }),
    });
  }

  /** What it says; a device that stopped meanwhile starts again, and says nothing. */
  async tell<Answer>(at: number, order: OrderBody): Promise<Answer | undefined> {
    const child = this.#process;
    if (!child) throw new Error(`${this.name} is closed`);
    const said = await new Promise<{ answer?: Answer; failed?: string; stopped?: StoredTables }>(
      (done) => {
        const late = setTimeout(() => done({ failed: 'no answer' }), answerMs);
        child.once('message', (said) => {
          clearTimeout(late);
          done(said as object);
        });
        child.send({ ...order, at: at + this.skewMs });
      },
    );
    if (said.failed) throw new Error(`${this.name}, ${order.do}: ${said.failed}`);
    if (!said.stopped) return said.answer;
    this.close();
    await this.open(at, said.stopped);
    return undefined;
  }

  close(): void {
    this.#process?.kill('SIGKILL');
  }
}

/** What became of each edit: who wrote it, and what was written over it by somebody who saw it. */
class Story {
  readonly #replaced = new Map<string, Set<string>>();
  readonly #deleted = new Set<string>();
  readonly #written = new Set<string>();
  readonly #added = new Map<string, Set<string>>();
  readonly #removed = new Map<string, Set<string>>();

  tell({ record, before, after, added, removed }: Edited): void {
    const note = (map: Map<string, Set<string>>, value: string) => {
      map.set(record, (map.get(record) ?? new Set()).add(value));
    };
    if (added) note(this.#added, added);
    if (removed) note(this.#removed, removed);
    if (added || removed) return;
    // A playlist that was deleted here comes back where its songs were changed elsewhere, later.
    // What every device begins with belongs to nobody: the account's stays where they first meet.
    const isOurs = before && /^[ABC]\d+$/.test(before);
    if (isOurs && (after || !record.startsWith('playlists:'))) note(this.#replaced, before);
    if (after) this.#written.add(record);
    else this.#deleted.add(record);
  }

  /** The first thing that was lost, or came back; nothing when all is well. */
  fault({ tokens, members }: DeviceView): string | undefined {
    for (const record of this.#written)
      if (!(record in tokens) && !this.#deleted.has(record))
        return `${record} is gone, and nobody deleted it`;
    for (const [record, token] of Object.entries(tokens))
      if (token && this.#replaced.get(record)?.has(token))
        return `${record} is back at "${token}", which was changed later`;
    for (const [record, songs] of Object.entries(members)) {
      const removed = this.#removed.get(record);
      for (const song of this.#added.get(record) ?? [])
        if (!songs.includes(song) && !removed?.has(song) && `songs:${song}` in tokens)
          return `${record} lost ${song}`;
      const back = songs.find((song) => removed?.has(song) && !this.#added.get(record)?.has(song));
      if (back) return `${record} has ${back} again`;
    }
    return undefined;
  }
}

function firstDifference(a: DeviceView, b: DeviceView): string | undefined {
  for (const part of ['records', 'members'] as const)
    for (const key of new Set([...Object.keys(a[part]), ...Object.keys(b[part])])) {
      const [one, other] = [a, b].map((view) => textOf(view[part][key]));
      if (one !== other) return `${key}\n  ${one}\n  ${other}`;
    }
  return undefined;
}

const textOf = (value: unknown): string =>
  JSON.stringify(value, (_, inner) =>
    inner && typeof inner === 'object' && !Array.isArray(inner)
      ? Object.fromEntries(Object.entries(inner).sort(([x], [y]) => (x < y ? -1 : 1)))
      : inner,
  ) ?? 'nothing';

const kinds = [
  ...['hosts', 'stations', 'brains', 'voices', 'sttProviders', 'playlists', 'memories', 'tracker'],
  ...['profile', 'settings', 'songs', 'songs', 'marks', 'members', 'members', 'members'],
];

/**
 * Three devices of one account change things at random, on bad lines, and meet again. Gives what
 * went wrong: an edit that was lost, records that differ, or a sync that never comes to rest.
 */
export async function converge(
  seed: number,
  rounds: number,
  code: string,
): Promise<string | undefined> {
  const chance = chances(seed);
  const below = (limit: number) => Math.floor(chance() * limit);
  const server = await startAccountServer();
  const user = server.users.add({ name: 'Ada' });
  const devices = names.map((name, i) => {
    // One clock is right, one behind, one ahead; in every other run all are right.
    const skewMs = seed % 2 ? [0, -600_000, 600_000][i] : 0;
    return new Device(name, skewMs ?? 0, code, server, sessionOf(server, user));
  });
  const withKey = seed % 3 > 0;
  /** For so long the last device has no key. */
  const keyAt = seed % 3 === 2 ? Math.floor(rounds / 2) : 0;
  const story = new Story();
  let at = Date.UTC(2026, 0, 1);
  let count = 0;
  try {
    for (const [i, device] of devices.entries()) {
      if (withKey && (i < 2 || !keyAt)) device.key = { deviceId: `dev${device.name}` };
      await device.open(at + i);
    }
    at += 60_000;
    for (let round = 0; round < rounds; round++) {
      at += chance() < 0.2 ? 0 : 1 + below(1_200_000);
      if (withKey && keyAt && round === keyAt)
        for (const device of devices.slice(2)) {
          device.key = { deviceId: `dev${device.name}` };
          await device.tell(at, { do: 'key', key: device.key });
        }
      for (const device of devices)
        for (let edits = below(4); edits > 0; edits--) {
          const how = chance() < 0.35 ? 'add' : chance() < 0.7 ? 'edit' : 'delete';
          const what = kinds[below(kinds.length)] ?? '';
          const edit: Edit = { what, how, chance: chance(), token: `${device.name}${++count}` };
          const edited = await device.tell<Edited>(at, { do: 'edit', edit });
          if (edited) story.tell(edited);
        }
      at += below(1000);
      const syncing = devices.filter(() => chance() < 0.5);
      const given = syncing.map(() => faultsBy(chance, below));
      await Promise.all(
        syncing.map((device, i) => device.tell(at, { do: 'run', faults: given[i] ?? {} })),
      );
    }
    // All is quiet: everyone comes home.
    for (let round = 0; round < 3; round++)
      for (const device of devices) {
        at += 1000;
        const run = await device.tell<{ status: string; error?: string }>(at, {
          do: 'run',
          faults: {},
        });
        if (run?.status !== 'idle') return `${device.name} ends with ${run?.error ?? run?.status}`;
      }
    const views: DeviceView[] = [];
    for (const device of devices) {
      const view = await device.tell<DeviceView>(at, {
        do: 'view',
        deviceId: device.key?.deviceId,
      });
      if (view) views.push(view);
    }
    const [first, ...others] = views;
    if (!first) return 'Nothing to see';
    for (const [i, other] of others.entries()) {
      const difference = firstDifference(first, other);
      if (difference) return `A and ${names[i + 1]} differ: ${difference}`;
    }
    const fault = story.fault(first);
    if (fault) return fault;
    for (const device of devices) {
      const run = await device.tell<{ writes: number }>(at, { do: 'run', faults: {} });
      if (run?.writes) return `${device.name} still writes when nothing has changed`;
    }
    return undefined;
  } finally {
    for (const device of devices) device.close();
    await server.stop();
  }
}

function sessionOf(server: AccountServer, user: BenchUser): object {
  const { json } = server.users.signIn(user, true);
  return json as object;
}

function faultsBy(chance: () => number, below: (limit: number) => number): Faults {
  const delays = chance() < 0.5 ? [below(12), below(12), below(12)] : [];
  const kind = chance();
  const fault = kind < 0.2 ? 'cutAt' : kind < 0.27 ? 'stopAt' : undefined;
  return { delays, ...(fault && { [fault]: 1 + below(5), before: chance() < 0.3 }) };
}
