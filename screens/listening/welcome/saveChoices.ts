/*
 * Writes the listener's answers one after another to the profile, the station, the hosts' AI and
 * the settings. Parts left blank or not asked for are passed over.
 */
import { applyServiceAi } from '@/core/brains';
import {
  type Station,
  type StationSource,
  saveProfile,
  saveSettings,
  saveStation,
} from '@/core/db';
import type { Choices, MusicChoice } from './choices';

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

/**
 * 'server' and 'anyapp' replace all sources; 'library' and 'services' keep those there are, or
 * start with the library.
 */
function sourcesFor(music: MusicChoice, now: StationSource[]): StationSource[] {
  if (music === 'server' || music === 'anyapp') return [{ kind: music }];
  return now.length ? now : [{ kind: 'library' }];
}
