import type { SelectOption } from '@/components';
import { deviceVoiceId, type Host, type VoiceProvider } from '@/core/db';
import { voiceLanguageLabel, voiceSpeaks } from '@/core/text';
import { isElevenLabs, type VoiceEntry } from '@/core/voice';

const maxOptions = 300;

const isElevenLabsVoice = ({ id, provider }: VoiceEntry): boolean =>
  provider === 'ElevenLabs' || id.startsWith('eleven-');

/**
 * The engines a host can speak with: ElevenLabs is for the one who leads the station. Where the
 * device stands in for the host's own, it shows through an option of its own: a browser reports no
 * choice of the option it already shows, so the device could not be picked.
 */
export function engineOptions(
  providers: readonly VoiceProvider[],
  leads: boolean,
  own: string,
): SelectOption[] {
  const device = { value: deviceVoiceId, label: 'This device (offline)' };
  const options = [
    device,
    ...providers
      .filter((provider) => leads || !isElevenLabs(provider))
      .map(({ id, name }) => ({ value: id, label: name })),
  ];
  if (options.some(({ value }) => value === own)) return options;
  return [{ ...device, value: own, hidden: true }, ...options];
}

export interface VoiceSetting {
  host: Pick<Host, 'language' | 'voice'>;
  /** Of the host's voice; none for the device's own speech. */
  provider: VoiceProvider | undefined;
  leads: boolean;
  voices: readonly VoiceEntry[];
  loaded: boolean;
  /** Only voices that speak this language too. */
  alsoSpeaks?: string;
}

export interface VoiceChoices {
  /** The engine is not for this host: the device speaks in its place. */
  locked: boolean;
  /** The voice that is heard, which may stand in for the stored one. */
  shown: string;
  options: SelectOption[];
}

export function voiceChoices(setting: VoiceSetting): VoiceChoices {
  const { host, provider, leads, voices, loaded, alsoSpeaks } = setting;
  const locked = !leads && provider !== undefined && isElevenLabs(provider);
  const fromService = provider?.kind === 'tembrel';
  const standardOnly = fromService && !leads;

  const stored = host.voice.voiceId;
  const current =
    voices.find(({ id }) => id === stored) ??
    voices.find(({ replaces }) => stored && replaces?.includes(stored));
  const replaced = standardOnly && current && isElevenLabsVoice(current);
  const shown = locked ? '' : replaced ? (current.standIn?.id ?? '') : (current?.id ?? stored);

  const fits = (voice: VoiceEntry) =>
    !(standardOnly && isElevenLabsVoice(voice)) &&
    (!alsoSpeaks || (voiceSpeaks(voice, host.language) && voiceSpeaks(voice, alsoSpeaks)));
  const foreign = (voice: VoiceEntry) => Number(!voiceSpeaks(voice, host.language));
  const options: SelectOption[] = (locked ? [] : voices)
    .filter(fits)
    .sort((a, b) => foreign(a) - foreign(b) || a.name.localeCompare(b.name))
    .slice(0, maxOptions)
    .map((voice) => ({ value: voice.id, label: voiceLabel(voice) }));

  if (shown && !options.some(({ value }) => value === shown)) {
    const retired = fromService && loaded && voices.length > 0;
    const label = voices.some(({ id }) => id === shown)
      ? 'Current voice (outside filter)'
      : retired
        ? 'Retired voice — choose a replacement'
        : shown;
    options.unshift({ value: shown, label });
  }
  const none = provider && !locked ? 'Provider default' : 'Best match for the language';
  return { locked, shown, options: [{ value: '', label: none }, ...options] };
}

const voiceLabel = (voice: VoiceEntry): string =>
  [
    voice.name,
    voiceLanguageLabel(voice),
    voice.gender !== 'neutral' && voice.gender,
    voice.premium && 'Premium',
  ]
    .filter(Boolean)
    .join(' · ');

/** What else the voices of the host's language speak. */
export function secondLanguages(voices: readonly VoiceEntry[], language: string): string[] {
  const spoken = voices
    .filter((voice) => voiceSpeaks(voice, language))
    .flatMap(({ languages = [] }) => languages)
    .filter((tag) => !voiceSpeaks({ language: tag }, language));
  return [...new Set(spoken)].sort();
}
