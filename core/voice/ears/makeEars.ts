import { brainsPorts, getModelStatus, isLoopbackUrl, markFellBack, placedOn } from '@/core/brains';
import { chosenEars, getKv, getSettings, listSttProviders, type SttProvider } from '@/core/db';
import { abortable } from '@/core/flow';
import { isNative } from '@/core/platform';
import { devicesStore, isDeviceOnline, linkedDeviceName, myDeviceId } from '@/core/server';
import { chooseEars, hasPhoneRecognizer, sttEarsKey } from './chooseEars';
import { nativeEars } from './nativeEars';
import { RecordedEars } from './recordedEars';
import { transcribeWithFallback } from './transcribe';
import type { Ears } from './types';
import { isMobileTouch, webEars } from './webEars';

/** Computers keep the microphone open between the turns of a call. */
const keepOpenMs = 20_000;

const noEars: Ears = {
  kind: 'none',
  overlap: false,
  listen: ({ signal }) => abortable(new Promise<never>(() => {}), signal),
};

async function deviceEars(language: string): Promise<Ears> {
  if (!(await hasPhoneRecognizer())) return noEars;
  return isNative ? nativeEars(language) : webEars(language);
}

async function storedChoice(me: string | undefined): Promise<string | undefined> {
  if (me) return chosenEars((await getSettings()).deviceChoices, me);
  const choice = (await getKv<string>(sttEarsKey))?.value;
  return choice || undefined;
}

/** What a call listens with on this device. */
export async function makeEars(hostLanguage?: string): Promise<Ears> {
  const language = hostLanguage || globalThis.navigator?.language || 'en-US';
  const me = myDeviceId();
  const [own, providers, choice] = await Promise.all([
    deviceEars(language),
    listSttProviders(),
    storedChoice(me),
  ]);
  const pick = chooseEars({ choice, providers, recognizer: own.kind !== 'none', me });
  return pick.kind === 'phone' ? own : recordedEarsFor(pick.provider, language, own);
}

function recordedEarsFor(provider: SttProvider, language: string, backup: Ears): Ears {
  const onPhone = isNative || isMobileTouch();
  return new RecordedEars({
    name: provider.name,
    transcribe: (clip, signal) => transcribeWithFallback(provider, clip, { language, signal }),
    outOfReach: () => outOfReach(provider),
    backup,
    onStandIn: () => markFellBack('stt', provider.id),
    overlap: !onPhone,
    keepOpenMs: onPhone ? 0 : keepOpenMs,
  });
}

/**
 * Why nobody needs to ask the provider now. Only for one that answers on its own device alone, when
 * that device is surely off: anything else may still be reached.
 */
function outOfReach(provider: SttProvider): string | undefined {
  const { id, name, baseUrl, fallbackId } = provider;
  const deviceId = placedOn('stt', provider)?.deviceId;
  const { me } = devicesStore.getState();
  if (!deviceId || !me || deviceId === me.id || fallbackId || !isLoopbackUrl(baseUrl)) return;
  if (isDeviceOnline(deviceId)) return;
  if (!me.online) {
    // Who is there is only known while this device is connected itself.
    brainsPorts.deviceLinks.wake();
    return;
  }
  const status = getModelStatus('stt', id);
  if (status?.state === 'device-offline' && status.detail) return status.detail;
  const device = linkedDeviceName(deviceId);
  return device
    ? `${device} is offline, and ${name} runs there`
    : `${name} cannot be reached right now`;
}
