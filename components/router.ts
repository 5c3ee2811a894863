import { createStore } from '@/core/flow';

export interface HashRoute {
  /** Always begins with "/"; empty segments are gone. */
  path: string;
  query: Record<string, string>;
  /** How many in-app pages lie behind this one in the history. */
  depth: number;
}

const inPage = typeof window !== 'undefined' && 'history' in window;

export const routeStore = createStore<HashRoute>(readRoute);

export function navigate(to: string, { replace = false }: { replace?: boolean } = {}): void {
  if (!inPage) return;
  const hash = to.startsWith('#') ? to : `#${to}`;
  if (hash === location.hash && !replace) return;
  const depth = historyDepth() + (replace ? 0 : 1);
  // What lay over the page made an entry of its own, which the next page takes.
  const takesEntry = replace || history.state?.qnOver;
  history[takesEntry ? 'replaceState' : 'pushState']({ qnDepth: depth }, '', hash);
  refresh();
}

/** The browser steps back a moment after it is asked; until then this is still the route. */
let leaving: HashRoute | undefined;

/** One page back. On a page that was opened directly, the fallback takes its place: Back never leaves the app. */
export function goBack(fallback = '/'): void {
  const route = routeStore.getState();
  // A second press on the same page must not go two pages back.
  if (route === leaving) return;
  if (historyDepth() > 0) {
    leaving = route;
    history.back();
  } else {
    navigate(fallback, { replace: true });
  }
}

export function matchRoute(pattern: string, path: string): Record<string, string> | null {
  const wanted = segments(pattern);
  const given = segments(path);
  const open = wanted.at(-1) === '*';
  if (open ? given.length < wanted.length - 1 : given.length !== wanted.length) return null;

  const params: Record<string, string> = {};
  for (const [i, part] of wanted.entries()) {
    if (part === '*') break;
    const value = given[i] ?? '';
    if (part.startsWith(':')) params[part.slice(1)] = decodeSegment(value);
    else if (part !== value) return null;
  }
  return params;
}

export function parseHash(hash: string): Pick<HashRoute, 'path' | 'query'> {
  const [path = '', query = ''] = hash.replace(/^#/, '').split('?');
  return {
    path: `/${segments(path).join('/')}`,
    query: Object.fromEntries(new URLSearchParams(query)),
  };
}

function segments(path: string): string[] {
  return path.split('/').filter(Boolean);
}

/** A broken escape stays as it was typed: a bad link must not bring the screen down. */
function decodeSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function historyDepth(): number {
  const depth: unknown = inPage ? history.state?.qnDepth : 0;
  return typeof depth === 'number' ? depth : 0;
}

function readRoute(): HashRoute {
  return { ...parseHash(inPage ? location.hash : ''), depth: historyDepth() };
}

function refresh(): void {
  routeStore.setState(readRoute(), true);
}

if (inPage) {
  if (typeof history.state?.qnDepth !== 'number') {
    history.replaceState({ ...history.state, qnDepth: 0 }, '');
  }
  window.addEventListener('popstate', refresh);
  window.addEventListener('hashchange', refresh);
}
