import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize, sep } from 'node:path';

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
};

/** Paths that belong to an account server. A page must never answer for one that isn't there. */
const serverPath = /^\/(api|auth|mcp)(\/|$)/;

export interface SiteFile {
  type: string;
  cache: string;
  body: Buffer;
}

/**
 * The file a request gets from the built app. Pages are addresses without an ending: a sign-in
 * may return to any of them, and the app reads the rest of the address itself.
 */
async function siteFile(dir: string, path: string): Promise<SiteFile | undefined> {
  if (serverPath.test(path)) return undefined;
  const ending = extname(path);
  const name = ending ? normalize(path) : '/index.html';
  const type = types[ending || '.html'];
  if (!type || name.includes(`..${sep}`)) return undefined;
  try {
    return {
      type,
      cache: name.startsWith(`${sep}assets`) ? 'public, max-age=31536000, immutable' : 'no-cache',
      body: await readFile(join(dir, name)),
    };
  } catch {
    return undefined;
  }
}

export async function answerFromSite(
  dir: string,
  request: IncomingMessage,
  response: ServerResponse,
  change: (file: SiteFile) => SiteFile = (file) => file,
): Promise<void> {
  const path = pathOf(request);
  // The app asks every address it comes from for an account server, and later for a newer version.
  // Here is none, and that's no error.
  if (path === '/api/config' || path === '/api/health') {
    response.writeHead(204).end();
    return;
  }
  const file = path && /^(GET|HEAD)$/.test(request.method ?? '') ? await siteFile(dir, path) : null;
  if (!file) {
    response.writeHead(404, { 'Content-Type': 'text/plain' }).end('Not found');
    return;
  }
  const { type, cache, body } = change(file);
  response.writeHead(200, { 'Content-Type': type, 'Cache-Control': cache });
  response.end(request.method === 'HEAD' ? undefined : body);
}

function pathOf(request: IncomingMessage): string | undefined {
  try {
    return decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname);
  } catch {
    return undefined;
  }
}

/** Opens a server to this computer only; port 0 takes any free one. Resolves to the port. */
export async function listen(server: Server, port: number): Promise<number> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', resolve);
  });
  return (server.address() as AddressInfo).port;
}

export function hangUp(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}

export async function serveSite(
  dir: string,
  port: number,
): Promise<{ url: string; close: () => Promise<void> }> {
  const server = createServer((request, response) => void answerFromSite(dir, request, response));
  const taken = await listen(server, port);
  return { url: `http://localhost:${taken}`, close: () => hangUp(server) };
}
