/*
 * Builds the records for journeys in which hosts talk: one brain and one voice provider at the
 * given model server, two hosts that use both, and a station with only its songs segment on.
 * Fields passed as `station` are spread last and win, so a `segments` given there replaces the
 * whole set.
 */
import { brainAt } from '../bench/brains';
import type { ModelServer } from '../bench/models';
import type { Records } from '../bench/records';
import { seedStation } from './radio';

export const studioHosts = ['seed-host-maya', 'seed-host-jules'];
/**
 * Matched to `studioHosts` by index: seed-host-jules, the second, speaks as am_adam. Keep both
 * lists equally long.
 */
export const studioVoices = ['af_heart', 'am_adam'];
const quiet = ['weather', 'calendar', 'email', 'news', 'time', 'funFacts', 'notes', 'reminders'];

/** Hosts whose brains and voices are the bench's. */
export const studio = ({ url }: ModelServer, station = {}): { records: Records } => ({
  records: {
    brains: [brainAt(url)],
    voices: [
      {
        ...{ id: 'voice', name: 'Bench', kind: 'openai-compatible', model: 'bench-voice' },
        ...{ baseUrl: `${url}/v1`, transport: 'device' },
      },
    ],
    hosts: studioHosts.map((id, i) => ({
      id,
      brainId: 'brain-bench',
      voice: { voiceProviderId: 'voice', voiceId: studioVoices[i], speed: 1, pitch: 1 },
    })),
    stations: [
      {
        ...{ id: seedStation, shuffle: false, talkLength: 'short', talkOverIntro: false },
        segments: { songs: true, ...Object.fromEntries(quiet.map((segment) => [segment, false])) },
        ...station,
      },
    ],
  },
});
