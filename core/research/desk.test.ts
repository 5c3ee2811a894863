/*
 * Runs the research desk, the dossier store, the daily limit and the inbox answers against a local
 * model server and a database emptied before each test. Desks work on in the background after
 * `schedule` returns, so tests wait for a status instead of a fixed time. Work left over from one
 * test can reach into the next, and the busy flag is shared, so it must be released by the test
 * that sets it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import { db, putKv, saveBrain, saveHost, saveStation, seedHosts, seedStation } from '@/core/db';
import type { Headline, InboxItem } from '@/core/headsup';
import { dayKey } from '@/core/text';
import { type DeskPacket, ResearchDesk } from './desk';
import { allDossiers, dossiersForPacket, latestDossiers, saveDossier } from './dossiers';
import { holdQuestions, inboxAnswers, saveInboxAnswer } from './inboxAnswers';
import { setStationBusy, takeResearchRun } from './pace';
import type { CallInAnswer, Dossier } from './types';

let models: ModelServer;
beforeEach(async () => {
  models = await startModelServer();
  // Clearing has to finish before the brain and host are saved, or it could remove them again.
  await Promise.all(db.tables.map((table) => table.clear()));
  const { id } = await saveBrain(brainAt(models.url));
  // One host with a brain is enough, since questions go to the first host who has one.
  const [maya] = seedHosts;
  if (maya) await saveHost({ ...maya, brainId: id });
});
afterEach(() => models.stop());

const station = () => saveStation({ ...seedStation, hostIds: seedHosts.map(({ id }) => id) });
const headline = (n: number): Headline => ({
  id: `news:${n}`,
  title: `Story ${n}`,
  source: 'Daily',
  url: `https://d.example/${n}`,
});
/**
 * `more` replaces whole fields: passing `news` drops the default headline.
 */
const packet = (more: Partial<DeskPacket> = {}): DeskPacket => ({
  news: [headline(1)],
  recentBreaks: [],
  ...more,
});
const day = 24 * 60 * 60_000;

test('researches one new item after the other, and leaves failed ones for later', async () => {
  const desk = new ResearchDesk();
  // The first reply lacks `about`, so it counts as no dossier; the second is meant for the next
  // item.
  models.next('{"who": ["Ana"]}', '{"about": "A bridge opened."}');
  await desk.schedule(await station(), packet());
  // The item is taken off the queue before `schedule` returns, so it shows as running with nothing
  // queued. The text is the item's key, an "@" and its version, which are the same for this
  // headline.
  expect(desk.status()).toMatchObject({ running: 'news:1@news:1', queued: 0 });
  await vi.waitFor(() => expect(desk.status().running).toBeUndefined());
  expect(desk.status()).toMatchObject({
    done: 0,
    lastError: 'The brain did not write a dossier',
  });

  // Story 1 failed moments ago and is still within its half hour of rest, so just Story 2 is taken
  // up.
  await desk.schedule(await station(), packet({ news: [headline(1), headline(2)] }));
  await vi.waitFor(() => expect(desk.status().done).toBe(1));
  expect(await allDossiers()).toMatchObject([
    { key: 'news:2', about: 'A bridge opened.', by: 'ai', hostName: seedHosts[0]?.name },
  ]);
  // Story 2 is stored by now, so nothing is queued and the count of chats stays at two.
  await desk.schedule(await station(), packet({ news: [headline(2)] }));
  expect(desk.status()).toMatchObject({ queued: 0, running: undefined });
  expect(models.chats).toHaveLength(2);
});

test('keeps the twelve most pressing items, and waits while a break is written', async () => {
  const now = Date.now();
  // Fifteen events, one an hour. Twelve are kept and the soonest starts at once, which leaves
  // eleven in the queue.
  const calendar = Array.from({ length: 15 }, (_, i) => ({
    id: `e${i}`,
    title: `Event ${i}`,
    start: now + (i + 1) * 60 * 60_000,
    source: 'ics' as const,
  }));
  // Set before scheduling: the first item then counts as running but waits, so the model receives
  // no chat.
  setStationBusy(true);
  const desk = new ResearchDesk();
  await desk.schedule(await station(), packet({ calendar, news: [] }));
  expect(desk.status()).toMatchObject({ running: expect.stringContaining('e0@'), queued: 11 });
  expect(models.chats).toHaveLength(0);
  // Lets the waiting item go on; left set, it would hold up the tests that follow.
  setStationBusy(false);
});

test('stops at 60 researches a day', async () => {
  // One run is left for today. Of two calls made at the same time just one may get it, so reading
  // and raising the count must not interleave. The next day starts over.
  const count = { day: dayKey(Date.now()), n: 59 };
  await putKv('agent:research:count', count);
  expect(await Promise.all([takeResearchRun(), takeResearchRun()])).toEqual([true, false]);
  expect(await takeResearchRun(Date.now() + day)).toBe(true);
});

test('keeps a dossier of every version, for a week', async () => {
  const now = Date.now();
  // `about` repeats the version, so the checks can tell which dossier came back.
  const dossier = (version: string, at: number): Dossier => ({
    key: 'news:1',
    version,
    kind: 'news',
    title: 'Story',
    about: version,
    sources: [],
    by: 'ai',
    at,
  });
  // Eight days old and therefore past the week, so it must be missing from the list below.
  await saveDossier(dossier('old', now - 8 * day), now - 8 * day);
  await saveDossier(dossier('news:1', now - 1_000), now);
  await saveDossier(dossier('newer', now), now);
  expect((await allDossiers()).map(({ version }) => version)).toEqual(['newer', 'news:1']);
  // Here the newest dossier wins, whatever its version.
  expect((await latestDossiers(['news:1'])).get('news:1')?.version).toBe('newer');
  // Here the version has to fit the packet's headline, so "news:1" is chosen although "newer" was
  // saved later. Story 2 has no dossier and gets a scripted one.
  expect(await dossiersForPacket({ news: [headline(1), headline(2)] })).toMatchObject([
    { about: 'news:1' },
    { about: 'Daily headline: Story 2.', by: 'scripted' },
  ]);
});

test("answers an AI app's question before the hosts take it up", async () => {
  const now = Date.now();
  const note = (id: string, text: string, age = 0): InboxItem => ({
    id,
    kind: 'note',
    text,
    createdAt: now - age,
  });
  // A fresh question is held back, a plain statement is not, and a question four minutes old is
  // let through unanswered.
  const inbox = [
    note('asked', 'What is the bridge story about?'),
    note('told', 'Milk is out'),
    note('old', 'Who won?', 4 * 60_000),
  ];
  const held = await holdQuestions(inbox, now);
  expect(held.inbox?.map(({ id }) => id)).toEqual(['told', 'old']);

  models.usually('It opened today.');
  await new ResearchDesk().answerInbox(await station(), packet({ inbox: inbox.slice(0, 1) }));
  // With its answer saved, the question is released along with the others.
  const { inbox: free, answers } = await holdQuestions(inbox, now);
  expect(free).toHaveLength(3);
  expect(answers.asked).toMatchObject({ answer: 'It opened today.', by: 'ai' });

  const desk = new ResearchDesk();
  const two = packet({ inbox: [note('one', 'Who won?'), note('two', 'Who lost?')] });
  // Both calls overlap on one desk, and the second must leave alone the questions that the first
  // has claimed.
  await Promise.all([
    desk.answerInbox(await station(), two),
    desk.answerInbox(await station(), two),
  ]);
  // The desks of other tests may still be at work.
  const asked = models.chats.filter(({ last }) => last.includes('THE LISTENER ASKED'));
  // One chat for the earlier question and one each for the two new ones.
  expect(asked).toHaveLength(3);

  // A hundred newer answers fill the store, which pushes out the oldest, among them "asked".
  for (let i = 0; i < 100; i++) await saveInboxAnswer(`more-${i}`, {} as CallInAnswer);
  expect(Object.keys(await inboxAnswers())).toHaveLength(100);
  expect(await inboxAnswers()).not.toHaveProperty('asked');
});
