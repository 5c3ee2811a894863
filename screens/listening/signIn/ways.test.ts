/*
 * Checks which sign-in ways a listener is offered by changing a few facts of one base server for
 * each case and comparing all ways as one string.
 */
import { expect, test } from 'vitest';
import { hasPasswords, providersFor, type SignInFacts } from './ways';

const all = { google: true, x: true, local: true };
const here = { available: true, inShell: false, serverUrl: '', config: { signIn: all } };
const online = { edition: 'online', signIn: all, online: { signIn: { apple: true } } };

test.each<[string, Partial<SignInFacts>, string]>([
  ['the server of the page', {}, 'google x local'],
  ['one that offers nothing', { config: {} }, ''],
  ['one that is away', { available: false }, ''],
  ['another one, in a browser', { serverUrl: 'https://a.example' }, 'local'],
  ['another one, in a shell', { serverUrl: 'https://a.example', inShell: true }, 'google x local'],
  ['the online service', { config: online }, 'google apple x local'],
  ['Apple elsewhere', { config: { ...online, edition: 'selfhost' } }, 'google x local'],
])('%s: %j', (_, facts, ways) => {
  // The spread is shallow: a case that gives a config replaces the whole of it, so `{ config: {}
  // }` has no signIn at all.
  const given = { ...here, ...facts };
  expect([...providersFor(given), ...(hasPasswords(given) ? ['local'] : [])].join(' ')).toBe(ways);
});
