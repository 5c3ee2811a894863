import { isRealBrain } from '@/core/brains';
import { type Brain, deviceVoiceId, type Host, type VoiceProvider } from '@/core/db';
import { newId } from '@/core/text';

interface Surroundings {
  brains: readonly Brain[];
  voices: readonly VoiceProvider[];
  /** The tag the device asks for first. */
  language: string | undefined;
}

/** What a host starts from before the listener has said anything about them. */
export function newHost({ brains, voices, language }: Surroundings): Host {
  const now = Date.now();
  return {
    id: newId(),
    createdAt: now,
    updatedAt: now,
    name: '',
    avatar: { kind: 'monogram', value: '', color: 'sunrise' },
    tagline: '',
    personality: '',
    style: '',
    energy: 3,
    humor: 3,
    verbosity: 2,
    language: !language || /^en\b/i.test(language) ? 'en' : language,
    catchphrases: [],
    topics: [],
    avoid: [],
    voice: {
      voiceProviderId: voices[0]?.id ?? deviceVoiceId,
      voiceId: '',
      speed: 1,
      pitch: 1,
    },
    brainId: brains.find(isRealBrain)?.id ?? null,
  };
}
