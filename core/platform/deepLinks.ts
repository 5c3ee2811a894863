import { appPlugin, desktopBridge, plugin, shellPlatform } from './shell';

type LinkHandler = (link: string) => void;

/** The phone reports a link that started the app twice: as the launch link and as an opened one. */
const repeatMs = 3_000;

const handlers = new Set<LinkHandler>();
let queue: string[] = [];
let last = { link: '', at: 0 };
let attached = false;

export interface AppLink {
  /** "tembrel", unless the server has an app of its own. */
  scheme: string;
  /** What the link is for: "auth". Browsers differ in whether that is its host or its path. */
  target: string;
  query: URLSearchParams;
}

export function readAppLink(link: string): AppLink | undefined {
  if (!URL.canParse(link)) return undefined;
  const { protocol, host, pathname, searchParams } = new URL(link);
  return {
    scheme: protocol.slice(0, -1),
    target: host || pathname.replace(/^\/+/, ''),
    query: searchParams,
  };
}

export function onDeepLink(handler: LinkHandler): () => void {
  handlers.add(handler);
  const waiting = queue;
  queue = [];
  for (const link of waiting) hand(handler, link);
  attachDeepLinks();
  return () => void handlers.delete(handler);
}

export function attachDeepLinks(): void {
  if (attached) return;
  attached = true;
  if (desktopBridge) {
    desktopBridge.onDeepLink(receive);
    desktopBridge.launchLinks().then((links) => links.forEach(receive), warn);
  } else if (appPlugin) {
    appPlugin.addListener('appUrlOpen', ({ url }) => receive(url)).catch(warn);
    appPlugin
      .getLaunchUrl()
      .then((launch) => launch?.url.startsWith('tembrel:') && receive(launch.url), warn);
  }
}

const warn = (error: unknown) => console.warn('[tembrel] deep links', error);

function receive(link: string): void {
  const now = Date.now();
  if (link === last.link && now - last.at < repeatMs) return;
  last = { link, at: now };
  // Only iOS leaves the in-app browser open over the app once a sign-in has come back.
  if (shellPlatform === 'ios' && /^tembrel:\/\/(auth|chatgpt)\b/.test(link))
    plugin('Browser')
      ?.close()
      .catch(() => {});
  window.dispatchEvent(new CustomEvent('tembrel:deeplink', { detail: link }));
  if (handlers.size === 0) queue.push(link);
  for (const handler of [...handlers]) hand(handler, link);
}

function hand(handler: LinkHandler, link: string): void {
  try {
    handler(link);
  } catch (error) {
    console.error('[tembrel] deep link handler failed', error);
  }
}
