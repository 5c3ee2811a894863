import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = [
  // Without the windows that nobody sees it takes two thirds of the processor's time.
  'chromium-headless-shell',
  ...['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'],
  ...['microsoft-edge', 'chrome.exe', 'msedge.exe'],
];

/** Where browsers lie that don't put themselves on the path. */
const places = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ...[process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
    .filter((folder) => folder !== undefined)
    .flatMap((folder) => [
      join(folder, 'Google/Chrome/Application/chrome.exe'),
      join(folder, 'Microsoft/Edge/Application/msedge.exe'),
    ]),
];

/** The browser that journeys run in: the one CHROMIUM names, else what the system has. */
export function findChromium(): string | undefined {
  const named = process.env.CHROMIUM;
  if (named) return named;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...onPath, ...places].find((file) => existsSync(file));
}

const managers = [
  [
    'apt-get',
    ['update'],
    ['install', '-y', '--no-install-recommends', 'chromium-headless-shell'],
    ['install', '-y', '--no-install-recommends', 'chromium'],
  ],
  ['dnf', ['install', '-y', 'chromium']],
  ['pacman', ['-Sy', '--noconfirm', 'chromium']],
  ['apk', ['add', 'chromium']],
] as const;

/** Chromium, installed by the system's package manager if it lets this user. */
export function needChromium(): string {
  const found = findChromium();
  if (found) return found;
  const can = (command: string, ...args: string[]) => spawnSync(command, args).status === 0;
  const prefix = process.getuid?.() === 0 ? [] : can('sudo', '-n', 'true') ? ['sudo', '-n'] : null;
  const manager = managers.find(([name]) => can(name, '--version'));
  if (prefix && manager) {
    console.log('Installing Chromium for the journeys…');
    const [name, ...steps] = manager;
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    for (const step of steps) {
      if (findChromium()) break;
      const [command = name, ...args] = [...prefix, name, ...step];
      spawnSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'], env });
    }
  }
  const installed = findChromium();
  if (installed) return installed;
  throw new Error(
    'The journeys need a browser: install Chromium or Chrome, or name one with CHROMIUM=/path/to/it.',
  );
}
