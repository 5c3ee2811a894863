import { brainAt } from '../../bench/brains';
import { type ModelServer, startModelServer, voiceHz } from '../../bench/models';
import { type OpenApp, openApp } from '../../bench/open';
import { toneCurve } from '../../bench/sound';
import { say } from '../../bench/speak';
import { median, ms, print } from './print';

const hostId = 'seed-host-maya';
const voiceId = 'af_heart';
const ringHz = 440;
const stepSeconds = 0.02;
const oneSentence = 'You have a quiet day.';
const fiveSentences = `${oneSentence} There is a meeting at ten. It may rain later. Your sister wrote. Shall I play a song?`;

/** When a tone is first heard after a mark; -1 when it isn't. */
async function firstHeard({ heard }: OpenApp, since: number, hz: number): Promise<number> {
  const curve = toneCurve(await heard(since), hz, stepSeconds);
  return curve.findIndex((height) => height > 0.05) * stepSeconds * 1000;
}

async function openWith(origin: string, server: ModelServer): Promise<OpenApp> {
  const provider = { baseUrl: `${server.url}/v1`, transport: 'device' };
  const app = await openApp({
    origin,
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
  await app.page.waitForFunction(() => '__tembrel' in window && 'radio' in __tembrel);
  return app;
}
declare const __tembrel: object;

/** How long a listener waits on the phone, as it is heard. */
export async function measureCall(origin: string): Promise<void> {
  const server = await startModelServer();
  const app = await openWith(origin, server);
  const { page, mark } = app;
  const listening = () => page.getByText('Listening', { exact: true }).waitFor();

  const pressed = await mark();
  await page.getByRole('button', { name: 'Call the station' }).first().click();
  await listening();
  print('from the press to the ring', ms(await firstHeard(app, pressed, ringHz)), '300 ms');
  print('and to the greeting', ms(await firstHeard(app, pressed, voiceHz(voiceId))), '1,600 ms');

  const answer = async (text: string) => {
    server.usually(text);
    const waits: number[] = [];
    for (let i = 0; i < 3; i++) {
      await page.waitForTimeout(500);
      await say(page);
      const said = await mark();
      await page.getByText('is talking').waitFor();
      await listening();
      waits.push(await firstHeard(app, said, voiceHz(voiceId)));
    }
    return median(waits);
  };
  print('from the last word to the answer', ms(await answer(oneSentence)), '1,200 ms');
  server.order('POST /v1/audio/transcriptions', { delayMs: 300 });
  server.order('POST /v1/chat/completions', { delayMs: 800 });
  server.order('POST /v1/audio/speech', { delayMs: 400 });
  print('  with models that take 1.5 s', ms(await answer(oneSentence)), '2,700 ms');
  print('  and for five sentences', ms(await answer(fiveSentences)), '2,700 ms');
  await app.close();
  await server.stop();
}
