import type { Track, TrackSource } from '@/core/db';
import { breather } from '@/core/flow';
import { parseRemoteRef, remoteIdPrefix, remoteTrackId, shareIdOf } from '@/core/music';
import { canonicalJson } from '@/core/text';

/** Songs that every device can play by their address. The others stay where their files are. */
const sources: readonly TrackSource[] = ['youtube', 'spotify', 'stream', 'subsonic', 'server'];
const maxKey = 512;

/** Names a song on all devices of the account. */
export const songKey = ({ source, ref }: Pick<Track, 'source' | 'ref'>): string =>
  `${source}:${ref}`;

export const travels = (track: Pick<Track, 'source' | 'ref'>): boolean =>
  sources.includes(track.source) && !!track.ref && songKey(track).length <= maxKey;

const isSongKey = (text: string) => {
  const colon = text.indexOf(':');
  const source = text.slice(0, colon) as TrackSource;
  return travels({ source, ref: text.slice(colon + 1) });
};

/** What travels of a song: not how often it was played here. */
export interface SongData
  extends Pick<
    Track,
    | 'id'
    | 'source'
    | 'ref'
    | 'title'
    | 'artist'
    | 'album'
    | 'albumArtist'
    | 'year'
    | 'genre'
    | 'durationMs'
    | 'trackNo'
    | 'discNo'
    | 'liked'
    | 'addedAt'
    | 'createdAt'
  > {
  art?: string;
}

export function songData(track: Track): SongData {
  const { id, source, ref, title, artist, albumArtist, year, genre, trackNo, discNo } = track;
  const art = coverAddress(track);
  return {
    id,
    source,
    ref,
    title,
    artist,
    album: track.album || '',
    ...(albumArtist && { albumArtist }),
    ...(year && { year }),
    ...(genre && { genre }),
    durationMs: track.durationMs || 0,
    ...(trackNo && { trackNo }),
    ...(discNo && { discNo }),
    ...(track.liked && { liked: true }),
    addedAt: track.addedAt,
    createdAt: track.createdAt,
    ...(art && { art }),
  };
}

function coverAddress({ source, ref, artUrl, artworkId }: Track): string | undefined {
  if (artUrl) return artUrl;
  if (artworkId && /^(https?:|srv-art:)/.test(artworkId)) return artworkId;
  return source === 'youtube' ? `https://i.ytimg.com/vi/${ref}/mqdefault.jpg` : undefined;
}

/** Tells whether two devices have the same of a song. */
export function songPrint({ id, addedAt, createdAt, ...data }: SongData): string {
  const text = canonicalJson(data);
  let one = 0x811c9dc5;
  let two = 16_777_619 ^ text.length;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    one = Math.imul(one ^ unit, 0x01000193);
    two = Math.imul(two ^ unit, 2_246_822_519) ^ (two >>> 13);
  }
  return (one >>> 0).toString(36) + (two >>> 0).toString(36);
}

/** The library as the sync looks things up in it. */
export interface SongIndex {
  byId: Map<string, Track>;
  /** The oldest of several copies. */
  byKey: Map<string, Track>;
  /** Songs whose files are here, by the id under which other devices know them. */
  byShare: Map<string, Track>;
}

const isOlder = (a: Track, b: Track) =>
  a.addedAt < b.addedAt || (a.addedAt === b.addedAt && a.id < b.id);

/** Does something for each of many things, and lets the page do its own work in between. */
export async function inSlices<T>(list: Iterable<T>, step: (one: T) => void): Promise<void> {
  const breathe = breather();
  let count = 0;
  for (const one of list) {
    step(one);
    // Most steps take less than a look at the clock.
    if (++count % 50 === 0) await breathe();
  }
}

export async function indexSongs(tracks: readonly Track[]): Promise<SongIndex> {
  const index: SongIndex = { byId: new Map(), byKey: new Map(), byShare: new Map() };
  await inSlices(tracks, (track) => addToIndex(index, track));
  return index;
}

/**
 * Brings the index up to the songs as they are now; false when it has to be made anew, as after a
 * deletion, where a copy may stand for the song from now on.
 */
export async function updateIndex(index: SongIndex, tracks: readonly Track[]): Promise<boolean> {
  const { byId } = index;
  let isWhole = true;
  await inSlices(tracks, (track) => {
    const before = byId.get(track.id);
    if (before === track) return;
    if (before && !isAtPlaceOf(track, before)) isWhole = false;
    addToIndex(index, track);
  });
  return isWhole && byId.size === tracks.length;
}

/** Whether it is found under the same keys, and comes before the same copies. */
const isAtPlaceOf = (track: Track, before: Track) =>
  songKey(track) === songKey(before) &&
  track.addedAt === before.addedAt &&
  track.shareId === before.shareId;

export function addToIndex({ byId, byKey, byShare }: SongIndex, track: Track): void {
  byId.set(track.id, track);
  if (travels(track)) {
    const key = songKey(track);
    const known = byKey.get(key);
    if (!known || known.id === track.id || isOlder(track, known)) byKey.set(key, track);
  } else if (track.source === 'local' || track.source === 'device') {
    byShare.set(shareIdOf(track), track);
  }
}

const validId = /^[\w-]{1,64}$/;

/** The song of a playlist, as every device understands it. */
export function memberKey(
  trackId: string,
  { byId }: SongIndex,
  deviceId: string | undefined,
): string {
  const track = byId.get(trackId);
  if (!track) return unknownMemberKey(trackId);
  if (travels(track)) return songKey(track);
  if (track.source === 'remote' && parseRemoteRef(track.ref)) return `@${track.ref}`;
  const isFile = track.source === 'local' || track.source === 'device';
  return isFile && deviceId ? `@${deviceId}/${shareIdOf(track)}` : `#${trackId}`;
}

function unknownMemberKey(trackId: string): string {
  if (isSongKey(trackId)) return trackId;
  if (trackId.startsWith(remoteIdPrefix)) {
    const rest = trackId.slice(remoteIdPrefix.length);
    const hyphen = rest.lastIndexOf('-');
    const [device, song] = [rest.slice(0, hyphen), rest.slice(hyphen + 1)];
    if (hyphen > 0 && validId.test(device) && validId.test(song)) return `@${device}/${song}`;
  }
  return `#${trackId}`;
}

/** The song of this device that a playlist's key means; some may still have to arrive. */
export function memberTrackId(
  key: string,
  { byKey, byShare }: SongIndex,
  deviceId: string | undefined,
): string {
  if (key.startsWith('#')) return key.slice(1);
  if (!key.startsWith('@')) return byKey.get(key)?.id ?? key;
  const remote = parseRemoteRef(key.slice(1));
  if (!remote) return key;
  const here = byShare.get(remote.songId);
  // After signing out and in this device goes by a new id; its files are still the same.
  const isOurs = here && (remote.deviceId === deviceId || isOnlyHere(here));
  return isOurs ? here.id : remoteTrackId(remote.deviceId, remote.songId);
}

/** An address that no other device can have by chance. */
const isOnlyHere = ({ source, ref }: Track) => source === 'local' || /^(web|desktop):/.test(ref);
