import type { Page } from 'playwright-core';
import type { AccountServer } from '../bench/account';
import type { OpenOptions } from '../bench/open';
import { signedIn } from './account';
import type { OpenApp } from './open';

export const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).click();

/** A device on the page that links it. One that shares is a browser which does as an app would. */
export const openDevice = (
  server: AccountServer,
  { shares = false, ...options }: Partial<OpenOptions> & { shares?: boolean } = {},
): Promise<OpenApp> =>
  signedIn(server, {
    path: '/#/settings/devices',
    ...options,
    before: async (page, context) => {
      if (shares) await page.addInitScript(() => localStorage.setItem('tembrel.serveDevices', '1'));
      await options.before?.(page, context);
    },
  });

/** Makes the account's key on a device. Gives the recovery key as it is shown. */
export async function setUp({ page }: OpenApp): Promise<string> {
  await press(page, 'Set up on this device');
  await page.getByText('Your recovery key', { exact: true }).waitFor();
  const groups = await page.locator('.qn-recovery-key__groups > [aria-hidden]').allInnerTexts();
  await page.getByLabel('I saved my recovery key').check();
  await press(page, 'Done');
  return groups.join('-');
}

/** The digits that a device shows. */
export async function shownCode({ page }: OpenApp): Promise<string> {
  const code = page.locator('.qn-pair-code:not([data-loading]) > [aria-hidden]');
  await code.first().waitFor();
  return (await code.allInnerTexts()).join(' ');
}

/** Connects a device, which another one lets in. */
export async function connect(joining: OpenApp, approving: OpenApp): Promise<void> {
  await press(joining.page, 'Connect this device');
  await press(joining.page, 'Codes match');
  await press(approving.page, 'Approve');
  await joining.page.getByText('This device', { exact: true }).waitFor();
}

/** Leaves a page no way to another device but the account's server. */
export const throughServer = (page: Page) =>
  page.addInitScript(() => {
    const Peer = window.RTCPeerConnection;
    window.RTCPeerConnection = class extends Peer {
      constructor(config?: RTCConfiguration) {
        super({ ...config, iceTransportPolicy: 'relay' });
      }
    };
  });
