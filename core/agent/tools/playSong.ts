/*
 * Offers a tool that queues the requested song, and whatever the request adds to it, through the
 * music hooks in the turn's env. The result carries facts for the model and a ready spoken line,
 * and both depend on songs queued earlier and on what the listener's words still ask for.
 */
import { songOnOfflineDeviceText } from '@/core/player';
import { otherSongsIn, otherSongsLine, queuedSongs, spokenSong } from '@/core/radio';
import { andList } from '@/core/text';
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
    // `canQueue` gives true or the reason why not; without music hooks the fixed text is the
    // reason.
    const canQueue = music?.canQueue() ?? 'Songs can only be queued while Tembrel plays your music';
    return canQueue === true ? available : unavailable('unavailable', canQueue);
  },
  async run(args, { env, said }) {
    const query = argText(args.query, 120);
    const request = await env.music?.queue(query, argText(args.track_id, 200) || undefined, env);
    // Checked before `found`, so an offline device is not reported as a missing song.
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
    const { found, before = [] } = request;
    const { title, artist } = found;
    const songs = queuedSongs(request);
    const [first = '', ...later] = songs.map(spokenSong);
    const next = env.turn === 'call' ? 'right after this call' : 'next';
    const plays = before.length ? 'after the songs you queued before' : next;
    const then = later.map((song) => `, then ${song}`).join('');
    // With Low Tide queued before, Halo by Vale gives `Then comes Halo by Vale`. As the first song
    // in a call it gives `You got it: Halo by Vale plays right after this call`.
    const line = before.length ? `Then comes ${first}` : `You got it: ${first} plays ${next}`;
    const others = otherSongsLine(request);
    const told = request.also?.map(({ query }) => query.toLowerCase());
    // Songs found in the listener's words that are neither queued nor covered by `also`. A song
    // left over makes `complete` false, so this result does not pass for the whole answer.
    const stillAskedFor = (await otherSongsIn(said, [...before, ...songs])).filter(
      (name) => !told?.includes(name.toLowerCase()),
    );
    return {
      ok: true,
      content: {
        status: 'queued',
        title,
        artist,
        plays,
        ...(later.length && { after_it: later }),
        ...(others && { others }),
        ...(stillAskedFor.length && { still_asked_for: stillAskedFor }),
      },
      what: `Music: queued ${andList(songs.map(({ title }) => `"${title}"`))}`,
      effect: { kind: 'song', request },
      said: `${line}${then}. ${others}`.trim(),
      complete: stillAskedFor.length === 0,
    };
  },
};
