/*
 * Starts the app in three forms, and servers for it to talk to, then prints their addresses. The
 * ports follow each other from `PORT` or 4180: account server 4180, phone 4181, desktop 4182,
 * models 4183, outside 4184, music 4185. The steps run one after another because later ones need
 * earlier ones: the build gives the folder that is served, and the helper's address and token are
 * written into the desktop script.
 */
import { builtApp } from '../scripts/build';
import { answerFromSite, type SiteFile } from '../scripts/site';
import { startAccountServer } from './account';
import { startModelServer } from './models';
import {
  hasMusicServer,
  musicServerLogin,
  musicServerPackages,
  startMusicServer,
} from './musicServer';
import { benchVoices } from './open';
import { startOutside } from './outside';
import { type DesktopOptions, installDesktop } from './page/desktop';
import { installPhone, type PhoneOptions } from './page/phone';
import { installSpeech } from './page/speech';
import { startPeer } from './peer';
import { type NativeRequest, nativeRequest, startHelper } from './shells';
import { mp3 } from './songs';

// Everything the app talks to, on this computer, to try things out by hand.
const port = Number(process.env.PORT) || 4180;
const appDir = await builtApp();

/** The app with something on its window before its own code runs. */
function shell(port: number, script: string) {
  // Only HTML is changed. The script goes in right after the opening `<head>`, so it runs before
  // the scripts that follow in the page.
  const withScript = (file: SiteFile): SiteFile =>
    file.type.startsWith('text/html')
      ? {
          ...file,
          body: Buffer.from(`${file.body}`.replace('<head>', `<head><script>${script}</script>`)),
        }
      : file;
  return startPeer(
    {
      'POST /_bench/fetch': async ({ json }) => ({
        json: await nativeRequest(json as NativeRequest),
      }),
    },
    { port, rest: (request, response) => answerFromSite(appDir, request, response, withScript) },
  );
}

/**
 * The function travels as its source text and its options as JSON, so the options can hold only
 * what JSON can carry.
 */
const speech = `(${installSpeech})(${JSON.stringify({ voices: benchVoices, msPerWord: 300 })});`;
const phone: PhoneOptions = { platform: 'android', without: [], answers: {} };
const helper = await startHelper();
const desktop: DesktopOptions = {
  platform: 'linux',
  helper: { url: helper.url, token: helper.token },
  folders: [],
  files: [],
  launchLinks: [],
};
/**
 * Lets the phone page hand a request to this process, which makes it outside the browser through
 * `nativeRequest` and returns the result as JSON.
 */
const nativeFetch = `window.benchFetch = (asked) => fetch('/_bench/fetch', {
  method: 'POST', body: JSON.stringify(asked),
}).then((answer) => answer.json());`;

const account = await startAccountServer({ appDir, port });
account.facts.chatgptPlan = true;
const onPhone = await shell(
  port + 1,
  `${speech}${nativeFetch}(${installPhone})(${JSON.stringify(phone)});`,
);
const onDesktop = await shell(port + 2, `(${installDesktop})(${JSON.stringify(desktop)});`);
const models = await startModelServer({ port: port + 3 });
models.usually(({ last }) => `You said: ${last.slice(0, 200)}`);
const web = await startOutside(port + 4);

async function musicServer(): Promise<string> {
  if (!(await hasMusicServer())) return `none: apt-get install ${musicServerPackages}`;
  const songs = ['Low Tide', 'Anchor Street', 'Buoys'].map((title, at) => [
    `Coast/${at + 1}.mp3`,
    mp3({ title, artist: 'Harbour Lights', album: 'Coast', trackNo: at + 1 }, 40),
  ]);
  const server = await startMusicServer(Object.fromEntries(songs), port + 5);
  // Listening to these signals turns off Node's own exit, so the process has to end itself.
  // `finally` does that even when the removal fails.
  const leave = () => void server.remove().finally(() => process.exit());
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, leave);
  const { username, password } = musicServerLogin;
  return `${server.url}   (${username}, ${password})`;
}

// `musicServer()` is awaited inside the text, so nothing is printed until it has started or has
// said what to install.
console.log(`
The app, with its account server   ${account.url}
The app as in the phone shell      ${onPhone.url}
The app as in the desktop shell    ${onDesktop.url}
A model server: brains, voices     ${models.url}/v1
A radio stream                     ${web.url}/radio.mp3
A news feed                        ${web.url}/news.xml
A calendar                         ${web.url}/calendar.ics
A music server                     ${await musicServer()}
`);
