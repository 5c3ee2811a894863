/*
 * The hosts are run with a scripted brain and voice that can be slow, fail or answer by what they
 * are asked. The first test measures the pause a late brain causes, the second the notice when
 * both services fail, and the third a question that is answered one break later. They wait until
 * the breaks are stored before they look at the lines, and use the pitches of songs and voices to
 * check the timing.
 */
import { voiceHz } from '../bench/models';
import { toneCurve } from '../bench/sound';
import { listening, modelServer } from './open';
import { goOnAir, openRadio, storedBreaks } from './radio';
import { studioHosts as hosts, studio, studioVoices as voices } from './studio';

const chats = 'POST /v1/chat/completions';

listening(
  'a brain that is too slow costs no silence: its break comes over the next song',
  async ({ expect }) => {
    const server = await modelServer();
    server.usually('What a song that was.\nHere comes Birch, you will like it.');
    // Amber is over after 6 seconds, so an answer that takes 11 can't be there when the break is
    // due.
    server.order(chats, { delayMs: 11_000 });
    const { page, heard, mark } = await openRadio(
      // The break after Birch must not begin before this one is over.
      { Amber: { hz: 440, seconds: 6 }, Birch: { hz: 880, seconds: 120 } },
      studio(server, { hostIds: hosts.slice(0, 1) }),
    );
    const since = await mark();
    await goOnAir(page);
    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 40_000 }).toBe(1);
    const sound = await heard(since);
    // Birch counts from its first audible reading and Amber to its last, both turned into seconds
    // by the 0.05 between readings.
    const music = toneCurve(sound, 880).findIndex((height) => height > 0.02) * 0.05;
    const songEnd = toneCurve(sound, 440).findLastIndex((height) => height > 0.05) * 0.05;
    expect(music - songEnd).toBeGreaterThan(2);
    // The pause is more than 2 seconds and less than 4.5: the music doesn't wait for the brain.
    expect(music - songEnd).toBeLessThan(4.5);
    const [stored] = await storedBreaks(page);
    // The second line announced Birch, which is already playing when the break comes, so it is
    // left out.
    expect(stored?.lines.map(({ text }) => text)).toEqual(['What a song that was.']);
  },
);

listening(
  'without brain and voice the show goes on, and the listener learns why',
  async ({ expect }) => {
    const server = await modelServer();
    // Both services fail at once, with different codes. The notice must name the two things that
    // stood in and give the brain's own message with its code.
    server.order(chats, { reply: { status: 500, json: { error: { message: 'boom' } } } });
    server.order('POST /v1/audio/speech', { reply: { status: 401, json: {} } });
    const { page, spoken } = await openRadio(
      { Amber: { hz: 440, seconds: 6 }, Birch: { hz: 880, seconds: 40 } },
      studio(server),
    );
    await goOnAir(page);
    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 40_000 }).toBe(1);
    await expect
      .poll(() => page.locator('.qn-hero__notice').innerText())
      .toBe(
        'The scripted fallback and this device’s voice stood in: boom (HTTP 500). Check Brains and Voices.',
      );
    const [stored] = await storedBreaks(page);
    // The device's voice says the very lines that are stored, so the history holds what was heard.
    expect((await spoken()).map(({ text }) => text)).toEqual(stored?.lines.map(({ text }) => text));
  },
);

listening('two hosts answer each other, and remember what was asked', async ({ expect }) => {
  const server = await modelServer();
  // The answer depends on the prompt. Maya opens with her question and Jules puts it off. In the
  // next break Jules is given the mic to answer, and Maya can say that she knew it just because
  // his "polka" is in the messages she gets.
  server.usually(({ last, messages }) => {
    if (last.includes('That question was for you')) return 'A surprise.';
    if (last.includes('You have the mic to answer Maya')) return 'It was polka. [show:reply]';
    if (JSON.stringify(messages).includes('polka')) return 'I knew it.';
    return 'Jules, what was your first record? [show:ask]';
  });
  const { page, heard, mark } = await openRadio(
    {
      Amber: { hz: 440, seconds: 8 },
      Birch: { hz: 880, seconds: 8 },
      Cedar: { hz: 1320, seconds: 30 },
    },
    studio(server, { talkEvery: 1 }),
  );
  const since = await mark();
  await goOnAir(page);
  await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 60_000 }).toBe(2);

  const [maya, jules] = hosts;
  const said = (await storedBreaks(page)).map(({ lines }) =>
    lines.map(({ hostId, text }) => [hostId, text]),
  );
  // The marks in square brackets are gone from the stored lines, and the words that lead into the
  // next song were added to the last line: the brain said "A surprise." and no more.
  expect(said).toEqual([
    [
      [maya, 'Jules, what was your first record?'],
      [jules, "A surprise. Here's Birch."],
    ],
    [
      [jules, 'It was polka.'],
      [maya, "I knew it. Here's Cedar."],
    ],
  ]);
  const sound = await heard(since);
  const between = toneCurve(sound, 440).findLastIndex((height) => height > 0.05) * 0.05;
  // For each voice, the moments after Amber at which it is clearly heard. Without any the list is
  // empty and the defaults below make the checks fail.
  const [first = [], second = []] = voices.map((voice) =>
    toneCurve(sound, voiceHz(voice)).flatMap((height, i) =>
      i * 0.05 > between && height > 0.2 ? [i * 0.05] : [],
    ),
  );
  const [answer = 0] = second;
  // Maya speaks again in the second break, so just her moments before Jules' first one belong to
  // the question.
  const question = first.filter((at) => at < answer);
  // The chime, Maya, and Jules right after her.
  expect((question[0] ?? 0) - between).toBeLessThan(4);
  // Her question takes more than a second and his answer follows within one, so they neither talk
  // at once nor leave a hole.
  expect(answer).toBeGreaterThan((question[0] ?? 0) + 1);
  expect(answer - (question.at(-1) ?? 0)).toBeLessThan(1);
});
