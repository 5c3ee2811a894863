import { useState } from 'react';
import {
  hostsByIds,
  hostsStore,
  profileStore,
  sessionStore,
  useCurrentStation,
} from '@/app/stores';
import { applyServiceAi } from '@/core/brains';
import {
  type Station,
  type StationSource,
  saveProfile,
  saveSettings,
  saveStation,
} from '@/core/db';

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

export const useOnline = (): boolean => sessionStore(({ config }) => config?.edition === 'online');

/**
 * What the listener chose so far, filled up with what is known of them. That may arrive late, and
 * never takes the place of what they chose: an emptied name stays empty.
 */
export function useChoices(): [Choices, (change: Partial<Choices>) => void] {
  const [made, setMade] = useState<Partial<Choices>>({});
  const online = useOnline();
  const name = profileStore(({ profile }) => profile.name);
  const userName = sessionStore(({ session }) => session?.user.name);
  const hosts = hostsStore((state) => state.hosts);
  const station = useCurrentStation();
  const choices: Choices = {
    name: name || (userName?.trim().split(/\s+/)[0] ?? ''),
    music: 'library',
    brain: online ? 'included' : 'later',
    voices: online ? 'tembrel' : 'device',
    ...made,
    hostIds: hostsByIds(hosts, made.hostIds ?? station?.hostIds ?? []).map(({ id }) => id),
  };
  return [choices, (change) => setMade((before) => ({ ...before, ...change }))];
}

/** Writes it all, and last that the listener has been welcomed: what fails can be tried again. */
export async function saveChoices(
  { name, hostIds, music, brain, voices }: Choices,
  { station, online }: { station?: Station; online: boolean },
): Promise<void> {
  const called = name.trim();
  if (called) {
    await saveProfile((profile) =>
      profile.name === called ? {} : { name: called, callMe: profile.callMe || called },
    );
  }
  if (station) {
    await saveStation({
      ...station,
      hostIds: hostIds.length ? hostIds : station.hostIds,
      sources: sourcesFor(music, station.sources),
    });
  }
  const service = { brain: brain === 'included', voices: voices === 'tembrel' };
  if (online && (service.brain || service.voices)) {
    await applyServiceAi({ ...service, leadVoices: true, hostIds });
  }
  await saveSettings({ onboarded: true });
}

function sourcesFor(music: MusicChoice, now: StationSource[]): StationSource[] {
  if (music === 'server' || music === 'anyapp') return [{ kind: music }];
  return now.length ? now : [{ kind: 'library' }];
}
