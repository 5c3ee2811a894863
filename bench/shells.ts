/*
 * Puts the app into a simulated phone or desktop shell by adding init scripts and request routes
 * to a browser context. Songs under "/_device/" come from memory, while those under "/_remote/"
 * are read back out of the page that asked for them. The phone also gets an HTTP client that runs
 * in Node, and the desktop can be pointed at a helper peer with a health check, plan routes and a
 * proxy. Init scripts reach only documents loaded afterwards, so call `inPhone` or `onDesktop`
 * before the app opens.
 */
import type { BrowserContext } from 'playwright-core';
import { type BenchPlan, benchPlan, planRoutes } from './chatgpt';
import { type DesktopOptions, installDesktop } from './page/desktop';
import { installPhone, type PhoneOptions } from './page/phone';
import { type BenchRemote, installRemote } from './page/remote';
import { type Peer, partOf, type Reply, startPeer } from './peer';

/** Song files that a shell serves from the device, by the path behind "/_device/". */
export type DeviceFiles = Record<string, Uint8Array>;

async function serveDevice(context: BrowserContext, files: DeviceFiles): Promise<void> {
  await context.route('**/_device/**', async (route, request) => {
    // The path is decoded after the URL is parsed, so "/_device/a%20b.mp3" looks up the key "a
    // b.mp3".
    const path = decodeURIComponent(new URL(request.url()).pathname).replace('/_device/', '');
    const file = files[path];
    if (!file) return route.fulfill({ status: 404 });
    const part = partOf(file, (await request.headerValue('range')) ?? undefined);
    // Without a part the whole file goes out with 200. A part that has no body sends an empty one,
    // not the file.
    return route.fulfill({
      status: part?.status ?? 200,
      contentType: 'application/octet-stream',
      headers: { 'Accept-Ranges': 'bytes', ...part?.headers },
      body: Buffer.from(part ? (part.body ?? '') : file),
    });
  });
}

/**
 * Exists only in the page, where the callback given to `page.evaluate` runs. Node code here cannot
 * call it directly.
 */
declare const benchRemote: BenchRemote;

const remotePath = '/_remote/';
/** A player asks again for what lies behind. */
const remotePartBytes = 1_000_000;

/** Songs of other devices go from the page to the shell's player. */
async function serveRemote(context: BrowserContext): Promise<void> {
  await context.addInitScript(installRemote, remotePath);
  await context.route(`**${remotePath}**`, async (route, request) => {
    const song = decodeURIComponent(new URL(request.url()).pathname).replace(remotePath, '');
    // A request without a Range header counts as one for everything from byte 0.
    const range = /^bytes=(\d+)-(\d*)/.exec((await request.headerValue('range')) ?? 'bytes=0-');
    const start = Number(range?.[1]);
    // An open end becomes the largest safe integer and is then cut: "bytes=0-" asks for 0 to
    // 1,000,000, "bytes=500-900" stays as it is.
    const end = Math.min(Number(range?.[2] || Number.MAX_SAFE_INTEGER), start + remotePartBytes);
    const page = request.frame().page();
    // Results of `evaluate` are serialised on their way out of the page, so the bytes travel as
    // base64 text and become a buffer again below.
    const { head, data, failure } = await page.evaluate(
      ([song, start, end]) => benchRemote.read(song, start, end),
      [song, start, end] as const,
    );
    if (!head || failure) return route.fulfill({ status: 502 });
    return route.fulfill({
      status: 206,
      contentType: head.mime,
      headers: {
        'Accept-Ranges': 'bytes',
        'Content-Range': `bytes ${head.start}-${head.end}/${head.total}`,
      },
      body: Buffer.from(data, 'base64'),
    });
  });
}

export interface NativeRequest {
  url: string;
  method: string;
  headers: Record<string, string>;
  data?: string;
  readTimeout?: number;
}

/** What the phone's own HTTP client does: it asks from outside the page and its origin rules. */
export async function nativeRequest(asked: NativeRequest): Promise<object> {
  // The time limit also covers reading the body. Running out of it rejects the call, as a failed
  // connection does.
  const answer = await fetch(asked.url, {
    method: asked.method,
    headers: asked.headers,
    body: asked.data,
    signal: AbortSignal.timeout(asked.readTimeout ?? 30_000),
  });
  const bytes = Buffer.from(await answer.arrayBuffer());
  const headers = Object.fromEntries(answer.headers);
  // Errors and JSON come back as text, the rest as base64: a 404 of type image/png is text, a 200
  // of type audio/mpeg is base64.
  const text = answer.status >= 400 || /json/.test(headers['content-type'] ?? '');
  return {
    status: answer.status,
    url: answer.url,
    headers,
    data: bytes.toString(text ? 'utf8' : 'base64'),
  };
}

/** Puts the app in a phone: `before: (_, context) => inPhone(context)`. */
export async function inPhone(
  context: BrowserContext,
  options: Partial<PhoneOptions> & { files?: DeviceFiles } = {},
): Promise<void> {
  // `files` is split off here because it feeds the route and is no part of what the page's script
  // receives.
  const { files = {}, ...phone } = options;
  await context.exposeFunction('benchFetch', nativeRequest);
  await serveDevice(context, files);
  const all: PhoneOptions = { platform: 'android', without: [], answers: {}, ...phone };
  await context.addInitScript(installPhone, all);
  await serveRemote(context);
}

/** Pages that other programs open: a browser knows no token. */
const openPaths = ['/chatgpt/authorize', '/auth/callback'];

/** The desktop shell's local helper: it answers only who knows its token. */
export async function startHelper(): Promise<Peer & { token: string; plan: BenchPlan }> {
  const token = 'bench-helper';
  const plan = benchPlan();
  const peer = await startPeer(
    {
      'GET /health': () => ({ json: { ok: true } }),
      ...planRoutes(plan, (routes) => routes),
      '* /proxy': async (call): Promise<Reply> => {
        // These headers describe the caller's connection to the helper, not the one that the proxy
        // opens to the target.
        const { host, origin, referer, connection, ...headers } = call.headers;
        delete headers['x-tb-helper'];
        // `fetch` works out the length from the body it is given.
        delete headers['content-length'];
        // `fetch` throws when a GET or HEAD request has a body, even an empty one.
        const write = !/^(GET|HEAD)$/.test(call.method);
        try {
          const answer = await fetch(call.query.get('url') ?? '', {
            method: call.method,
            headers: headers as Record<string, string>,
            body: write ? new Uint8Array(call.body) : undefined,
          });
          // Only the content type is passed on. `fetch` has already unpacked a compressed body, so
          // the target's encoding and length would no longer fit these bytes.
          return {
            status: answer.status,
            headers: { 'Content-Type': answer.headers.get('content-type') ?? 'text/plain' },
            body: new Uint8Array(await answer.arrayBuffer()),
          };
        } catch (error) {
          // The extra header sets a request that failed here apart from a 502 that the target
          // itself sent.
          return {
            status: 502,
            headers: { 'x-tb-proxy-error': '1' },
            json: { error: { message: String(error) } },
          };
        }
      },
    },
    {
      cors: true,
      guard: ({ headers, path }) =>
        headers['x-tb-helper'] === token || openPaths.includes(path)
          ? undefined
          : { status: 401, json: { error: { message: 'Unknown caller' } } },
    },
  );
  // The returned peer is the started one with two fields added, and `plan` is the very object that
  // `planRoutes` was given.
  return Object.assign(peer, { token, plan });
}

/** Puts the app in a desktop shell: `before: (_, context) => onDesktop(context, { helper })`. */
export async function onDesktop(
  context: BrowserContext,
  options: Partial<Omit<DesktopOptions, 'helper'>> & {
    helper?: { url: string; token: string };
    /** Without them whoever serves the app answers for the songs, too. */
    contents?: DeviceFiles;
  } = {},
): Promise<void> {
  const { contents, helper = { url: 'http://localhost:9', token: '' }, ...desktop } = options;
  if (contents) await serveDevice(context, contents);
  // `helper` comes last and is cut down to two fields: the result of `startHelper` carries more,
  // and the init script's argument must be serialised to reach the page.
  const all: DesktopOptions = {
    platform: 'linux',
    folders: [],
    files: [],
    launchLinks: [],
    ...desktop,
    helper: { url: helper.url, token: helper.token },
  };
  await context.addInitScript(installDesktop, all);
  await serveRemote(context);
}
