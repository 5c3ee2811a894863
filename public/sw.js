// Keeps the app for visits without a network. It runs beside the page and shares only the cache.
importScripts('/assets.js', '/remote-songs.js?v=2');

const VERSION = 'tembrel-shell-v2';
const SHELL = [
  '/',
  '/index.html',
  '/manifest.webmanifest',
  '/logo.svg',
  '/icons/icon-192.png',
  '/icons/icon-512.png',
];

/** Live traffic of the account server. */
const isLive = (path) => /^\/(api|auth|mcp)\//.test(path);
const isAsset = (path) => /^\/(assets|icons)\//.test(path) || path === '/logo.svg';

self.addEventListener('install', (event) => event.waitUntil(install()));

/**
 * The kept page changes only together with its files: they come first, the page last. Where one
 * fails, the former worker, its page and its files stay as they are.
 */
async function install() {
  const cache = await caches.open(VERSION);
  const files = [...self.tembrelAssets, ...SHELL.filter((path) => !isPage(path))];
  await Promise.all(
    files.map(async (path) => {
      // The first visit loads its code before there is a worker; assets never change.
      if (isAsset(path) && (await cache.match(path))) return;
      const answer = await fetch(path, { cache: 'no-cache' });
      if (!isFile(answer)) throw new Error(`${path} did not arrive`);
      await cache.put(path, answer);
    }),
  );
  const answer = await fetch('/', { cache: 'no-cache' });
  const page = answer.clone();
  // The sign-in page of a home server's proxy comes with status 200 too.
  if (!answer.ok || answer.redirected || !isOwnPage(await answer.text())) {
    throw new Error('The page did not arrive');
  }
  await Promise.all(SHELL.filter(isPage).map((path) => cache.put(path, page.clone())));
  await self.skipWaiting();
}

const isPage = (path) => path === '/' || path === '/index.html';
const isOwnPage = (html) => self.tembrelAssets.some((path) => html.includes(`"${path}"`));
const isFile = (answer) =>
  answer.ok && !answer.redirected && !answer.headers.get('Content-Type')?.startsWith('text/html');

self.addEventListener('activate', (event) => {
  event.waitUntil(
    (async () => {
      const names = await caches.keys();
      await Promise.all(
        names.filter((name) => name !== VERSION).map((name) => caches.delete(name)),
      );
      await self.clients.claim();
    })(),
  );
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== self.location.origin) return;
  if (self.tbRemote && pathname.startsWith(self.tbRemote.PREFIX)) {
    // A browser may stop a worker that has answered, though the song still streams through it.
    event.waitUntil(new Promise((over) => event.respondWith(remoteSong(event, over))));
    return;
  }
  if (isLive(pathname)) return;
  if (request.mode === 'navigate') event.respondWith(page(request));
  else if (isAsset(pathname)) event.respondWith(asset(request));
});

self.addEventListener('message', (event) => self.tbRemote?.answerPing(event));

/** A song on another of the listener's devices, read through an open page by the part that can. */
async function remoteSong({ request, clientId }, over) {
  const page = await self.tbRemote.findClient(self.clients, clientId).catch(() => null);
  if (page) return self.tbRemote.respond(request, page, { onSettled: over });
  over();
  return self.tbRemote.failResponse(503, 'No Tembrel window to read the song');
}

/** So long a server that accepts and never answers holds up a page that is kept here. */
const pageWaitMs = 4000;

/** The newest page names the newest assets, so the network goes first. */
async function page(request) {
  const answer = fetch(request);
  // Handled below, or the kept page has taken its place.
  answer.catch(() => {});
  const own = await kept('/index.html');
  if (!own) return answer;
  const late = new Promise((resolve) => setTimeout(resolve, pageWaitMs, own));
  return Promise.race([answer, late]).catch(() => own);
}

/** Assets carry a hash of their content in their names: a kept one is never stale. */
async function asset(request) {
  const known = await kept(request);
  if (known) return known;
  const answer = await fetch(request);
  await keep(request, answer);
  return answer;
}

const kept = (request) => caches.match(request, { cacheName: VERSION }).catch(() => undefined);

/** Songs can fill the disk. What the network gave arrives even when there is no room to keep it. */
async function keep(request, answer) {
  if (!isFile(answer)) return;
  const copy = answer.clone();
  await caches
    .open(VERSION)
    .then((cache) => cache.put(request, copy))
    .catch(() => {});
}
