import { fallbackBrainId, markFellBack } from '@/core/brains';
import {
  chosenVoiceId,
  deviceVoiceId,
  getSettings,
  getVoiceProvider,
  type Host,
  type VoiceProvider,
} from '@/core/db';
import { myDeviceId } from '@/core/server';
import type { Clip } from './clip';
import { speechText } from './speechText';
import { LeadOnlyVoiceError, type SpeechOptions, synthesizeSpeech } from './synthesize';

/** The host, with the device's own voice for their language. */
export const withDeviceVoice = (host: Host): Host => ({
  ...host,
  voice: { ...host.voice, voiceProviderId: deviceVoiceId, voiceId: '' },
});

/** Voice ids mean something to one kind of provider only. */
function retargetVoice(host: Host, from: VoiceProvider | undefined, to: VoiceProvider): Host {
  if (from && (from.id === to.id || from.kind === to.kind)) return host;
  return { ...host, voice: { ...host.voice, voiceProviderId: to.id, voiceId: '' } };
}

function deviceClip({ voice }: Host, text: string): Clip {
  const { voiceId, speed, pitch } = voice;
  return {
    kind: 'device',
    text: speechText(text),
    voiceId,
    rate: speed || 1,
    pitch: pitch || 1,
  };
}

/** Older records may name the device itself as a provider. */
async function findProvider(id: string): Promise<VoiceProvider | undefined> {
  const provider = id === deviceVoiceId ? undefined : await getVoiceProvider(id);
  return (provider?.kind as string) === deviceVoiceId ? undefined : provider;
}

/**
 * One line in the host's voice. Where no provider is set or allowed the device speaks; a provider
 * that fails is the caller's to handle, unless the device it runs on is away and it has a stand-in.
 */
export async function renderClip(
  host: Host,
  text: string,
  options: SpeechOptions = {},
): Promise<Clip> {
  const own = host.voice.voiceProviderId;
  if (!own || own === deviceVoiceId) return deviceClip(host, text);
  const byDevice = () => deviceClip(withDeviceVoice(host), text);

  const { deviceChoices } = await getSettings();
  const chosen = chosenVoiceId(deviceChoices, myDeviceId(), own);
  const provider = await findProvider(chosen);
  if (!provider) return byDevice();
  const from = chosen === own ? provider : await findProvider(own);
  const speaker = retargetVoice(host, from, provider);
  const record = async (by: VoiceProvider): Promise<Clip> => ({
    kind: 'audio',
    blob: await synthesizeSpeech(by, retargetVoice(speaker, provider, by), text, options),
  });

  try {
    return await record(provider).catch(async (error) => {
      const fallbackId = fallbackBrainId(provider, error);
      if (!fallbackId) throw error;
      markFellBack('voice', provider.id);
      const fallback = await findProvider(fallbackId);
      return fallback ? record(fallback) : byDevice();
    });
  } catch (error) {
    if (error instanceof LeadOnlyVoiceError) return byDevice();
    throw error;
  }
}
