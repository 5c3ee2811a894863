/*
 * Checks the label below a provider and the choice in its editor against two device states: one
 * linked to a Mac and a browser, one not linked at all. The small builders make providers that
 * differ only in kind and placement, so a changed text points to one of those.
 */
import { expect, test } from 'vitest';
import type { Placement } from '@/core/brains';
import type { RunsOn } from '@/core/db';
import type { DevicesState, LinkedDevice } from '@/stores';
import { anyDevice, runsOnChoice, runsOnLabel } from './runsOn';

const device = (id: string, platform: LinkedDevice['platform']): LinkedDevice => ({
  id,
  name: id,
  platform,
  online: true,
});
const linked: DevicesState = {
  me: device('Phone', 'android'),
  devices: [device('Mac', 'desktop'), device('Firefox', 'web')],
};
/**
 * There is no `me` here, which is what makes runsOnChoice answer with a note or nothing. The name
 * of the Mac can come only from formerNames.
 */
const alone: DevicesState = { devices: [], formerNames: { Mac: 'Mac' } };

/**
 * Leaves the key out when no placement is given, because a missing runsOn and a null one are
 * different cases: null is a decision that no single device runs it.
 */
const local = (runsOn?: RunsOn): Placement => ({
  kind: 'openai',
  baseUrl: 'http://192.168.1.20/v1',
  ...(runsOn !== undefined && { runsOn }),
});
const plan = (runsOn?: RunsOn): Placement => ({ ...local(runsOn), kind: 'chatgpt' });

test.each<[string, Placement, DevicesState, string | undefined]>([
  ['here', local({ deviceId: 'Phone' }), linked, 'Runs on this device'],
  ['elsewhere', local({ deviceId: 'Mac' }), linked, 'Runs on Mac'],
  ['on a removed device', local({ deviceId: 'gone' }), linked, 'Runs on another device'],
  ['on a plan elsewhere', plan({ deviceId: 'Mac' }), linked, 'Runs in the desktop app on Mac'],
  ['nowhere for good', local(null), linked, undefined],
])('a brain that runs %s', (_, brain, devices, label) => {
  expect(runsOnLabel('brain', brain, devices)).toBe(label);
});

test('a linked device offers those that can run the model, and keeps one that is gone', () => {
  // Firefox is missing from the options since a browser can't run a model. The id "gone" matches
  // no device, yet it stays selectable as a removed one.
  const choice = runsOnChoice('brain', local({ deviceId: 'gone' }), linked, false);
  expect(choice).toMatchObject({
    value: 'gone',
    options: [
      { label: 'Phone (this device)' },
      { label: 'Mac' },
      { label: 'A removed device' },
      { label: 'Any device can reach it' },
    ],
  });
  // A plan needs a desktop app, so the phone drops out as well and only the Mac is left.
  expect(runsOnChoice('brain', plan(null), linked, false)).toMatchObject({
    value: anyDevice,
    options: [{ label: 'Mac' }, { label: 'Not one computer' }],
  });
});

test('a device that is not linked only says where the model runs', () => {
  const note = (provider: Placement) => runsOnChoice('brain', provider, alone, false);
  expect(note(local({ deviceId: 'Mac' }))).toEqual({
    note: 'Mac. Connect this device in Settings, Your devices, to use this model through it.',
  });
  expect(note(local())).toMatchObject({ note: expect.stringMatching(/^This device only\./) });
  expect(note(plan())).toBeUndefined();
  // A public address can't be placed, so even the note for devices that aren't linked stays away.
  expect(note({ kind: 'openai', baseUrl: 'https://api.example.com' })).toBeUndefined();
});
