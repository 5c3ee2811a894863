/*
 * Turns a provider's placement and the known devices into the texts and options that settings
 * show. runsOnLabel gives a short line for lists; runsOnChoice gives an editor either a note, a
 * full set of select props, or nothing. Both word a ChatGPT plan differently from a model with an
 * address, and runsOnChoice takes its words and its rule for suitable devices from one RunsOnTexts
 * table. Nothing is stored here: RunsOnField passes the pick on.
 */
import type { SelectOption } from '@/components';
import {
  isChatgptBrain,
  isPlaceable,
  type Placement,
  type ProviderKind,
  placedOn,
} from '@/core/brains';
import { type DevicesState, knownDeviceName, type LinkedDevice } from '@/stores';

/** Where a provider runs, for the line below its name. */
export function runsOnLabel(
  kind: ProviderKind,
  provider: Placement,
  devices: DevicesState,
): string | undefined {
  const deviceId = placedOn(kind, provider)?.deviceId;
  if (!deviceId) return undefined;
  const here = deviceId === devices.me?.id;
  const name = knownDeviceName(devices, deviceId);
  if (isChatgptBrain(kind, provider)) {
    return `Runs in the desktop app ${here ? 'here' : `on ${name ?? 'another computer'}`}`;
  }
  return `Runs on ${here ? 'this device' : (name ?? 'another device')}`;
}

/**
 * Select values are strings, so this one stands for "no single device". RunsOnField turns it back
 * into null, and it must never equal a device id.
 */
export const anyDevice = 'any';

const nouns: Record<ProviderKind, string> = {
  brain: 'model',
  voice: 'voice server',
  stt: 'speech-to-text server',
};

/**
 * The select variant has no note key at all, which lets a caller tell the two apart with `in`.
 */
export type RunsOnChoice =
  { note: string } | { note?: undefined; value: string; options: SelectOption[]; hint: string };

/** What an editor shows under "Runs on"; nothing for a provider that every device calls itself. */
export function runsOnChoice(
  kind: ProviderKind,
  provider: Placement,
  devices: DevicesState,
  isDesktop: boolean,
): RunsOnChoice | undefined {
  if (!isPlaceable(kind, provider)) return undefined;
  const texts = isChatgptBrain(kind, provider) ? chatgptTexts(isDesktop) : modelTexts(nouns[kind]);
  const placed = placedOn(kind, provider)?.deviceId;
  const { me, devices: others } = devices;
  if (!me) {
    // A device that isn't linked can't choose, only read. A placed provider names its device, and
    // an unknown name falls to the default in `elsewhere`. An unplaced ChatGPT plan has no
    // notLinked text, so its field disappears.
    const note = placed ? texts.elsewhere(knownDeviceName(devices, placed)) : texts.notLinked;
    return note ? { note } : undefined;
  }

  // This device comes first, so it also heads the list of options.
  const all = [me, ...others];
  const options = all
    .filter(texts.canRun)
    .map(({ id, name }) => ({ value: id, label: id === me.id ? `${name} ${texts.here}` : name }));
  // The current placement must stay among the options even when its device is gone or was filtered
  // out; otherwise the select would hold a value that it can't show. With "gone" saved, and a
  // phone and a Mac linked, the list is phone, Mac, "A removed device", then the choice for any
  // device.
  if (placed && !options.some(({ value }) => value === placed)) {
    const known = all.find(({ id }) => id === placed);
    options.push({ value: placed, label: known ? `${known.name} (not connected)` : texts.removed });
  }
  const chosen = options.find(({ value }) => value === placed);
  // No match means that nothing is placed, because a placed id was added above if it was missing.
  const hint = !chosen
    ? texts.anyHint
    : chosen.value === me.id
      ? texts.hereHint
      : texts.elsewhereHint(chosen.label);
  return {
    value: placed ?? anyDevice,
    options: [...options, { value: anyDevice, label: texts.any }],
    hint,
  };
}

interface RunsOnTexts {
  canRun(device: LinkedDevice): boolean;
  here: string;
  removed: string;
  any: string;
  anyHint: string;
  hereHint: string;
  elsewhereHint(device: string): string;
  /** While this device isn't linked: placed on another one, or not placed. */
  elsewhere(device: string | undefined): string;
  notLinked?: string;
}

const chatgptTexts = (isDesktop: boolean): RunsOnTexts => ({
  // The plan is used through the desktop app, so phones and browsers are never offered.
  canRun: ({ platform }) => platform === 'desktop',
  here: '(this computer)',
  removed: 'A removed computer',
  any: isDesktop ? 'Each desktop app itself' : 'Not one computer',
  anyHint:
    'Each desktop app uses its own ChatGPT sign-in; phones and browsers use your Tembrel server when it runs ChatGPT plan brains.',
  hereHint:
    'Your other devices use your ChatGPT plan through this computer while Tembrel is open here (end-to-end encrypted).',
  elsewhereHint: (device) =>
    `This device uses your ChatGPT plan through the Tembrel desktop app on ${device} while it is open there.`,
  elsewhere: (device = 'another of your computers') =>
    `The Tembrel desktop app on ${device}. Connect this device in Settings, Your devices, to use it from here.`,
});

const modelTexts = (noun: string): RunsOnTexts => ({
  // Phones count as well as computers here; only browsers are left out.
  canRun: ({ platform }) => platform !== 'web',
  here: '(this device)',
  removed: 'A removed device',
  any: 'Any device can reach it',
  anyHint: `Every device calls this address itself. Pick this for a ${noun} on a server all your devices reach.`,
  hereHint: `Your other devices use this ${noun} through this device while Tembrel is open here, also away from home (end-to-end encrypted).`,
  elsewhereHint: (device) => `This device uses it through ${device} while Tembrel is open there.`,
  elsewhere: (device = 'Another of your devices') =>
    `${device}. Connect this device in Settings, Your devices, to use this ${noun} through it.`,
  notLinked: `This device only. Connect it in Settings, Your devices, and your other devices can use this ${noun} through it, also away from home.`,
});
