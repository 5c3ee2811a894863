/*
 * Resolves what one device uses in place of the account-wide choice, and edits and merges the map
 * of these choices. Under `brains`, `voices` and `stt`, a replacement is keyed by the account-wide
 * id it stands in for. Nothing is changed in place: setting and merging return new maps, and the
 * `at` that setDeviceChoice stamps later decides which entry mergeDeviceChoices keeps.
 */
import type { DeviceChoiceEntry, DeviceChoices, Time } from './types';

/** As `ears`: the phone's own recognizer. */
export const choicePhone = 'phone';
/** In place of a brain: none on this device. */
export const choiceNone = 'none';

type Choices = DeviceChoices | undefined;

const entryOf = (choices: Choices, device: string | undefined) =>
  device ? choices?.[device] : undefined;

export function chosenBrainId(
  choices: Choices,
  device: string | undefined,
  brainId: string,
): string | null {
  const chosen = entryOf(choices, device)?.brains?.[brainId] ?? brainId;
  return chosen === choiceNone ? null : chosen;
}

export const chosenVoiceId = (
  choices: Choices,
  device: string | undefined,
  voiceId: string,
): string => entryOf(choices, device)?.voices?.[voiceId] || voiceId;

export const chosenEars = (choices: Choices, device: string | undefined): string | undefined =>
  entryOf(choices, device)?.ears;

export type DeviceChoice =
  | { kind: 'ears'; value?: string }
  | { kind: 'brains' | 'voices' | 'stt'; from: string; value?: string };

export function setDeviceChoice(
  choices: Choices,
  device: string,
  choice: DeviceChoice,
  now: Time = Date.now(),
): DeviceChoices {
  // Clearing a choice renews `at` too, so that the cleared entry wins over an older one in a
  // merge.
  const entry: DeviceChoiceEntry = { ...choices?.[device], at: now };
  if (choice.kind === 'ears') {
    if (choice.value) entry.ears = choice.value;
    else delete entry.ears;
  } else {
    const { kind, from, value } = choice;
    // With `{ a: 'none' }` stored, choosing 'a' for 'a' leaves `{}`: the common choice is the
    // absence of a key.
    const { [from]: _former, ...rest } = entry[kind] ?? {};
    entry[kind] = value && value !== from ? { ...rest, [from]: value } : rest;
  }
  return { ...choices, [device]: entry };
}

/** Device by device the later entry wins; a tie goes to the incoming one. */
export function mergeDeviceChoices(local: Choices, incoming: Choices): Choices {
  if (!local && !incoming) return undefined;
  const merged = { ...local };
  for (const [device, entry] of Object.entries(incoming ?? {}))
    if (!merged[device] || (entry.at ?? 0) >= (merged[device].at ?? 0)) merged[device] = entry;
  return merged;
}
