/*
 * Opens devices of one account and pairs them, for measurements that need two. Each device signs
 * in before its page loads, and the pairing then calls the manager inside both pages in turn. Each
 * step waits for the state that the step before brings about, so their order cannot be changed.
 */
import type { AccountServer } from '../../bench/account';
import { type OpenApp, openApp } from '../../bench/open';
import type { DevicesState } from '../../core/devices';
import { installClock } from './clock';

export const login = { email: 'ada@example.com', password: 'a long password' };

export interface Manager {
  state: DevicesState;
  setup(): Promise<unknown>;
  join(): Promise<void>;
  pair(id: string): Promise<void>;
  approve(id: string): Promise<void>;
  codeMatches(code: string): Promise<void>;
  setServing(on: boolean): Promise<void>;
}

declare const __tembrel: { devices: { manager: Manager } };

/**
 * Can be called right after a load: until the app has put its manager into the window, the test is
 * false and the wait goes on.
 */
export const inPhase = ({ page }: OpenApp, phase: string) =>
  page.waitForFunction(
    (phase) => '__tembrel' in window && __tembrel.devices?.manager?.state.phase === phase,
    phase,
  );

export async function openDevice(server: AccountServer, shares: boolean): Promise<OpenApp> {
  return openApp({
    origin: server.url,
    path: '/#/library',
    worker: true,
    before: async (page, context) => {
      const headers = { 'X-Tembrel': '1' };
      await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
      await page.addInitScript(installClock);
      // Set before the app's own code runs, and again at each load, so a reload keeps the device
      // sharing.
      if (shares) await page.addInitScript(() => localStorage.setItem('tembrel.serveDevices', '1'));
    },
  });
}

/** Lets a device of the account in, as the listener does who compares the codes. */
export async function connect(a: OpenApp, b: OpenApp): Promise<void> {
  await inPhase(b, 'join');
  await b.page.evaluate(() => __tembrel.devices.manager.join());
  // While no device is pending this yields undefined, which keeps the wait going; the first id
  // found ends it.
  const id = await a.page
    .waitForFunction(
      () => __tembrel.devices.manager.state.devices.find(({ status }) => status === 'pending')?.id,
    )
    .then((found) => found.jsonValue());
  await a.page.evaluate((id = '') => __tembrel.devices.manager.pair(id), id);
  // Approving needs this stage, which the pairing reaches only some time after `pair` was called.
  await a.page.waitForFunction(
    (id = '') => __tembrel.devices.manager.state.approvals?.get(id)?.stage === 'code',
    id,
  );
  await a.page.evaluate((id = '') => __tembrel.devices.manager.approve(id), id);
  const code = await b.page
    .waitForFunction(() => __tembrel.devices.manager.state.pairing?.code)
    .then((shown) => shown.jsonValue());
  // The code that this page shows is handed straight back to it, without a look at the other
  // device.
  await b.page.evaluate((code = '') => __tembrel.devices.manager.codeMatches(code), code);
  await inPhase(b, 'ready');
}
