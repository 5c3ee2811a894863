import { songOnOfflineDeviceText } from '@/core/player';
import { spokenSong } from '@/core/radio';
import { refusal, type Tool } from '../types';
import { argText } from '../words';
import { available, unavailable } from './availability';
import { textParameters } from './parameters';

export const playSong: Tool = {
  name: 'play_song',
  title: 'Play a song next',
  group: 'Music',
  kind: 'app-write',
  core: true,
  keywords: ['play', 'song', 'next', 'queue', 'put on', 'music'],
  description:
    "Queue a song from the listener's music library to play next (after a call: right after it). Find it with music_search first, or give the words.",
  parameters: textParameters({
    track_id: 'the track id from music_search; optional',
    query: 'song and artist words when there is no id',
  }),
  available({ music }) {
    const canQueue = music?.canQueue() ?? 'Songs can only be queued while Tembrel plays your music';
    return canQueue === true ? available : unavailable('unavailable', canQueue);
  },
  async run(args, { env }) {
    const query = argText(args.query, 120);
    const request = await env.music?.queue(query, argText(args.track_id, 200) || undefined);
    if (request?.offline) {
      return refusal(
        songOnOfflineDeviceText(request.offline),
        'Music (on a device that is offline)',
      );
    }
    if (!request?.found) {
      const song = `"${query.slice(0, 60) || 'That song'}"`;
      return refusal(
        `${song} is not in the music library, so it cannot play.`,
        'Music (not found)',
      );
    }
    const { title, artist } = request.found;
    const plays = env.turn === 'call' ? 'right after this call' : 'next';
    return {
      ok: true,
      content: { status: 'queued', title, artist, plays },
      what: `Music: queued "${title}"`,
      effect: { kind: 'song', request },
      said: `You got it: ${spokenSong(request.found)} plays ${plays}.`,
    };
  },
};
