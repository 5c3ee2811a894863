/*
 * Puts questions to answerQuestion and checks which path replied: the rules, the hosts' memory or
 * a brain. Model and account servers run locally and start afresh for each test, with the clock's
 * date pinned to `now`. The helper `ask` passes no brains, so a test stays on the scripted path
 * unless it spreads in `withBrain()`. Replies queued on the model server must be in place before
 * the question is asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import { brainsPorts } from '@/core/brains';
import { db, defaultSettings, seedHosts } from '@/core/db';
import type { CalendarEvent } from '@/core/headsup';
import { addCard } from '@/core/memory';
import { serverClient } from '@/core/server';
import { answerQuestion, type QuestionOptions } from './answer';
import { runLookup } from './runLookup';

/**
 * Months count from zero, so this is 6 March 2026 at 10:00 local time. The review starts two hours
 * later, which is where the expected "at noon" comes from.
 */
const now = new Date(2026, 2, 6, 10).getTime();
const hour = 60 * 60_000;

const review: CalendarEvent = {
  id: 'ics:abc:1',
  title: 'Budget review',
  start: now + 2 * hour,
  source: 'ics',
  description: 'We close the books.',
  attendees: [
    { name: 'Ana', status: 'accepted' },
    { name: 'Ben', status: 'tentative' },
  ],
};
/**
 * The break's topics tie items to what was aired: a key splits at its first colon, so
 * "calendar:ics:abc:1" finds the event "ics:abc:1", while "time" has no colon and names no item.
 */
const packet: QuestionOptions['packet'] = {
  calendar: [review],
  email: [
    {
      id: 'm1',
      from: 'Ana Diaz <ana@a.example>',
      subject: 'Lunch on Friday',
      body: 'Shall we eat at noon? I pay.',
      at: now,
      important: true,
    },
  ],
  news: [{ id: 'news:1', title: 'Bridge opens', source: 'Daily', url: 'https://d.example/1' }],
  recentBreaks: [
    {
      id: 'b1',
      stationId: 's',
      at: now,
      topics: ['time', 'news:1', 'calendar:ics:abc:1'],
      lines: [{ hostId: 'h', text: 'The bridge is open at last.' }],
      createdAt: now,
      updatedAt: now,
    },
  ],
};

let models: ModelServer;
let account: AccountServer;
beforeEach(async () => {
  // Fakes the date alone; timers stay real, so the requests to the local servers can still run and
  // time out.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  models = await startModelServer();
  account = await startAccountServer();
  brainsPorts.runLookup = runLookup;
  // Wipes the database but lets the next query open a new one, so a card saved by one test is not
  // remembered in another.
  await db.delete({ disableAutoOpen: false });
});
afterEach(async () => {
  vi.useRealTimers();
  // The client is shared by the tests, so the session set for the article test has to be taken
  // back here.
  serverClient.configure({ baseUrl: '', session: undefined });
  await Promise.all([models.stop(), account.stop()]);
});

/**
 * The brain id must equal the key in `withBrain`, as a host answers only when the map holds its
 * brain.
 */
const hosts = seedHosts.slice(0, 1).map((host) => ({
  ...host,
  brainId: 'brain-bench',
  createdAt: now,
  updatedAt: now,
}));
const ask = (said: string, more: Partial<QuestionOptions> = {}) =>
  answerQuestion({
    said,
    packet,
    hosts,
    brains: new Map(),
    settings: defaultSettings(now),
    ...more,
  });
/**
 * Built on each call, because the model server and its address do not exist until beforeEach has
 * run.
 */
const withBrain = () => ({ brains: new Map([['brain-bench', brainAt(models.url)]]) });

// The last column is `found`, which may be false although the reply names an item: a missing video
// link or a bare headline does not count as an answer.
test.each([
  [
    'Who is coming to the budget review?',
    'For Budget review: Ana (said yes), Ben (said maybe).',
    true,
  ],
  ['When is the budget meeting?', 'Budget review at noon.', true],
  ['What is the budget call about?', 'Budget review: We close the books.', true],
  ['What do I have today?', 'You have Budget review', true],
  ['Who are you?', "I couldn't find anything about that", false],
  ['What do you know about me?', "I couldn't find anything about that", false],
  ['Does the review have a Zoom link?', 'Budget review has no video call link', false],
  ['What did Ana say about lunch?', 'Ana Diaz wrote: Shall we eat at noon? I pay.', true],
  ['Tell me more about that story', 'All I have is the headline: Bridge opens.', false],
])('answers by rules: %s', async (said, answer, found) => {
  const reply = await ask(said);
  expect(reply?.answer).toContain(answer);
  expect(reply).toMatchObject({ found, by: 'scripted', lookups: 0 });
});

test('small words name nothing, and "that" means what was heard', async () => {
  // This title shares no more than "the" with the first question, so it must not win over the
  // bridge headline. Without breaks nothing was aired, which leaves the "that" of the second
  // question pointing at nothing.
  const calendar = [{ ...review, title: 'Feed the baby' }];
  const quiet = { packet: { ...packet, calendar, recentBreaks: [] } };
  expect((await ask('Tell me more about the bridge', quiet))?.answer).toContain('Bridge opens');
  expect((await ask('Why is that?', quiet))?.answer).toContain("couldn't find anything");
});

test('answers from memory what no item tells, and nothing that is no question', async () => {
  await addCard({ text: 'Your sister lives in Oslo', kind: 'people', source: 'you' }, now);
  // Without calendar, email and news there are no items to match, so the answer can come from the
  // saved card alone.
  const empty = { packet: { recentBreaks: [] } };
  expect(await ask('Where does my sister live?', empty)).toMatchObject({
    answer: 'You told me: Your sister lives in Oslo.',
    sources: ['What your hosts remember'],
  });
  expect(await ask('Who won?', empty)).toMatchObject({ found: false });
  // A request that is no question gives undefined, unlike a question without an answer, which
  // gives `found: false`.
  expect(await ask('Play something upbeat')).toBeUndefined();
});

test('reads the article before the brain answers', async () => {
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
  account.add({
    'GET /api/agent/status': () => ({ json: { tools: { links: true } } }),
    'POST /api/agent/tool': ({ json }) => ({
      json: {
        result: { text: `Read ${(json as { args: { url: string } }).args.url.split('/').at(-1)}` },
        what: 'It',
      },
    }),
  });
  // Counts how often the caller is told of a lookup; one reading ahead must give one call.
  const onLookup = vi.fn();
  // The run of blanks checks that the model's whitespace is folded before the answer is returned.
  models.next('It has   two lanes.');
  const reply = await ask('Tell me more about the bridge story', { ...withBrain(), onLookup });
  expect(reply).toMatchObject({
    answer: 'It has two lanes.',
    by: 'ai',
    found: true,
    sources: ['News article: Bridge opens'],
    lookups: 1,
  });
  expect(onLookup).toHaveBeenCalledOnce();
  // The server echoes the last part of the URL it was sent, so "Read 1" proves that the headline's
  // own address was fetched and its text reached the prompt.
  expect(models.chats[0]?.last).toContain('The article says: Read 1');
  // With the article already in the prompt, the brain must not be offered a tool to open it again.
  expect(models.chats[0]?.tools).not.toContain('open_link');
});

test('falls back to the rules when the brain fails, but not when the caller hangs up', async () => {
  const said = 'Who is coming to the budget review?';
  // Two replies for two questions: the first, with its curly apostrophe, is a valid AI answer that
  // found nothing, and the second is a server error that brings back the rules' answer.
  models.next('I couldn’t find that.', () => ({ status: 500 }));
  expect(await ask(said, withBrain())).toMatchObject({ by: 'ai', found: false });
  expect(await ask(said, withBrain())).toMatchObject({ by: 'scripted', found: true });
  // Aborted before asking. The brain is needed here, since without one the scripted answer returns
  // before the signal matters.
  const call = new AbortController();
  call.abort();
  await expect(ask(said, { ...withBrain(), signal: call.signal })).rejects.toThrow('abort');
});
