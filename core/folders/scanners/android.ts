/*
 * Gets songs, covers and access from the phone through a native plugin and gives the songs refs of
 * the form "android:<id>". The answers about access also bring `base`, which the song addresses
 * are built on, so `url` asks for it first if it isn't there yet.
 */
import { base64Decode, type DeviceMusicSong, plugin } from '@/core/platform';
import type { MusicAccess, MusicScanner, ScannedSong } from '../types';

/**
 * Looked up at each use, so the error comes with the first call and not on import.
 */
const device = () => {
  const music = plugin('TembrelDeviceMusic');
  if (!music) throw new Error('This phone cannot look for music');
  return music;
};

/** The path of the page's own origin at which the shell serves songs by id. */
let base: string | undefined;

async function status(ask: boolean): Promise<MusicAccess> {
  const answer = await (ask ? device().request() : device().status());
  base = answer.base;
  return answer.access as MusicAccess;
}

/**
 * Missing numbers become 0, which the plan takes as unknown: neither changed nor too short.
 */
function scanned(song: DeviceMusicSong): ScannedSong {
  const { id, name, folder = '', size = 0, modifiedAt = 0, durationMs = 0 } = song;
  const { title, artist, album, albumArtist, year, trackNo, discNo } = song;
  return {
    title,
    artist,
    album,
    albumArtist,
    year,
    trackNo,
    discNo,
    folder,
    name,
    size,
    modifiedAt,
    durationMs,
    ref: `android:${id}`,
    path: folder ? `${folder}/${name}` : name,
    mime: song.mime || 'audio/mpeg',
    kind: song.kind || 'music',
    albumKey: song.albumId,
  };
}

const idOf = (ref: string) => ref.slice('android:'.length);

/** The phone's own music library, whose tags the phone has read. */
export const androidScanner: MusicScanner = {
  platform: 'android',
  access: () => status(false),
  requestAccess: () => status(true),
  scan: async () => (await device().scan()).songs.map(scanned),
  async url(ref) {
    if (base === undefined) await status(false);
    // Ends in exactly one slash: "/songs" and "/songs/" both give "/songs/".
    const path = (base ?? '').replace(/\/?$/, '/');
    return `${location.origin}${path}${encodeURIComponent(idOf(ref))}`;
  },
  async artwork({ ref, albumKey }) {
    // A failed request counts as no cover.
    const cover = await device()
      .artwork({ id: idOf(ref), albumId: albumKey })
      .catch(() => undefined);
    return cover?.data ? new Blob([base64Decode(cover.data)], { type: 'image/jpeg' }) : undefined;
  },
  openSettings: () => device().openSettings(),
};
