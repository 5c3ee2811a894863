import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { findChromium } from '../scripts/chromium';
import { installMicrophone, type MicrophoneAnswer } from './page/microphone';
import { installRecorder } from './page/recorder';
import { type BenchVoice, installSpeech, type SpokenLine } from './page/speech';
import { makeDatabase, type Records, writeRecords } from './records';
import type { Sound } from './sound';

export interface OpenOptions {
  /** Where the app is served. */
  origin: string;
  /** What stands behind the origin: "/#/library", "/?signedIn=google". */
  path?: string;
  view?: 'wide' | 'narrow' | { width: number; height: number };
  colorScheme?: 'dark' | 'light';
  /** A finger in place of a mouse. */
  touch?: boolean;
  /** A first visit; otherwise the listener has been through the welcome screens. */
  fresh?: boolean;
  /** Records the app finds when it starts, by table. */
  records?: Records;
  /** Puts more than records into the database before the app starts. */
  store?: (page: Page) => Promise<unknown>;
  /**
   * With the worker that keeps the app for visits without a network and reads songs of other
   * devices. It fetches the whole app at its first visit, which is most of what opening one costs.
   */
  worker?: boolean;
  /** The device's voices; none leaves the browser as it is. */
  voices?: BenchVoice[] | 'none';
  /** How the browser answers when the app asks for the microphone. */
  microphone?: MicrophoneAnswer;
  /** Runs before the page's first script: stand-ins, init scripts, routes. */
  before?: (page: Page, context: BrowserContext) => Promise<unknown>;
}

export interface OpenApp {
  page: Page;
  context: BrowserContext;
  /** Everything heard since the page loaded, or since a mark. */
  heard(since?: number): Promise<Sound>;
  /** A mark in the recording, for `heard`. */
  mark(): Promise<number>;
  /** What the device's voices said. */
  spoken(): Promise<SpokenLine[]>;
  /** Errors the page raised and did not handle. */
  errors: string[];
  /** The page's console, newest last. */
  log: string[];
  close(): Promise<void>;
}

export const benchVoices: BenchVoice[] = [
  { name: 'Ada', lang: 'en-US', hz: 220 },
  { name: 'Ben', lang: 'en-US', hz: 130 },
  { name: 'Carla', lang: 'de-DE', hz: 260 },
];

const sizes = { wide: { width: 1440, height: 900 }, narrow: { width: 390, height: 844 } };

let browser: Promise<Browser> | undefined;

/** One browser for all apps a process opens; every app gets an empty profile of its own. */
export async function launch(): Promise<Browser> {
  browser ??= chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
  });
  return browser;
}

export async function closeBrowser(): Promise<void> {
  await (await browser)?.close();
  browser = undefined;
}

declare const benchRecorder: {
  read(from: number): { rate: number; samples: string };
  now(): number;
};
declare const benchSpoken: SpokenLine[];

export async function openApp(options: OpenOptions): Promise<OpenApp> {
  const { view = 'wide', voices = benchVoices, path = '/' } = options;
  const context = await (await launch()).newContext({
    viewport: typeof view === 'string' ? sizes[view] : view,
    colorScheme: options.colorScheme ?? 'dark',
    hasTouch: options.touch ?? false,
    isMobile: options.touch ?? false,
    locale: 'en-US',
    timezoneId: 'America/New_York',
    serviceWorkers: options.worker ? 'allow' : 'block',
  });
  // A page may take its time to start where other programs use the computer too.
  context.setDefaultTimeout(20_000);
  context.setDefaultNavigationTimeout(40_000);
  const page = await context.newPage();
  const errors: string[] = [];
  const log: string[] = [];
  page.on('pageerror', (error) => errors.push(String(error)));
  page.on('console', (message) => log.push(`${message.type()}: ${message.text()}`));
  await context.addInitScript(installRecorder);
  if (voices !== 'none') await context.addInitScript(installSpeech, { voices, msPerWord: 300 });
  await context.addInitScript(installMicrophone, options.microphone ?? 'allow');
  await options.before?.(page, context);

  const records: Records = { ...options.records };
  if (!options.fresh) records.settings ??= [{ id: 'app', onboarded: true }];
  if (Object.keys(records).length || options.store) {
    // Any file of the origin opens its database.
    await page.goto(`${options.origin}/icons/icon-192.png`);
    await makeDatabase(page);
    await writeRecords(page, records);
    await options.store?.(page);
    errors.length = log.length = 0;
  }
  await page.goto(options.origin + path);

  return {
    page,
    context,
    errors,
    log,
    async heard(since = 0) {
      const { rate, samples } = await page.evaluate((from) => benchRecorder.read(from), since);
      const bytes = Buffer.from(samples, 'base64');
      const heard = new Float32Array(bytes.length / 2);
      for (let i = 0; i < heard.length; i++) heard[i] = bytes.readInt16LE(i * 2) / 32_767;
      return { rate, samples: heard };
    },
    mark: () => page.evaluate(() => benchRecorder.now()),
    spoken: () => page.evaluate(() => benchSpoken),
    close: () => context.close(),
  };
}
