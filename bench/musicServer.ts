/*
 * Runs a real music server as a child process for tests. startMusicServer writes the songs and a
 * settings file into a temporary folder, has the command line tool add a user and scan the songs,
 * then starts the server and waits until it answers. The returned handle shares the folder, the
 * address and the current process: stop and start replace the process and keep the rest, and
 * remove stops it before deleting the folder.
 */
import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import type { BrowserContext } from 'playwright-core';
import { listen } from '../scripts/site';

/**
 * Rejects when a program exits with a code other than zero; hasMusicServer turns that into false,
 * while startMusicServer lets it end the setup.
 */
const run = promisify(execFile);

export const musicServerPackages = 'supysonic python3-waitress';
export const musicServerLogin = { username: 'listener', password: 'pw' };

export interface MusicServer {
  url: string;
  /** Lets a test hear it: its songs come without CORS, which only the bench's recorder needs. */
  letHear(context: BrowserContext): Promise<void>;
  /** Off the network and back at the same address. */
  stop(): Promise<void>;
  start(): Promise<void>;
  /** For good. */
  remove(): Promise<void>;
}

/** The server and what it speaks HTTP with come in two packages. */
const lookForServer = `
server=$(command -v supysonic-server) &&
$(head -1 "$server" | cut -c3-) -c 'import waitress'`;

/**
 * The shell cuts "#!" off the first line of the server's script to learn which Python runs it:
 * "#!/usr/bin/python3" leads to /usr/bin/python3 -c 'import waitress'. A missing command and a
 * failed import both give false.
 */
export const hasMusicServer = (): Promise<boolean> =>
  run('sh', ['-c', lookForServer]).then(
    () => true,
    () => false,
  );

/**
 * Port 0 lets the system pick one. The probe closes before the number is returned, since the music
 * server has to bind the same port.
 */
async function freePort(): Promise<number> {
  const server = createServer();
  const port = await listen(server, 0);
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/** A real Subsonic server with these songs, by their paths. It listens on this computer only. */
export async function startMusicServer(
  songs: Record<string, Uint8Array>,
  port?: number,
): Promise<MusicServer> {
  const dir = mkdtempSync(join(tmpdir(), 'tembrel-music-server-'));
  for (const [path, bytes] of Object.entries(songs)) {
    const file = join(dir, 'music', path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, bytes);
  }
  writeFileSync(
    join(dir, '.supysonic'),
    `[base]
database_uri = sqlite:///${dir}/songs.db
[webapp]
cache_dir = ${dir}/cache
[daemon]
socket = ${dir}/daemon.sock
`,
  );
  // With HOME set to the temporary folder, the tool and the server read the .supysonic file
  // written above, not one in the user's own home.
  const options = { env: { ...process.env, HOME: dir }, cwd: dir };
  const order = (...args: string[]) => run('supysonic-cli', args, options);
  const { username, password } = musicServerLogin;
  await order('user', 'add', '-p', password, username);
  await order('folder', 'add', 'music', join(dir, 'music'));
  // In the foreground the command returns only when the scan is done, so the songs are in the
  // database before the server starts.
  await order('folder', 'scan', '--foreground', 'music');

  // Picked once, outside start, so a restart comes back at the same address.
  const at = port ?? (await freePort());
  const url = `http://localhost:${at}`;
  let server: ChildProcess | undefined;
  const start = async () => {
    const args = ['-S', 'waitress', '-h', 'localhost', '-p', `${at}`];
    server = spawn('supysonic-server', args, { ...options, stdio: 'ignore' });
    const until = Date.now() + 20_000;
    // Any HTTP answer counts as ready, even an error status, because fetch rejects only when no
    // answer comes.
    while (!(await fetch(`${url}/rest/ping`).catch(() => undefined))) {
      if (Date.now() > until) throw new Error('The music server did not start');
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  };
  const stop = async () => {
    const running = server;
    server = undefined;
    // A process that has already exited sends no second exit event, so waiting for one would never
    // end.
    if (!running || running.exitCode !== null) return;
    const ended = new Promise((resolve) => running.once('exit', resolve));
    running.kill();
    await ended;
  };
  await start();
  return {
    url,
    start,
    stop,
    async letHear(context) {
      await context.route(`${url}/rest/stream**`, async (route) => {
        // While the server is stopped this fetch fails, and the page gets a refused connection as
        // it would without the route.
        const response = await route.fetch().catch(() => undefined);
        if (!response) return route.abort('connectionrefused');
        const headers = { ...response.headers(), 'access-control-allow-origin': '*' };
        return route.fulfill({ response, headers });
      });
    },
    async remove() {
      await stop();
      rmSync(dir, { recursive: true, force: true });
    },
  };
}
