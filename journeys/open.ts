import { afterAll, inject, onTestFinished } from 'vitest';
import { type AccountServer, startAccountServer } from '../bench/account';
import { type ModelServer, startModelServer } from '../bench/models';
import { closeBrowser, type OpenApp, type OpenOptions, openApp as open } from '../bench/open';

export type { OpenApp } from '../bench/open';

afterAll(closeBrowser);

/**
 * The built app in a browser with an empty profile, for one test. It closes when the test ends.
 * Without an origin there is no account server behind it.
 */
export async function openApp(options: Partial<OpenOptions> = {}): Promise<OpenApp> {
  const app = await open({ origin: inject('site'), ...options });
  onTestFinished(() => app.close());
  return app;
}

/** A server of the listener's own that serves the app: `openApp({ origin: server.url })`. */
export async function accountServer(): Promise<AccountServer> {
  const server = await startAccountServer({ appDir: inject('appDir') });
  onTestFinished(() => server.stop());
  return server;
}

export async function modelServer(): Promise<ModelServer> {
  const server = await startModelServer();
  onTestFinished(() => server.stop());
  return server;
}
