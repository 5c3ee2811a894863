import { AsyncLocalStorage } from 'node:async_hooks';
import { inject, onTestFinished, type TestContext, test } from 'vitest';
import { type AccountServer, startAccountServer } from '../bench/account';
import { type ModelServer, startModelServer } from '../bench/models';
import { type OpenApp, type OpenOptions, openApp as open } from '../bench/open';

export type { OpenApp } from '../bench/open';

const alongside = new AsyncLocalStorage<TestContext>();
const whenFinished = (end: () => unknown): void =>
  (alongside.getStore()?.onTestFinished ?? onTestFinished)(async () => {
    await end();
  });

/**
 * A test that mostly waits for songs and hosts to be heard: those of a file run side by side in one
 * browser. They take `expect` from their argument, which knows whose it is.
 */
export const listening = (
  name: string,
  run: (context: TestContext) => Promise<void>,
  timeoutMs?: number,
): void => test.concurrent(name, (context) => alongside.run(context, run, context), timeoutMs);

/**
 * The built app in a browser with an empty profile, for one test. It closes when the test ends.
 * Without an origin there is no account server behind it.
 */
export async function openApp(options: Partial<OpenOptions> = {}): Promise<OpenApp> {
  const app = await open({ origin: inject('site'), ...options });
  whenFinished(() => app.close());
  return app;
}

/** A server of the listener's own that serves the app: `openApp({ origin: server.url })`. */
export async function accountServer(): Promise<AccountServer> {
  const server = await startAccountServer({ appDir: inject('appDir') });
  whenFinished(() => server.stop());
  return server;
}

export async function modelServer(): Promise<ModelServer> {
  const server = await startModelServer();
  whenFinished(() => server.stop());
  return server;
}
