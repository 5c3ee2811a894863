/*
 * Lets two linked devices work together through the bench server's hub, which passes their
 * messages on and notes them. One device lends its model to the other, a second tab takes over a
 * device's line, and a change reaches a device that was cut off. The tests look at three places:
 * the page, the records each device keeps, and the hub's list of who is online and what it
 * received.
 */
import { expect, test } from 'vitest';
import { brainAt } from '../bench/brains';
import { readRecords, writeRecords } from '../bench/records';
import { login } from './account';
import { connect, openDevice, press, setUp, throughServer } from './linked';
import { accountServer, modelServer, type OpenApp } from './open';
import { studioHosts } from './studio';

/** All that a device keeps, as text. */
const kept = ({ page }: OpenApp) =>
  page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const db = await answer(indexedDB.open('tembrel'));
    // All reads start before the first is awaited, each in its own transaction, and tables added
    // later are covered as well.
    const tables = [...db.objectStoreNames].map((name) =>
      answer(db.transaction(name).objectStore(name).getAll()),
    );
    return JSON.stringify(await Promise.all(tables));
  });

test('the hosts on one device think with the model of another, whose key stays there', {
  timeout: 180_000,
}, async () => {
  const server = await accountServer();
  const models = await modelServer();
  models.usually('Greetings from the kitchen.');
  const a = await openDevice(server, { shares: true });
  await setUp(a);
  const account = server.devices.of(server.users.byEmail(login.email)?.id ?? '');
  // Read while A is the only device, so the first entry is A.
  const [{ id: kitchen = '' } = {}] = account.devices;
  const b = await openDevice(server, { before: throughServer });
  await connect(b, a);

  // Both devices get the same brain, which names A as the place to run. Only A's copy carries the
  // key.
  const placed = brainAt(models.url, { runsOn: { deviceId: kitchen } });
  const hosts = studioHosts.map((id) => ({ id, brainId: placed.id }));
  await writeRecords(a.page, { brains: [{ ...placed, apiKey: 'kitchen-secret' }] });
  await a.page.reload();
  await a.page.getByText('This device', { exact: true }).waitFor();
  // Else the account's own hosts, which are still coming in, would take the place of these.
  await b.page.reload({ waitUntil: 'networkidle' });
  await writeRecords(b.page, { brains: [placed], hosts });
  // The reload cut A's line. Until A is online again, B's message would have nobody to think for
  // it.
  await expect.poll(() => server.devices.hub.onlineIds(account)).toContain(kitchen);
  await b.page.goto(`${server.url}/#/`);
  await b.page.getByRole('button', { name: 'Message the hosts' }).first().click();
  await b.page.getByLabel('Message', { exact: true }).fill('purple elephants');
  await b.page.keyboard.press('Enter');
  await b.page.getByText('Greetings from the kitchen.').waitFor();

  // The model server sees other chats too, so the right one is found by the words B typed.
  const chat = models.chats.find(({ last }) => last.includes('purple elephants'));
  expect(chat?.call.headers.authorization).toBe('Bearer kitchen-secret');
  const passedOn = server.devices.hub.received.flatMap(({ bytes = [] }) => [...bytes]);
  // Makes sure that something was passed on, since the next check would also hold for an empty
  // list.
  expect(passedOn.length).toBeGreaterThan(1000);
  // The hub carries the conversation but cannot read it: the typed word must not appear in its
  // bytes.
  expect(Buffer.from(passedOn).includes('elephants')).toBe(false);
  expect(await kept(b)).not.toContain('kitchen-secret');
});

test('a device stays there for the others when the tab that spoke for it is closed', async () => {
  const server = await accountServer();
  const { page, context, log } = await openDevice(server);
  await press(page, 'Set up on this device');
  const { devices } = server;
  const online = () => devices.hub.onlineIds(devices.of('user-1')).length;
  // The same browser context means the same device, so this tab competes with the first for one
  // socket.
  const second = await context.newPage();
  await second.goto(`${server.url}/#/library`);
  await expect.poll(() => log.join()).toContain('another tab of this device took the socket');
  await second.close();
  // Gives the closing tab's line time to drop, so that the count below is not still that of the
  // closed tab.
  await page.waitForTimeout(300);
  await expect.poll(online).toBe(1);
});

test('what changed while a device had no line to the others reaches it once it has one', async () => {
  const server = await accountServer();
  const a = await openDevice(server);
  await setUp(a);
  const b = await openDevice(server);
  await connect(b, a);
  const { hub } = server.devices;
  const [, { id = '' } = {}] = server.devices.of('user-1').devices;
  // The joining itself leads to a sync or two.
  await b.page.waitForTimeout(5000);
  // B stays listed but is told nothing. The syncs from joining had to be over first, as one of
  // them might have brought the change along.
  hub.deaf.add(id);
  const written = () => server.callsTo('PUT /api/sync').length;
  const before = written();
  await writeRecords(a.page, { hosts: [{ id: 'nova', name: 'Nova', updatedAt: Date.now() }] });
  // Becoming visible makes A sync, and the rising number of PUT calls shows that the change is on
  // the server before B gets its line back.
  await a.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect.poll(written).toBeGreaterThan(before);
  // Hearing comes back before the hang-up, so that B's new connection is a working one. Nobody
  // announces the change again, so B has to ask for what it missed.
  hub.deaf.delete(id);
  hub.hangUp();
  const names = async () => (await readRecords(b.page, 'hosts')).map(({ name }) => name);
  await expect.poll(names).toContain('Nova');
});
