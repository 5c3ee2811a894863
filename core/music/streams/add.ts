/*
 * Saves internet radio as tracks keyed by normalized address, both for lists of links and for one
 * typed address, which is first followed through a playlist link if it is one.
 */
import { db, stampRecord, type Time, type Track } from '@/core/db';
import { normalizeStreamUrl } from './address';
import { resolveStreamLink } from './links';

export interface StreamLink {
  url: string;
  name?: string;
}

const findStream = (ref: string) => db.tracks.where('[source+ref]').equals(['stream', ref]).first();

/** Adds internet radio; resolves to the stations that were new. */
export async function addStreams(links: readonly StreamLink[]): Promise<Track[]> {
  const now = Date.now();
  const added: Track[] = [];
  for (const { url, name } of links) {
    const station = streamTrack(normalizeStreamUrl(url), name, now);
    // Check and write share one transaction, so two adds at once can't both miss the station. An
    // invalid address throws before this and leaves earlier links saved.
    const isNew = await db.transaction('rw', db.tracks, async () => {
      if (await findStream(station.ref)) return false;
      await db.tracks.put(station);
      return true;
    });
    if (isNew) added.push(station);
  }
  return added;
}

function streamTrack(ref: string, name = '', now: Time): Track {
  const host = new URL(ref).hostname.replace(/^www\./, '');
  return stampRecord(
    {
      source: 'stream',
      ref,
      title: name.trim() || host,
      artist: 'Internet radio',
      album: host,
      durationMs: 0,
      playCount: 0,
      addedAt: now,
    },
    now,
  );
}

/** One address as the listener typed it: a stream, or a link to a playlist that names one. */
export async function addStream(address: string, name?: string): Promise<Track> {
  // The inner pass adds a missing scheme, which the resolver's URL parsing needs; the outer one
  // gives a playlist's location the form that refs are stored in.
  const url = normalizeStreamUrl(await resolveStreamLink(normalizeStreamUrl(address)));
  const [added] = await addStreams([{ url, name }]);
  // Nothing added means the station was there already; it keeps its old title.
  const track = added ?? (await findStream(url));
  if (!track) throw new Error('Could not add that stream');
  return track;
}
