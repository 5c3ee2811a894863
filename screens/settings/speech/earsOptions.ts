/*
 * Works out the choices for what a device listens with. The device's own recognition comes first
 * in the list, followed by the engines in their given order. The labels depend on whose device it
 * is and how much room there is.
 */
import type { SelectOption } from '@/components';
import { choicePhone, type SttProvider } from '@/core/db';
import { isNative } from '@/core/platform';
import { chooseEars } from '@/core/voice';
import type { LinkedDevice } from '@/stores';

/**
 * 'this' stands for the device in use, whose wording comes from isNative rather than from a linked
 * record.
 */
export type EarsPlatform = LinkedDevice['platform'] | 'this';

/** What a device's own speech recognition is called in a list of engines. */
export function recognizerLabel(
  platform: EarsPlatform,
  recognizer: boolean,
  { compact }: { compact?: boolean } = {},
): string {
  // The entry stays in the list without a recognizer, since typing is then the choice it stands
  // for.
  if (!recognizer) return compact ? 'None (type)' : 'No speech to text here (type)';
  if (platform === 'this')
    return isNative ? "This phone's speech recognition" : "This browser's speech recognition";
  const owner = platform === 'android' || platform === 'ios' ? 'phone' : 'browser';
  if (compact) return `${owner === 'phone' ? "Phone's" : "Browser's"} recognition`;
  return `The ${owner}'s speech recognition`;
}

interface EarsDevice {
  id?: string;
  platform: EarsPlatform;
  recognizer: boolean;
}

/** What a device can listen with, and what it does without a choice. */
export function earsOptions(
  providers: readonly SttProvider[],
  { id, platform, recognizer }: EarsDevice,
  texts?: { compact?: boolean },
): { options: SelectOption[]; usual: string } {
  // No stored choice is passed in, so the answer is the default even when the device has picked
  // something else.
  const usual = chooseEars({ providers, recognizer, me: id });
  return {
    options: [
      { value: choicePhone, label: recognizerLabel(platform, recognizer, texts) },
      ...providers.map(({ id, name }) => ({ value: id, label: name })),
    ],
    usual: usual.kind === 'stt' ? usual.provider.id : choicePhone,
  };
}
