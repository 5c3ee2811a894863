import { expect, it, vi } from 'vitest';
import { createEmitter } from '@/core/flow';
import { base64Decode, type DesktopRemote, type RemotePlugin } from '@/core/platform';
import { concatBytes, randomBytes } from '@/core/text';
import { desktopSongBridge, nativeSongBridge } from './songBridges';
import type { SongReader } from './types';

const song = randomBytes(50_000);
const ask = { req: 'r1', song: 'kitchen/s1', start: 0 };

interface ShellEvents {
  request: typeof ask;
  consumed: { req: string; bytes: number };
  cancel: { req: string };
}

/** Both shells' players, as the page knows them; each notes what it is given. */
function shells() {
  const events = createEmitter<ShellEvents>();
  const told: string[] = [];
  const parts: Uint8Array[] = [];
  let taken = true;
  const note = (word: string) => {
    told.push(word);
    return { ok: taken };
  };
  const phone = {
    addListener: async (name: keyof ShellEvents, handler: () => void) => ({
      remove: events.on(name, handler),
    }),
    head: async ({ total }: { total: number }) => note(`head ${total}`),
    async chunk({ data }: { data: string }) {
      parts.push(base64Decode(data));
      return { ok: taken };
    },
    end: async () => void note('end'),
    fail: async ({ code, message }: { code: string; message: string }) =>
      void note(`${code}: ${message}`),
  } as unknown as RemotePlugin;
  const desktop: DesktopRemote = {
    onRequest: (handler) => events.on('request', handler),
    onConsumed: (handler) => events.on('consumed', handler),
    onCancel: (handler) => events.on('cancel', handler),
    head: (_, { total }) => void note(`head ${total}`),
    chunk: (_, bytes) => void parts.push(bytes),
    end: () => void note('end'),
    fail: (_, code, message) => void note(`${code}: ${message}`),
  };
  const letGo = () => {
    taken = false;
  };
  return { events, told, bytes: () => concatBytes(...parts), phone, desktop, letGo };
}

const start = (kind: 'phone' | 'desktop', shell: ReturnType<typeof shells>, read: SongReader) =>
  kind === 'phone' ? nativeSongBridge(read, shell.phone) : desktopSongBridge(read, shell.desktop);

it.each(['phone', 'desktop'] as const)(
  'the player of the %s gets songs at its pace',
  async (kind) => {
    const shell = shells();
    const { events, told, bytes } = shell;
    const taken = vi.fn();
    let stopped = false;
    // The name of the song picks the course: 'broken' throws before a head, 'long' never ends by
    // itself, and another name is read to its end.
    const stop = start(kind, shell, async ({ song: ref }, answer, signal) => {
      if (ref === 'broken') throw new Error('No such thing');
      answer.onConsumed?.(taken);
      await answer.head({ total: song.length, start: 0, end: song.length - 1, mime: 'audio/mpeg' });
      await answer.chunk(song);
      if (ref !== 'long') return answer.end();
      signal.addEventListener('abort', () => (stopped = true));
      await new Promise(() => {});
    });
    await Promise.resolve();
    events.emit('request', ask);
    // No wait is needed before this: the bridge calls the reader within the request event, and the
    // reader sets its listener before its first await.
    events.emit('consumed', { req: 'r1', bytes: 7 });
    await vi.waitFor(() => expect(told).toEqual([`head ${song.length}`, 'end']));
    expect([Buffer.compare(bytes(), song), taken.mock.calls]).toEqual([0, [[7]]]);

    events.emit('request', { ...ask, song: 'broken' });
    await vi.waitFor(() => expect(told.at(-1)).toBe('read_failed: No such thing'));
    events.emit('request', { ...ask, song: 'long' });
    // The four notes are the first song's head and end, the failure of 'broken' and the head of
    // 'long'.
    await vi.waitFor(() => expect(told).toHaveLength(4));
    // The head is noted before the reader has got through its chunk and set its abort listener; a
    // timer lets those steps finish.
    await new Promise((resolve) => setTimeout(resolve));
    events.emit('cancel', { req: 'r1' });
    expect(stopped).toBe(true);

    stop?.();
    // The phone's listeners are removed through promises, so the removal needs a turn before the
    // next request is sent.
    await new Promise((resolve) => setTimeout(resolve));
    events.emit('request', ask);
    expect(told).toHaveLength(4);
  },
);

it('a phone that lets go of a song costs the other device no more of it', async () => {
  const shell = shells();
  shell.letGo();
  const outcome = vi.fn();
  nativeSongBridge(async (_, answer, signal) => {
    await answer.head({ total: 1, start: 0, end: 0, mime: '' });
    // The refused head must have aborted the signal by the time the reader's await returns;
    // otherwise the reader would go on to fetch the song.
    outcome(signal.aborted);
  }, shell.phone);
  shell.events.emit('request', ask);
  await vi.waitFor(() => expect(outcome).toHaveBeenCalledWith(true));
});
