/*
 * Calls the station's host against a local model server and times the waits by ear: a mark is set
 * in the recorded sound, something is pressed or said, and the recording is searched for the tone
 * of the ring or of the host's voice. The first measurement also counts what ten calls leave open
 * in the page. The second fills the library with many songs and uses the page's clock instead, to
 * see how long typed words block it. Both go through the same helpers, which follow the call by
 * the words on the screen, so a step may start only when the one before has shown its text.
 */
import { brainAt } from '../../bench/brains';
import { type ModelServer, startModelServer, voiceHz } from '../../bench/models';
import { type OpenApp, type OpenOptions, openApp } from '../../bench/open';
import { wav } from '../../bench/songs';
import { toneCurve } from '../../bench/sound';
import { liveMicrophones, say } from '../../bench/speak';
import type { Director } from '../../core/radio';
import { fill, manySongs } from './bigLibrary';
import { during, installClock } from './clock';
import { median, ms, print } from './print';

const hostId = 'seed-host-maya';
const voiceId = 'af_heart';
const ringHz = 440;
/**
 * Times read from the sound are multiples of 20 ms.
 */
const stepSeconds = 0.02;
const oneSentence = 'You have a quiet day.';
const fiveSentences = `${oneSentence} There is a meeting at ten. It may rain later. Your sister wrote. Shall I play a song?`;
/**
 * Has to go on for longer than the 1.5 s that cutIn lets pass, or there would be no speech left to
 * interrupt.
 */
const tenSeconds = `Well, ${'the sea, the wind and the sand, '.repeat(4)}that is all.`;
const manyCalls = 10;

declare const __tembrel: { radio: Director };
declare const benchOpen: { audioContexts: number; recorders: number; clips: number };

/** Counts what a call opens and has to close again. Written for the page, so without imports. */
function installOpenCount(): void {
  // Must be in place before the app's own scripts run, for contexts, recorders and clips made
  // earlier would not be counted.
  const open = { audioContexts: 0, recorders: 0, clips: 0 };
  Object.assign(window, { benchOpen: open });
  // A proxy leaves static members and instanceof as they were; only construction is observed. A
  // suspended context still counts as open until it is closed.
  window.AudioContext = new Proxy(window.AudioContext, {
    construct(Native, args) {
      const context: AudioContext = Reflect.construct(Native, args);
      open.audioContexts++;
      context.addEventListener('statechange', () => {
        if (context.state === 'closed') open.audioContexts--;
      });
      return context;
    },
  });
  window.MediaRecorder = new Proxy(window.MediaRecorder, {
    construct(Native, args) {
      const recorder: MediaRecorder = Reflect.construct(Native, args);
      // Counted from start and not from construction, so that each stop has a start to balance it.
      recorder.addEventListener('start', () => open.recorders++);
      recorder.addEventListener('stop', () => open.recorders--);
      return recorder;
    },
  });
  const { createObjectURL, revokeObjectURL } = URL;
  // A set keeps the count right when an address is revoked twice or was no audio clip: deleting
  // what isn't there changes nothing.
  const clips = new Set<string>();
  URL.createObjectURL = (object) => {
    const address = createObjectURL(object);
    if (object instanceof Blob && object.type.startsWith('audio')) clips.add(address);
    open.clips = clips.size;
    return address;
  };
  URL.revokeObjectURL = (address) => {
    clips.delete(address);
    open.clips = clips.size;
    revokeObjectURL(address);
  };
}

/** From a mark until a tone is heard. */
async function heardAfter({ heard }: OpenApp, since: number, hz: number): Promise<number> {
  // The first loud step gives the time: index 15 is 15 * 0.02 * 1000 = 300 ms. Without the check,
  // a missing tone would turn up as -20 ms.
  const at = toneCurve(await heard(since), hz, stepSeconds).findIndex((height) => height > 0.05);
  if (at < 0) throw new Error(`Nothing was heard at ${hz} Hz`);
  return at * stepSeconds * 1000;
}

/** From a mark until a tone that is heard there has stopped. */
async function silentAfter({ heard }: OpenApp, since: number, hz: number): Promise<number> {
  const curve = toneCurve(await heard(since), hz, stepSeconds);
  // Three quiet steps in a row, 60 ms, are asked for, so that a short dip within speech doesn't
  // pass for its end. At the end of the curve the slice is shorter and fewer steps suffice.
  const at = curve.findIndex((_, i) => Math.max(...curve.slice(i, i + 3)) < 0.05);
  if (at < 0) throw new Error(`${hz} Hz went on`);
  return at * stepSeconds * 1000;
}

async function openWith(
  origin: string,
  server: ModelServer,
  before?: OpenOptions['before'],
): Promise<OpenApp> {
  const provider = { baseUrl: `${server.url}/v1`, transport: 'device' };
  // The records refer to each other by id: stt:ears names the entry in sttProviders, and the
  // host's voiceProviderId the one in voices. Change one and its partner has to follow.
  const app = await openApp({
    origin,
    before,
    records: {
      brains: [brainAt(server.url)],
      voices: [{ ...provider, id: 'voice', name: 'Bench', kind: 'openai-compatible', model: 'x' }],
      sttProviders: [{ ...provider, id: 'den', name: 'Den', kind: 'openai-compatible', model: '' }],
      kv: [{ id: 'stt:ears', value: 'den' }],
      hosts: [
        {
          id: hostId,
          brainId: 'brain-bench',
          voice: { voiceProviderId: 'voice', voiceId, speed: 1, pitch: 1 },
        },
      ],
    },
  });
  await ready(app);
  return app;
}

/**
 * Has to run again after a reload, which makes a new page that has neither been clicked nor played
 * a sound.
 */
async function ready({ page }: OpenApp): Promise<void> {
  await page.waitForFunction(() => '__tembrel' in window && 'radio' in __tembrel);
  // The first sound of a page takes as long as the browser likes, and starts the recording.
  await page.mouse.click(2, 2);
  const sound = `data:audio/wav;base64,${wav({ seconds: 0.1 }).toString('base64')}`;
  await page.evaluate((sound) => new Audio(sound).play(), sound);
  await page.waitForTimeout(2000);
}

const listening = ({ page }: OpenApp) => page.getByText('Listening', { exact: true }).waitFor();
/**
 * After a new message, wait for this before waiting for listening: the text of the turn before may
 * still stand there and would end that wait at once.
 */
const talking = ({ page }: OpenApp) => page.getByText('is talking').waitFor();

/** Resolves to the moment of the press, once the host has answered. */
async function call(app: OpenApp): Promise<number> {
  const { page, mark } = app;
  // Focus comes before the mark, so that finding the button is not part of the measured time and
  // Enter follows the mark directly.
  await page.getByRole('button', { name: 'Call the station' }).first().focus();
  const pressed = await mark();
  await page.keyboard.press('Enter');
  await listening(app);
  return pressed;
}

async function hangUp({ page }: OpenApp): Promise<void> {
  await page.getByRole('button', { name: 'Hang up' }).click();
  await page.getByRole('button', { name: 'Close' }).click();
}

async function type({ page }: OpenApp, words: string): Promise<void> {
  await page.getByLabel('Type to the host').fill(words);
  await page.keyboard.press('Enter');
}

/** How long a listener waits on the phone, as it is heard. */
export async function measureCall(origin: string): Promise<void> {
  const server = await startModelServer();
  const app = await openWith(origin, server, (page) => page.addInitScript(installOpenCount));
  const { page, mark } = app;
  const hostHz = voiceHz(voiceId);

  const pressed = await call(app);
  print('from the press to the ring', ms(await heardAfter(app, pressed, ringHz)), '300 ms');
  print('and to the greeting', ms(await heardAfter(app, pressed, hostHz)), '1,600 ms');

  const answer = async (text: string) => {
    server.usually(text);
    const waits: number[] = [];
    for (let i = 0; i < 3; i++) {
      await page.waitForTimeout(500);
      await say(page);
      // The mark is set once say has returned, and the answer is heard to its end before the
      // recording is read. The median of three keeps one slow round from deciding the figure.
      const said = await mark();
      await talking(app);
      await listening(app);
      waits.push(await heardAfter(app, said, hostHz));
    }
    return median(waits);
  };
  print('from the last word to the answer', ms(await answer(oneSentence)), '1,200 ms');
  // The delays add up to 300 + 800 + 400 = 1,500 ms, by which the limit rises from 1,200 to 2,700.
  // Five sentences get the same limit, since the first sound of the answer is what counts.
  const slow = [
    server.order('POST /v1/audio/transcriptions', { delayMs: 300 }),
    server.order('POST /v1/chat/completions', { delayMs: 800 }),
    server.order('POST /v1/audio/speech', { delayMs: 400 }),
  ];
  print('  with models that take 1.5 s', ms(await answer(oneSentence)), '2,700 ms');
  print('  and for five sentences', ms(await answer(fiveSentences)), '2,700 ms');
  // Lifted before the interruptions, which set a delay of their own.
  for (const atOnce of slow) atOnce();

  await page.getByRole('button', { name: 'Type instead' }).click();
  const cutIn = async (how: () => Promise<void>) => {
    server.usually(tenSeconds);
    await type(app, 'tell me about the sea');
    await talking(app);
    await page.waitForTimeout(1500);
    server.usually('Sure.');
    // An answer that comes at once sounds like the host going on.
    const atOnce = server.order('POST /v1/chat/completions', { delayMs: 1000 });
    // Filled in before the mark, so that the way by typed message needs nothing but Enter. The
    // other two ways leave the word standing, hence the emptying afterwards.
    await page.getByLabel('Type to the host').fill('wait');
    const since = await mark();
    await how();
    // Shorter than the 1,000 ms by which the next answer is held back, so the host's new words
    // can't fall into the stretch that is searched for silence.
    await page.waitForTimeout(700);
    const silent = await silentAfter(app, since, hostHz);
    atOnce();
    await page.getByLabel('Type to the host').fill('');
    await page.waitForTimeout(3000);
    return ms(silent);
  };
  // Not awaited, so the wait in cutIn runs while the word is being spoken.
  const speak = async () => void say(page);
  print('a word cuts in: the host is silent after', await cutIn(speak), '500 ms');
  const interrupt = page.getByRole('button', { name: 'Interrupt and talk' });
  // A dispatched event skips the checks and the mouse movement of a real click, which would be
  // counted as the host's delay.
  print('  by the button', await cutIn(() => interrupt.dispatchEvent('click')), '200 ms');
  print('  by a typed message', await cutIn(() => page.keyboard.press('Enter')), '200 ms');
  await hangUp(app);

  const open = async () => ({
    microphones: await liveMicrophones(page),
    ...(await page.evaluate(() => ({ ...benchOpen }))),
  });
  // Taken between calls, after the page has been used: what the app keeps open for good is in both
  // counts and cancels out, 1 context before and 1 after giving 0.
  const before = await open();
  for (let i = 0; i < manyCalls; i++) {
    await call(app);
    await hangUp(app);
  }
  await page.waitForTimeout(500);
  const after = await open();
  // The order of the keys in open has to match the order of the names in the printed label.
  const left = Object.entries(after).map(
    ([what, count]) => count - before[what as keyof typeof before],
  );
  print(
    `microphones, contexts, recorders, clips left by ${manyCalls} calls`,
    left.join(', '),
    '0 each',
  );
  await app.close();
  await server.stop();
}

/** What the listener's words cost the page while the library is large. */
export async function measureCallWithSongs(origin: string): Promise<void> {
  const server = await startModelServer();
  const app = await openWith(origin, server, (page) => page.addInitScript(installClock));
  const { page } = app;
  // Written in the app's own page; the reload then starts the app with these songs, and the init
  // script installs the clock anew.
  await fill(page, manySongs);
  await page.reload();
  await ready(app);
  await page.evaluate(() => __tembrel.radio.start('seed-station-881'));
  await page.waitForTimeout(3000);
  await call(app);
  await page.getByRole('button', { name: 'Type instead' }).click();
  const blocked = async (words: string, ...answers: Parameters<ModelServer['next']>) => {
    // Answers are queued before the words are sent. A request for a song takes two: the tool call,
    // then the sentence that is spoken after it.
    server.next(...answers);
    const { blockedMs } = await during(page, async () => {
      await type(app, words);
      await talking(app);
    });
    // Outside the measurement, but needed so that the next words don't fall into this answer.
    await listening(app);
    return ms(blockedMs);
  };
  const song = { name: 'play_song', arguments: { query: 'Song 25000' } };
  print(
    'words in a call: the page blocked for',
    await blocked('how are you', oneSentence),
    '50 ms',
  );
  print(
    '  that ask for a song',
    await blocked('play Song 25000', { toolCalls: [song] }, 'There it is.'),
    '50 ms',
  );
  print(
    '  that ask for one artist only',
    await blocked('play only Artist 42', oneSentence),
    '50 ms',
  );
  await app.close();
  await server.stop();
}
