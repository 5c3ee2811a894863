/*
 * Exercises the show memory from aired line to prompt against the real database module, along with
 * the checks that keep the listener's details out. The helpers say, memory and brief stand for
 * airing a line, reading the list and preparing the next break. Times are counted from one fixed
 * morning, so the limits of hours and days can be tested exactly.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { db, putKv } from '@/core/db';
import { aHost, aPacket, aPlan, aStation, morning } from '../fixture';
import { addressedHostInLine } from '../parse/addressed';
import type { BreakLine, BreakPacket } from '../types';
import { buildShowBrief, showContinuityBlock } from './brief';
import {
  type AiredLine,
  editShowMemory,
  readShowMemory,
  rememberShowLine,
  type ShowMemoryEdit,
} from './memory';
import { isPublicTalk, mentionsListenerDetails } from './publicTalk';
import type { ShowMemoryEntry } from './types';

const minute = 60_000;
const day = 1440 * minute;
const maya = aHost('Maya');
const leo = aHost('Leo');
const nia = aHost('Nia');

/**
 * By default Maya speaks the first line of break "a" with Leo beside her. A test that airs a
 * second line has to change the show or index, or its id repeats and the line is ignored.
 */
const say = (text: string, marks: Partial<BreakLine> = {}, aired: Partial<AiredLine> = {}) => {
  const hostId = marks.hostId ?? 'maya';
  return rememberShowLine({
    station: 'station',
    show: 'a',
    index: 0,
    at: morning,
    cast: [maya, leo],
    line: { hostId, text, ...marks },
    publicTalk: true,
    ...aired,
  });
};
const memory = () => readShowMemory('station');
/**
 * The default time is a minute after the default line, so that line already lies in the past.
 */
const brief = async (now = morning + minute, topic = '', hosts = ['maya', 'leo']) =>
  buildShowBrief(await memory(), hosts, now, topic);

// Without a stored station, updateShowMemory would drop what the tests air.
beforeEach(async () => {
  await db.kv.clear();
  await db.stations.put(aStation());
});

describe('the hosts remember', () => {
  test('a question until it is answered, in this break or a later one', async () => {
    await say('What was your first record?', { showCue: 'ask' });
    expect((await brief()).question).toMatchObject({ kind: 'question', to: 'leo' });

    const asked = await brief();
    const answer = { hostId: 'leo', showCue: 'reply' as const };
    // A thread stays open for less than four hours, or 240 minutes. At 241 the reply comes too
    // late and answers nothing.
    await say('Some polka. Long story.', answer, {
      show: 'b',
      at: morning + 241 * minute,
      brief: asked,
    });
    expect((await memory())[0]?.answeredBy).toBeUndefined();
    // This is a different break from the one that asked, so the question is found through the
    // brief, whose id and text still match.
    await say('Some polka.', answer, { show: 'c', at: morning + 30 * minute, brief: asked });
    expect((await memory())[0]?.answeredBy).toBe('c:0');
    expect((await brief(morning + 31 * minute)).question).toBeUndefined();
  });

  test('a question to nobody, for whoever picks it up', async () => {
    const cast = [maya, leo, nia];
    // With two co-hosts and no name in the line there is no addressee; deferred is what still
    // makes it a question.
    await say('Who here can whistle?', { showCue: 'ask', deferred: true }, { cast });
    const [question] = await memory();
    expect(question).toMatchObject({ kind: 'question' });
    expect(question?.to).toBeUndefined();
    // No reply cue is needed here: answered starts the search, and answersThread picks out the
    // question, which has no addressee to match.
    await say(
      'I can.',
      { hostId: 'nia', answered: true, answersThread: 'a:0' },
      { cast, show: 'b', brief: await brief(morning + minute, '', ['maya', 'leo', 'nia']) },
    );
    expect((await memory())[0]?.answeredBy).toBe('b:0');
  });

  test('on how many days they shared the mic', async () => {
    for (const [i, show] of ['a', 'b', 'c'].entries()) {
      const at = morning + i * day;
      await say('Good song.', {}, { show, at });
      await say(
        'Agreed.',
        { hostId: i % 2 ? 'maya' : 'leo' },
        { show, at, index: 1, cast: [maya, leo] },
      );
      // On the first and third day Leo has already followed Maya, so this line must not count the
      // day again. On the second, Maya spoke both earlier lines, and this one is what makes them a
      // pair.
      await say('Very good.', { hostId: 'leo' }, { show, at, index: 2 });
    }
    // Matching against an array also checks its length, so three days must leave a single pair
    // entry. Its text and quote still come from the first day.
    const pairs = (await memory()).filter(({ sharedDays }) => sharedDays);
    expect(pairs).toMatchObject([
      {
        sharedDays: 3,
        text: 'Leo and Maya shared the mic.',
        quote: 'Maya: Good song. / Leo: Agreed.',
      },
    ]);
  });

  test('what fits the music best, and not twice in a day', async () => {
    await say('I learned drums on paint buckets.', { showCue: 'detail' });
    await say('I love a good harbor song.', { showCue: 'detail' }, { index: 1 });
    // A memory must be from an earlier day, so the brief is built a day later.
    const tomorrow = morning + day;
    const first = await brief(tomorrow, 'Harbor Lights by The Lanterns');
    expect(first.memory?.text).toBe('I love a good harbor song.');
    await say(
      'Another harbor song!',
      { showCue: 'recall' },
      { show: 'b', at: tomorrow, brief: first },
    );
    // The harbor line was used a minute ago and rests for 24 hours, so the drums line comes up
    // although it shares no word with the topic.
    expect((await brief(tomorrow + minute, 'Harbor Lights')).memory?.text).toContain('drums');
  });

  // The cases stop at different guards: listed items, the text check, the public talk flag and the
  // lookup of the station.
  test.each<[string, Parameters<typeof say>]>([
    ['the listener’s list', ['The bill is due.', { items: ['bill'] }]],
    ['sensitive topics', ['My doctor says hi.']],
    ['other talk', ['You have a meeting.', {}, { publicTalk: false }]],
    ['a station that is gone', ['Hello.', {}, { station: 'deleted' }]],
  ])('nothing of %s', async (_, given) => {
    await say(...given);
    // Counts the whole table, so a list written under the deleted station's key would show up as
    // well.
    expect(await db.kv.count()).toBe(0);
  });
});

test('the prompt gets the open question as a quote', async () => {
  await say('What was your first record?', { showCue: 'ask' });
  const block = showContinuityBlock(await brief(), [maya, leo]);
  // Compares the full sentence, which also fixes the order of the JSON keys and the use of names
  // instead of ids.
  expect(block).toContain(
    'Unanswered on this show: {"kind":"question","from":"Maya","to":"Leo","question":"What was your first record?"}. Answer only if still relevant; do not repeat the question.',
  );
});

describe('the listener', () => {
  // Edits happen at the time the lines were aired, so pruning by age removes nothing here.
  const edit = (id: string, operation: ShowMemoryEdit, text?: string) =>
    editShowMemory('station', id, operation, text, morning);

  test('corrects, closes and forgets', async () => {
    await say('What was your first record?', { showCue: 'ask' });
    await say('A polka one.', { hostId: 'leo' }, { index: 1 });
    await edit('a:0', 'correct', ' What was your first tape? ');
    await edit('a:0', 'close');
    expect((await memory()).find(({ id }) => id === 'a:0')).toMatchObject({
      text: 'What was your first tape?',
      quote: 'What was your first record?',
      answeredBy: 'manual',
    });
    // Leo's line also created a pair entry quoting Maya's question. It goes too, because the aired
    // quote survived the correction, and only Leo's own line is left.
    await edit('a:0', 'forget');
    expect((await memory()).map(({ id }) => id)).toEqual(['a:1']);
    // One character over the limit of 500.
    await expect(edit('a:1', 'correct', 'x'.repeat(501))).rejects.toThrow(
      'Use a short, non-sensitive show detail.',
    );
  });

  test('keeps a hundred entries', async () => {
    await say('One more.');
    const [entry] = await memory();
    // Writes a hundred pinned copies straight to the store, which fills the limit; the unpinned
    // a:0 would be number 101.
    const kept = Array.from({ length: 100 }, (_, i) => ({ ...entry, id: `k:${i}`, kept: true }));
    await putKv('show-memory:station', [entry, ...kept] as ShowMemoryEntry[]);
    await expect(edit('a:0', 'keep')).rejects.toThrow('Unpin an older memory first.');
  });
});

// A name counts when the line speaks to its bearer. Being talked about is not enough, a longer
// name such as Leonard is no match, and a line that turns to two hosts yields neither.
test.each([
  ['Leo, what do you say?', 'leo'],
  ['Lovely. “Leo! Wake up.', 'leo'],
  ["Isn't it, Leo?", 'leo'],
  ['I told Leo about it.', undefined],
  ['Leonard, hello.', undefined],
  ['Leo, Nia, hello. Nia, you first.', undefined],
])('"%s" speaks to %s', (text, id) => {
  expect(addressedHostInLine(text, [leo, nia])?.id).toBe(id);
});

/**
 * The empty strings and the mail's absent fields are skipped, which leaves the name and the
 * subject to compare with.
 */
const packet = aPacket({
  listener: { name: 'Al', callMe: '', about: '', interests: [], avoid: [] },
  email: [{ id: 'm', subject: 'Lease for the harbor flat', snippet: '' }] as BreakPacket['email'],
});
// The first line shares lease, harbor and flat with the subject, reaching the three words needed.
// "Al" is caught as a name, since one word is too little for the word count.
test.each([
  ['That lease on the harbor flat!', true],
  ['Morning, Al.', true],
  ['We already love this harbor song.', false],
])('"%s" tells of the listener: %s', (text, tells) => {
  expect(mentionsListenerDetails(text, packet)).toBe(tells);
});

// A fun fact alone is public, but adding weather or a listener's request is enough to rule the
// plan out.
test('public talk is about the show, never about the listener', () => {
  const fact = { segment: 'funFacts' as const, key: 'fact:1' };
  expect(isPublicTalk(aPlan({ items: [fact] }))).toBe(true);
  expect(isPublicTalk(aPlan({ items: [fact, { segment: 'weather', key: 'weather' }] }))).toBe(
    false,
  );
  expect(isPublicTalk(aPlan({ request: { query: 'x' } }))).toBe(false);
});
