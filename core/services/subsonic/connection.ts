/*
 * Signs in to a music server, keeps the sign-in in the key-value store and hands out a client for
 * it. connectSubsonic pings before it writes anything. The auth record alone decides whether
 * someone is connected, while the settings hold the address and the name to show. subsonicClient
 * reads that record on each call and reuses its client while the record is unchanged. A sign-out
 * does not stop a client that somebody already holds, so long work has to ask again.
 */
import { md5 } from '@noble/hashes/legacy.js';
import { deleteKv, getKv, getSettings, putKv, saveSettings } from '@/core/db';
import { isNative } from '@/core/platform';
import { encodeUtf8, hexEncode, randomBytes } from '@/core/text';
import { normalizeServerAddress } from './address';
import { type SubsonicAuth, SubsonicClient, type SubsonicServerInfo } from './client';
import { SubsonicError, subsonicErrorCodes } from './errors';

export const notConnected = 'Connect your music server in Settings > Music services first';

const authKey = 'subsonic:auth';
const serverKey = 'subsonic:server';

interface StoredAuth {
  url: string;
  auth: SubsonicAuth;
}

export interface SubsonicSignIn {
  url: string;
  username?: string;
  password?: string;
  apiKey?: string;
}

function tokenAuth(username: string, password: string): SubsonicAuth {
  // Each sign-in gets a new salt, and only the salt and the MD5 of password plus salt go into the
  // result.
  const salt = hexEncode(randomBytes(8));
  return { kind: 'token', username, salt, token: hexEncode(md5(encodeUtf8(password + salt))) };
}

/** What servers answer that can't take a token; older ones only miss the parameter they know. */
const needsPassword: readonly number[] = [
  subsonicErrorCodes.missingParam,
  subsonicErrorCodes.tokenNotSupported,
  subsonicErrorCodes.authMechanismNotSupported,
];

const loopback = /^http:\/\/(127\.0\.0\.1|localhost|\[::1\])([:/]|$)/i;

/** Signs in and keeps the connection. Nothing is stored when it fails. */
export async function connectSubsonic({
  url,
  username = '',
  password = '',
  apiKey = '',
}: SubsonicSignIn): Promise<SubsonicServerInfo> {
  const address = normalizeServerAddress(url);
  // An https page may not fetch from plain http, though browsers make an exception for loopback
  // addresses. The native app is not held to this.
  const isBlocked = globalThis.location?.protocol === 'https:' && address.startsWith('http:');
  if (!isNative && isBlocked && !loopback.test(address)) {
    throw new Error(
      'This page is served over https, so the browser blocks an http server. Give your server an https address, or use the Android app.',
    );
  }
  const user = username.trim();
  const key = apiKey.trim();
  if (!key && !(user && password)) throw new Error('Enter your username and password');

  // An API key wins when both it and a password are given.
  let auth: SubsonicAuth = key ? { kind: 'apiKey', apiKey: key } : tokenAuth(user, password);
  let server: SubsonicServerInfo;
  try {
    server = await new SubsonicClient(address, auth).ping();
  } catch (error) {
    // Codes 10, 41 and 42 lead to a second try with the password. A wrong password (40), a network
    // failure or a refused key is thrown as it is.
    if (key || !(error instanceof SubsonicError && needsPassword.includes(error.code))) throw error;
    auth = {
      kind: 'password',
      username: user,
      encPassword: `enc:${hexEncode(encodeUtf8(password))}`,
    };
    server = await new SubsonicClient(address, auth).ping();
  }
  // Reached only after a ping succeeded, so a failed attempt leaves an earlier connection in
  // place.
  await putKv<StoredAuth>(authKey, { url: address, auth });
  await putKv(serverKey, server);
  await saveSettings(({ connections }) => ({
    connections: { ...connections, subsonic: { url: address, username: user || 'API key' } },
  }));
  return server;
}

export async function disconnectSubsonic(): Promise<void> {
  await Promise.all([deleteKv(authKey), deleteKv(serverKey)]);
  await saveSettings(({ connections: { subsonic: _, ...connections } }) => ({ connections }));
}

/** One that another version wrote, or that was damaged, signs nobody in. */
async function storedAuth(): Promise<StoredAuth | undefined> {
  const value = (await getKv<Partial<StoredAuth> | null>(authKey))?.value;
  return value?.url && value.auth?.kind ? (value as StoredAuth) : undefined;
}

let known: { auth: string; client: SubsonicClient } | undefined;

/** The connected server. It lives as long as its record: another tab or a sign-out may delete that. */
export async function subsonicClient(): Promise<SubsonicClient | undefined> {
  const stored = await storedAuth();
  if (!stored) {
    known = undefined;
    return undefined;
  }
  // The whole record is compared as text, so a new address, user or salt makes a new client, while
  // an unchanged one keeps the same object.
  const auth = JSON.stringify(stored);
  if (known?.auth !== auth) known = { auth, client: new SubsonicClient(stored.url, stored.auth) };
  return known.client;
}

export interface SubsonicStatus {
  connected: boolean;
  url?: string;
  username?: string;
  server?: SubsonicServerInfo;
}

export async function subsonicStatus(): Promise<SubsonicStatus> {
  const [stored, server, { connections }] = await Promise.all([
    storedAuth(),
    getKv<SubsonicServerInfo>(serverKey),
    getSettings(),
  ]);
  // The address falls back to the settings when no usable sign-in is stored, so a form can still
  // show it.
  return {
    connected: stored !== undefined,
    url: stored?.url ?? connections.subsonic?.url,
    username: connections.subsonic?.username,
    server: server?.value,
  };
}
