/*
 * Runs the chat against a model server and the database, so that turns, streaming, saving and the
 * exchange between tabs are tested together. Before each test the tables are emptied and refilled
 * with one brain, one host and one station. A tab is a HostChat of its own, and tabs learn of each
 * other's messages through the saved thread. The tests send messages, mostly with scripted
 * answers, and then read the state or what was saved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import { db, getKv, putKv, saveSettings } from '@/core/db';
import { sleep } from '@/core/flow';
import type { Director } from '@/core/radio';
import { aHost, aStation } from '@/core/radio/fixture';
import type { ChatThread } from './chatThread';
import { HostChat } from './hostChat';
import type { OnAir } from './station';

let models: ModelServer;
beforeEach(async () => {
  models = await startModelServer();
  await Promise.all([db.kv.clear(), db.hosts.clear(), db.brains.clear(), db.stations.clear()]);
  await db.brains.put(brainAt(models.url));
  await db.hosts.put(aHost('Maya', { brainId: 'brain-bench' }));
  const station = aStation({ hostIds: ['maya'] });
  await db.stations.put(station);
  await saveSettings({ activeStationId: station.id });
});
afterEach(() => models.stop());

/** A tab of the browser, with nothing on air. */
function tab(): HostChat {
  const radio = { state: { onAir: false }, musicHooks: () => undefined } as unknown as Director;
  return new HostChat({ radio, player: { state: {} } } as unknown as OnAir);
}

const texts = ({ state }: HostChat) => state.messages.map(({ text }) => text);
const asked = () => models.chats.filter(({ last }) => last.includes('JUST WROTE'));

test('messages are answered in their order, each with what was answered before', async () => {
  const chat = tab();
  models.usually(({ last }) => `Answer to ${/JUST WROTE: "(.*)"/.exec(last)?.[1]}.`);
  await Promise.all(['one', 'two', 'three'].map((text) => chat.send(text)));
  expect(texts(chat).filter((text) => text.startsWith('Answer'))).toEqual([
    'Answer to one.',
    'Answer to two.',
    'Answer to three.',
  ]);
  // All three messages were sent at once, but those still waiting for their turn are kept out of
  // the history: the second prompt holds the first exchange and no word of "three".
  const so = asked().map(({ last }) => /THE CHAT SO FAR:\n(.*?)\n\n/s.exec(last)?.[1]);
  expect(so).toEqual([
    '(it just started)',
    'Listener: one\nMaya: Answer to one.',
    'Listener: one\nMaya: Answer to one.\nListener: two\nMaya: Answer to two.',
  ]);
  // The chat was never opened, so each one-line answer adds 1 to the unread count.
  expect(chat.state).toMatchObject({ busy: false, live: undefined, unread: 3 });
});

test('a stopped answer keeps what was written, and the next message has its turn', async () => {
  const chat = tab();
  models.usually(({ last }) =>
    last.includes('"one"')
      ? {
          headers: { 'Content-Type': 'text/event-stream' },
          stream: (async function* () {
            yield `data: ${JSON.stringify({ choices: [{ delta: { content: 'Once upon a' } }] })}\n\n`;
            // Holds the stream open, so that the reply is still pending when it is stopped.
            await sleep(5_000);
          })(),
        }
      : 'Sure.',
  );
  const sent = [chat.send('one'), chat.send('go on')];
  // Stopping keeps the live text as the message, so the first piece must have arrived by then.
  await vi.waitFor(() => expect(chat.state.live?.text).toBe('Once upon a'));
  chat.stop();
  await Promise.all(sent);
  // An answer takes the time of its question, so the stopped one sorts before "go on", although
  // that was already in the list when the reply began.
  expect(texts(chat)).toEqual(['one', 'Once upon a', 'go on', 'Sure.']);
  expect(chat.state.messages[1]).toMatchObject({ notice: 'Stopped.', pending: undefined });
});

test('two tabs keep one thread, and empty it together', async () => {
  const [here, there] = [tab(), tab()];
  await Promise.all([here.load(), there.load()]);
  models.usually('Hello.');
  await Promise.all([here.send('from here'), there.send('from there')]);
  // arrayContaining doesn't count duplicates, so one "Hello." would satisfy both; the length of 4
  // in the new tab below settles the number.
  const all = expect.arrayContaining(['from here', 'from there', 'Hello.', 'Hello.']);
  await vi.waitFor(() => {
    expect(texts(here)).toEqual(all);
    expect(texts(there)).toEqual(all);
  });
  await here.setOnAir(true);
  await vi.waitFor(() => expect(there.state.onAir).toBe(true));
  const anew = tab();
  await anew.load();
  expect(texts(anew)).toHaveLength(4);
  await here.clear();
  await vi.waitFor(() => expect(texts(there)).toEqual([]));
  await there.send('again');
  // The saved clearedAt drops what the other tab still held from before, which leaves "again" and
  // its answer.
  expect((await getKv<ChatThread>('chat:thread'))?.value.messages).toHaveLength(2);
});

// A thread is kept for 12 hours, so 11 passes and 13 does not. A clearedAt ahead of the clock
// counts as 0; otherwise it would hide whatever is written until that time comes.
test.each([
  ['11 hours ago', { at: Date.now() - 11 * 3_600_000 }, 1],
  ['13 hours ago', { at: Date.now() - 13 * 3_600_000 }, 0],
  ['by something else', { at: Date.now(), messages: 'none' }, 0],
  [
    'by another version',
    { at: Date.now(), messages: [{ id: 'a', at: Date.now(), text: 'hi', remembered: {} }] },
    0,
  ],
  ['with a clock that was put back', { at: Date.now(), clearedAt: Date.now() + 9e9 }, 1],
])('a thread saved %s', async (_, saved, count) => {
  const message = { id: 'a', who: 'you', text: 'hi', at: saved.at };
  // The row's fields are spread last, so they can replace the messages. Of the two default ones
  // the pending one is dropped on loading, which is why a readable thread gives 1.
  await putKv('chat:thread', { messages: [message, { ...message, pending: true }], ...saved });
  const chat = tab();
  await chat.load();
  expect(texts(chat)).toHaveLength(count);
  await chat.send('new');
  expect(texts(chat)).toHaveLength(count + 2);
});

test('without a station the message stays, and says what is missing', async () => {
  await db.stations.clear();
  const chat = tab();
  await chat.send('hi');
  // The error reaches the message that was pending for the answer, so its text stays empty. The
  // notice drops the error's own full stop before it closes the bracket.
  expect(chat.state.messages).toMatchObject([
    { text: 'hi' },
    {
      text: '',
      notice: "Your hosts' AI did not answer (Pick a station first, then message its hosts).",
    },
  ]);
});
