/*
 * Runs the heads-up notes and the judgement of urgent mails against a local model server with
 * scripted answers. Each test gets a new server, empty tables and seed hosts that all use one
 * brain at that server. Queued answers are used up in order, so the order of the calls decides
 * which reply each one gets.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type ModelServer, startModelServer } from '@/bench/models';
import { db, saveBrain, saveHost, seedHosts } from '@/core/db';
import { enrichHeadsUp } from './hostNote';
import { makeHeadsUp } from './store';
import { urgentJudge } from './urgentMail';

let models: ModelServer;
beforeEach(async () => {
  models = await startModelServer();
  await Promise.all(db.tables.map((table) => table.clear()));
  // The brain is saved before the hosts, since they refer to it by its id.
  const { id } = await saveBrain(brainAt(models.url));
  for (const host of seedHosts) await saveHost({ ...host, brainId: id });
});
afterEach(() => models.stop());

const station = { hostIds: seedHosts.map(({ id }) => id) };
const moved = makeHeadsUp({
  id: 'x',
  kind: 'moved',
  title: 'Budget review',
  fact: '"Budget review" moved from 3 PM to 4 PM.',
  why: 'Moved',
  major: true,
  at: Date.now(),
  eventId: 'e',
  source: 'The room is taken.',
});

it("a host tells a change in their own words, but never what can't be said", async () => {
  const answer = (say: string) =>
    JSON.stringify({ done: { say, note: 'Moved – the room is taken.' } });
  // The first line only needs its opening put right. The second holds four digits in a row, so the
  // line is lost but the note stays. The third call fails and leaves the plain note.
  models.next(
    answer('quick heads up, budget review is at 4 PM now'),
    answer('Quick heads-up: call 5550 about the budget review.'),
    () => ({ status: 500 }),
  );
  const note = 'Moved, the room is taken.';
  expect(await enrichHeadsUp(moved, station)).toEqual({
    note,
    say: 'Quick heads-up: budget review is at 4 PM now',
  });
  expect(models.chats[0]?.last).toContain("THE CALENDAR'S NOTICE SAYS: The room is taken.");
  expect(await enrichHeadsUp(moved, station)).toEqual({ note });
  expect(await enrichHeadsUp(moved, station)).toEqual({
    note: `${moved.fact} The notice says: The room is taken.`,
  });
});

it('a brain has the last word on an urgent mail, if it says one', async () => {
  const mail = { id: 'm', from: 'Ana <a@x.example>', subject: 'Urgent: call me today', at: 0 };
  // Only the first answer has a true or false verdict; after prose or "maybe" the mail stays
  // urgent.
  models.next('{"urgent": false, "why": "an offer"}', 'I cannot say.', '{"urgent": "maybe"}');
  const judge = () => urgentJudge(mail, [], station);
  expect(await judge()).toMatchObject({ urgent: false, why: expect.stringContaining('an offer') });
  expect(await judge()).toMatchObject({ urgent: true });
  expect(await judge()).toMatchObject({ urgent: true });
  expect((await urgentJudge({ ...mail, bulk: true }, [], station)).urgent).toBe(false);
  // Four judgements but three chats: the bulk mail is settled without asking the brain.
  expect(models.chats).toHaveLength(3);
});
