import { useState } from 'react';
import { firstWord } from '@/core/text';
import {
  hostsByIds,
  hostsStore,
  profileStore,
  sessionStore,
  useCurrentStation,
  useOnlineEdition,
} from '@/stores';

export type MusicChoice = 'library' | 'server' | 'services' | 'anyapp';
export type BrainChoice = 'included' | 'local' | 'cloud' | 'chatgpt' | 'later';
export type VoicesChoice = 'tembrel' | 'device' | 'own';

export interface Choices {
  name: string;
  /** In the order they were picked; the first leads. */
  hostIds: string[];
  music: MusicChoice;
  brain: BrainChoice;
  voices: VoicesChoice;
}

export interface StepProps {
  choices: Choices;
  onChange(change: Partial<Choices>): void;
}

/**
 * What the listener chose so far, filled up with what is known of them. That may arrive late, and
 * never takes the place of what they chose: an emptied name stays empty.
 */
export function useChoices(): [Choices, (change: Partial<Choices>) => void] {
  const [made, setMade] = useState<Partial<Choices>>({});
  const online = useOnlineEdition();
  const name = profileStore(({ profile }) => profile.name);
  const userName = sessionStore(({ session }) => session?.user.name);
  const hosts = hostsStore((state) => state.hosts);
  const station = useCurrentStation();
  const choices: Choices = {
    name: name || firstWord(userName ?? ''),
    music: 'library',
    brain: online ? 'included' : 'later',
    voices: online ? 'tembrel' : 'device',
    ...made,
    hostIds: hostsByIds(hosts, made.hostIds ?? station?.hostIds ?? []).map(({ id }) => id),
  };
  return [choices, (change) => setMade((before) => ({ ...before, ...change }))];
}
