import { deviceVoiceId, type Host } from '@/core/db';

const remembered = 6;

/** By voice provider: how long its last syntheses took, oldest first. */
const times = new Map<string, number[]>();

const providerOf = ({ voice }: Pick<Host, 'voice'>) =>
  voice.voiceProviderId && voice.voiceProviderId !== deviceVoiceId
    ? voice.voiceProviderId
    : undefined;

export function recordVoiceTime(host: Pick<Host, 'voice'>, ms: number): void {
  const provider = providerOf(host);
  if (provider) times.set(provider, [...(times.get(provider) ?? []), ms].slice(-remembered));
}

/** The median; 0 for the device's own speech, nothing for a voice not heard yet. */
export function voiceTimeMs(host: Pick<Host, 'voice'>): number | undefined {
  const provider = providerOf(host);
  if (!provider) return 0;
  const sorted = [...(times.get(provider) ?? [])].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)];
}
