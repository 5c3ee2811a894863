// Keeps the app for visits without a network. It runs beside the page and shares only the cache.
importScripts('/assets.js');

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

self.addEventListener('install', (event) => {
  event.waitUntil(
    (async () => {
      const cache = await caches.open(VERSION);
      await cache.addAll(SHELL);
      // The first visit loads its code before there is a worker. A part that is gone holds nothing up.
      const missing = [];
      for (const path of self.tembrelAssets ?? []) {
        if (!(await cache.match(path))) missing.push(cache.add(path));
      }
      await Promise.allSettled(missing);
      await self.skipWaiting();
    })(),
  );
});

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

/** The newest page names the newest assets, so the network goes first. */
async function page(request) {
  try {
    const answer = await fetch(request);
    // A picture opened in a tab is a page load too, and must not take the app's place.
    const html = answer.headers.get('Content-Type')?.startsWith('text/html');
    if (html) await keep('/index.html', answer);
    return answer;
  } catch {
    return (await kept('/index.html')) ?? Response.error();
  }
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
  if (!answer.ok) return;
  const copy = answer.clone();
  await caches
    .open(VERSION)
    .then((cache) => cache.put(request, copy))
    .catch(() => {});
}
