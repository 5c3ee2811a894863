/*
 * Checks how a hash becomes a path and query, how a pattern matches a path, and that Back is not
 * taken twice. The first two tests are tables; the last one builds a small browser from stubs.
 */
import { expect, test, vi } from 'vitest';
import { matchRoute, parseHash } from './router';

// The path keeps its escapes while the query is decoded; of a repeated key the last value stays.
test.each([
  ['', '/', {}],
  ['#', '/', {}],
  ['#/', '/', {}],
  ['#//a//b/?x=1&x=2', '/a/b', { x: '2' }],
  ['#/a?b=1?c=2', '/a', { b: '1' }],
  ['#/library/search?q=caf%C3%A9+noir', '/library/search', { q: 'café noir' }],
  ['#/stations/a%20b', '/stations/a%20b', {}],
])('%s reads as %s', (hash, path, query) => {
  expect(parseHash(hash)).toEqual({ path, query });
});

// null is no match, {} a match without parameters.
test.each([
  ['/stations/:id', '/stations/a%20b', { id: 'a b' }],
  ['/stations/:id', '/stations', null],
  ['/stations/:id', '/stations/100%', { id: '100%' }],
  ['/library/*', '/library', {}],
  ['/library/:tab/*', '/library/albums/1/songs', { tab: 'albums' }],
  ['/library/*', '/', null],
  ['*', '/', {}],
  ['/Library', '/library', null],
  ['/', '/library', null],
])('%s against %s', (pattern, path, params) => {
  expect(matchRoute(pattern, path)).toEqual(params);
});

test('two quick presses on Back go one page back', async () => {
  const page = Object.assign(new EventTarget(), { history: {} });
  const back = vi.fn();
  vi.stubGlobal('window', page);
  vi.stubGlobal('location', { hash: '#/now-playing' });
  vi.stubGlobal('history', { state: { qnDepth: 2 }, back });
  // The router looks for a window once, while it loads, so it must load again after the stubs are
  // in place.
  vi.resetModules();
  const { goBack } = await import('./router');
  goBack();
  goBack();
  expect(back).toHaveBeenCalledTimes(1);
  // The route is read into a new object, which is no longer the one being left, though the hash is
  // the same.
  page.dispatchEvent(new Event('popstate'));
  goBack();
  expect(back).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
