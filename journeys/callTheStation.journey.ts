/*
 * Phones the station in a browser with a simulated microphone and a model server that hears,
 * thinks and speaks on command. onAir starts the radio with one long song and returns call, which
 * opens a call and waits until the host listens. Song and host voice have tones of their own, so
 * the recording shows which of them sounded. A mark taken first limits a check to what came after
 * it.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { voiceHz } from '../bench/models';
import { toneCurve } from '../bench/sound';
import { answerMicrophone, liveMicrophones, say } from '../bench/speak';
import { modelServer } from './open';
import { goOnAir, openRadio, storedBreaks } from './radio';
import { studio, studioVoices } from './studio';

const songHz = 880;
const mayaHz = voiceHz(studioVoices[0] ?? '');

/** A station on air whose hosts hear, think and speak on the bench's model server. */
async function onAir() {
  const server = await modelServer();
  const { records } = studio(server);
  const den = { id: 'den', name: 'Den', kind: 'openai-compatible', baseUrl: `${server.url}/v1` };
  const app = await openRadio(
    { 'Harbor Lights': { hz: songHz, seconds: 300 } },
    {
      records: {
        ...records,
        sttProviders: [{ ...den, model: '', transport: 'device' }],
        // A headless browser has a recognizer that hears nothing.
        kv: [{ id: 'stt:ears', value: den.id }],
      },
    },
  );
  await goOnAir(app.page);
  const call = async () => {
    await app.page.getByRole('button', { name: 'Call the station' }).first().click();
    await theHostListens(app.page);
  };
  return { ...app, server, call };
}

const theHostListens = (page: Page) =>
  page.getByText('Listening', { exact: true }).waitFor({ timeout: 30_000 });

const writeToHost = async (page: Page, words: string) => {
  await page.getByLabel('Type to the host').fill(words);
  await page.getByRole('button', { name: 'Send' }).click();
};

test('the listener calls, cuts in and hangs up, and the song goes on', async () => {
  const { page, server, heard, mark, call, errors } = await onAir();
  // Below 0.02 at its loudest point since the mark, the song's tone counts as silent.
  const quietSong = async (since: number) =>
    Math.max(...toneCurve(await heard(since), songHz)) < 0.02;
  await call();
  const inCall = await mark();
  // Eight repeats make the host talk long enough to be interrupted.
  const story = `Well, ${'the sea, the wind and the sand. '.repeat(8)}`;
  // What the server will hear and answer is set before say, which only then starts the exchange.
  server.hears('what is on today');
  server.usually(story);
  await say(page);
  await page.getByText(/^Well, the sea/).waitFor();

  server.hears('stop, something else');
  server.usually('Sure, what else?');
  await say(page);
  await page.getByText('Sure, what else?').waitFor();
  // The interrupting words must have reached the model as the newest thing said.
  expect(server.chats.at(-1)?.last).toContain('JUST SAID: "stop, something else"');
  // From the start of the call until now, the cut-in included, the song must not come through.
  expect(await quietSong(inCall)).toBe(true);

  await page.keyboard.press('Escape');
  await expect.poll(() => liveMicrophones(page), { timeout: 1000 }).toBe(0);
  await page.locator('button:focus', { hasText: 'Close' }).waitFor();
  await page.getByText(/^Call ended after 0:\d\d\. The music is back on\.$/).waitFor();
  // Taken once the call is over, so the checks below hear just the song's return and any rest of
  // the story.
  const after = await mark();
  await expect.poll(() => quietSong(after)).toBe(false);
  const [record] = await storedBreaks(page);
  expect(record?.topics).toEqual(['call']);
  expect(record?.lines.map(({ text }) => text)).toContain('Sure, what else?');
  // The stored break keeps the host's lines, not what the listener said.
  expect(JSON.stringify(record)).not.toContain('what is on today');
  expect(Math.max(...toneCurve(await heard(after), mayaHz))).toBeLessThan(0.1);
  expect(errors).toEqual([]);
});

test('who may not or cannot talk writes, and no microphone opens after the call', async () => {
  const { page, server, call } = await onAir();
  const ended = page.getByText(/^Call ended/).first();
  const gone = () => page.getByRole('dialog').waitFor({ state: 'detached' });
  // The permission prompt stays open while the call is hung up; allowing it afterwards must not
  // open a microphone.
  await answerMicrophone(page, 'ask');
  await call();
  await page.getByRole('button', { name: 'Hang up' }).click();
  await ended.waitFor();
  await answerMicrophone(page, 'allow');
  await page.getByRole('button', { name: 'Close' }).click();
  await gone();
  expect(await liveMicrophones(page)).toBe(0);

  server.usually('Fine, thanks.');
  // Transcription is refused, so the call has to go on by typing.
  server.order('POST /v1/audio/transcriptions', {
    reply: { status: 401, json: { error: { message: 'bad key' } } },
  });
  await call();
  await say(page);
  await page
    .getByText(/^Den could not turn your words into text \(bad key \(HTTP 401\)\)/)
    .waitFor();
  await writeToHost(page, 'how are you');
  await page.getByText('Fine, thanks.').waitFor();
  await writeToHost(page, 'ok thanks, bye');
  await ended.waitFor();
  // The goodbye ends the call itself and is not sent to the model.
  expect(server.chats.filter(({ last }) => last.includes('ok thanks, bye'))).toEqual([]);
});

test("the browser's Back ends no call, and moves no page under it", async () => {
  const { page, call } = await onAir();
  const place = () => page.evaluate(() => location.hash);
  const back = async () => {
    await page.evaluate(() => history.back());
    // No event marks a Back that does nothing, so a fixed wait gives a wrong move time to show.
    await page.waitForTimeout(500);
  };
  await page.getByRole('link', { name: 'Hosts' }).first().click();
  await call();
  await back();
  await back();
  expect(await place()).toBe('#/hosts');
  await page.getByRole('button', { name: 'Hang up' }).click();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await place()).toBe('#/hosts');
  // With the call closed, Back must work as usual again.
  await back();
  expect(await place()).not.toBe('#/hosts');
});
