import { expect, test } from 'vitest';
import { matchRoute, parseHash } from './router';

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
