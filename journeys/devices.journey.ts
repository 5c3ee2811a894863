/*
 * Plays several devices of one account against a bench server that can also act dishonestly.
 * Devices join by comparing codes or by the recovery key, and the tests check both the screens and
 * what the server was sent. The server's show hook decides which public key a device is said to
 * have, while the account's own list keeps the real one. That difference lets a test swap keys and
 * see that no device is let in and no account key can be opened. After a change behind the pages'
 * backs, the list has to be announced and fetched before the next press.
 */
import { expect, test } from 'vitest';
import {
  newAccountKey,
  newDeviceKeyPair,
  unwrapAccountKey,
  wrapAccountKey,
} from '@/core/account/keys';
import type { AccountServer } from '../bench/account';
import { login } from './account';
import { connect, openDevice, press, setUp, shownCode } from './linked';
import { accountServer, type OpenApp } from './open';

const says = ({ page }: OpenApp, text: string) => page.getByText(text).first().waitFor();

/**
 * The server's own record of the account, with the real keys, not the list as it is shown to
 * devices.
 */
const listedBy = (server: AccountServer) =>
  server.devices.of(server.users.byEmail(login.email)?.id ?? '');

/** To the first device, all others have this key from now on. */
function nameKey(server: AccountServer, publicKey: string): void {
  const [first] = listedBy(server).devices;
  // Only the first device as viewer gets the false key, and only for the others. It still sees its
  // own key unchanged, and all other viewers see the truth.
  server.devices.show = (device, viewer) =>
    viewer === first?.id && device !== first ? { ...device, publicKey } : device;
}

test('a new device gets in when the codes match and the listener says so, and not by a key press', async () => {
  const server = await accountServer();
  const a = await openDevice(server, { shares: true });
  // Six groups of four, from digits and capitals without I, L, O and U, which are easily misread.
  expect(await setUp(a)).toMatch(/^([0-9A-HJKMNP-TV-Z]{4}-){5}[0-9A-HJKMNP-TV-Z]{4}$/);
  const b = await openDevice(server);
  await a.page.goto(`${server.url}/#/library/search`);
  const search = a.page
    .getByRole('searchbox')
    .or(a.page.getByPlaceholder(/^Songs/))
    .first();
  await search.click();

  // Types on while the request comes in: 60 presses with 40 milliseconds between them last at
  // least 2.4 seconds. Enter and Space would press a button that took the focus, so a prompt that
  // did so would be approved by accident.
  const typing = (async () => {
    for (let at = 0; at < 60; at++) {
      await a.page.keyboard.press(['a', 'Enter', 'Space'][at % 3] ?? 'a');
      await a.page.waitForTimeout(40);
    }
  })();
  await press(b.page, 'Connect this device');
  await says(b, 'Waiting for approval');
  await says(a, 'Chrome on Linux wants to play your music');
  const code = await shownCode(b);
  expect(await shownCode(a)).toBe(code);
  // All presses have to be over before the test goes on, and the request must still be open then.
  await typing;
  // Another request doesn't take the place of the one whose code is being compared.
  const c = await openDevice(server);
  // The wait is set up before the press, so the answer that tells A about the third device cannot
  // slip by.
  const heard = a.page.waitForResponse(`${server.url}/api/devices`);
  await press(c.page, 'Connect this device');
  await heard;
  await says(c, 'Waiting for approval');
  expect(await shownCode(a)).toBe(code);

  // The server exchanges the new device's key now that the codes are compared.
  const { devices } = server;
  // Kept because nameKey replaces the hook, and the honest one is needed again below.
  const { show } = devices;
  const { publicKey } = await newDeviceKeyPair();
  nameKey(server, publicKey);
  // Approving before A has fetched the swapped key would test the old list, so the press waits for
  // this answer.
  const listed = a.page.waitForResponse(`${server.url}/api/devices`);
  devices.changed(listedBy(server));
  await listed;
  await press(a.page, 'Approve');
  await says(a, "Chrome on Linux's request changed. Start the approval again.");
  // The refusal is made on the device: no approval has left it.
  expect(server.callsTo('POST /api/devices/:id/approve')).toEqual([]);
  devices.show = show;
  const listedAgain = a.page.waitForResponse(`${server.url}/api/devices`);
  devices.changed(listedBy(server));
  await listedAgain;

  await press(a.page, 'Approve');
  await says(a, 'Chrome on Linux can play your music now');
  // The server could have let it in by itself: the new device, too, waits for the listener's word.
  await says(b, 'Did Chrome on Linux show this code?');
  expect(await shownCode(b)).toBe(code);
  await press(b.page, 'Codes match');
  await says(b, 'This device');
  expect([...a.errors, ...b.errors]).toEqual([]);
});

test('a server that gives out keys of its own gets no device in, and no key out', async () => {
  const server = await accountServer();
  const { devices } = server;
  const own = await newDeviceKeyPair();
  const a = await openDevice(server, { shares: true });
  await setUp(a);
  const account = listedBy(server);
  const [{ id: idOfA = '' } = {}] = account.devices;
  const b = await openDevice(server);

  // The key is swapped before B asks, so A never sees the real one. The warning comes from A
  // comparing the listed key with the one it was given.
  nameKey(server, own.publicKey);
  await press(b.page, 'Connect this device');
  await says(
    a,
    "Chrome on Linux has another key than the one this device was given. Don't approve it; ask again on Chrome on Linux.",
  );
  expect(await a.page.getByRole('button', { name: 'Approve' }).count()).toBe(0);

  // It approves the device by itself. A, which would ask for the codes again, is away.
  await a.close();
  // Of the two devices, the one that is not A.
  const joining = account.devices.find(({ id }) => id !== idOfA);
  if (!joining || !account.key) throw new Error('Nobody joins');
  const { id: keyId } = account.key;
  // The wrapping uses B's real public key, so B could open it. What makes B refuse is that the key
  // inside is the server's invention and not one that A approved.
  const wrapped = await wrapAccountKey(newAccountKey(), keyId, joining.id, joining.publicKey);
  devices.approve(account, joining, wrapped);
  await says(b, 'That approval could not be checked. Approve again.');
  // B does not go on with the spoiled request: a pending device with another id must appear.
  const asksAnew = () =>
    account.devices.some(({ id, status }) => id !== joining.id && status === 'pending');
  await expect.poll(asksAnew).toBe(true);
});

test('a server that names a key of its own for a device gets nothing it can open', async () => {
  const server = await accountServer();
  const own = await newDeviceKeyPair();
  server.devices.show = (device) => ({ ...device, publicKey: own.publicKey });
  const { page } = await openDevice(server);
  await press(page, 'Set up on this device');
  // Without at least one call the loop below would check nothing and pass.
  await expect.poll(() => server.callsTo('POST /api/devices/key').length).toBeGreaterThan(0);
  for (const { json } of server.callsTo('POST /api/devices/key')) {
    const { keyId, wrappedKey } = json as { keyId: string; wrappedKey: string };
    for (const { id } of listedBy(server).devices) {
      // Tries the private half of the server's key for every listed device, with the id the key
      // was wrapped for among them.
      const opened = unwrapAccountKey(wrappedKey, id, own.privateJwk, keyId);
      await expect(opened).rejects.toThrow('This device cannot open the key it was given');
    }
  }
});

test('the recovery key connects a device when no other is at hand', async () => {
  const server = await accountServer();
  const a = await openDevice(server);
  const key = await setUp(a);
  await a.page.close();
  const b = await openDevice(server);
  await press(b.page, 'Connect this device');
  await press(b.page, 'Use recovery key');
  const field = b.page.getByLabel('Recovery key');

  // Well formed but wrong, so it gets past the format and fails on opening the account key.
  await field.fill('0000-0000-0000-0000-0000-0000');
  await field.press('Enter');
  await says(b, 'That recovery key does not open your account key');
  // The wrong key is found out on the device, and the server is not asked.
  expect(server.callsTo('POST /api/devices/me/recover')).toEqual([]);

  // Lower case, double spaces for the dashes and the letter o for zero must all be forgiven:
  // 'A0B1-' is typed as 'aob1  '. The alphabet has no O, so an o can only mean 0.
  await field.fill(key.toLowerCase().replaceAll('-', '  ').replaceAll('0', 'o'));
  await field.press('Enter');
  await says(b, 'This device is connected');
});

test('whoever starts over is alone with the new key until the others are approved again', async () => {
  const server = await accountServer();
  const a = await openDevice(server, { shares: true });
  await setUp(a);
  const b = await openDevice(server);
  await connect(b, a);
  await press(a.page, 'Rename this device');
  await a.page.getByLabel('Name', { exact: true }).fill('Kitchen');
  await press(a.page, 'Save');
  // The new name has to reach B first, because the notice after the reset names the device by it.
  await says(b, 'Kitchen');

  await press(a.page, 'Start over');
  await a.page.getByRole('dialog').getByRole('button', { name: 'Start over' }).click();
  await says(a, 'You started over with a new key.');
  await a.page.getByLabel('I saved my recovery key').check();
  await press(a.page, 'Done');
  await says(b, "Your devices was reset from Kitchen. If this wasn't you, change your password.");
  await press(b.page, 'Connect this device again');
  // Here B confirms before A approves, the other way round from the first test, and it has to work
  // as well.
  await press(b.page, 'Codes match');
  await press(a.page, 'Approve');
  await says(b, 'This device');
  // B comes back without leaving a second entry behind.
  expect(listedBy(server).devices).toHaveLength(2);
});
