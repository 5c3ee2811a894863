/*
 * Turns a track or an artwork id into an address the browser can load. Stored files become object
 * URLs that are shared through a cache, server songs and pictures get an address with a key, and
 * web addresses pass through unchanged. Sources that cannot be played this way throw an error with
 * a readable message, unless musicPorts supplies a function for them.
 */
import { getBlob, type Track, type TrackSource } from '@/core/db';
import { DeviceOfflineError, deviceOfflineText } from '@/core/player';
import { perAccount, serverLibrary } from '@/core/server';
import { musicPorts } from './ports';

export const serverArtPrefix = 'srv-art:';

/** Object addresses of stored bytes, made once and kept until the bytes are deleted. */
const urls = new Map<string, Promise<string | undefined>>();

function blobUrl(id: string): Promise<string | undefined> {
  // The promise is cached rather than the address, so two requests at the same time create one
  // object URL.
  const known = urls.get(id);
  if (known) return known;
  const url = getBlob(id).then((record) => record && URL.createObjectURL(record.blob));
  urls.set(id, url);
  // Compares first, because the id may have been released and requested anew in the meantime; the
  // newer entry must stay.
  const forget = () => urls.get(id) === url && urls.delete(id);
  // A missing or failed record is not kept, so a later request looks again.
  url.then((made) => made ?? forget(), forget);
  return url;
}

export function releaseBlobUrl(id: string): void {
  // Waits for an address still being made before revoking it. The entry itself goes at once, so a
  // new request starts fresh.
  void urls.get(id)?.then(
    (url) => url && URL.revokeObjectURL(url),
    () => {},
  );
  urls.delete(id);
}

const songUrls: Record<TrackSource, (track: Track) => Promise<string>> = {
  async local({ ref, title }) {
    const url = await blobUrl(ref);
    if (!url) throw new Error(`Audio file missing for "${title}"`);
    return url;
  },
  server: ({ ref }) => serverStreamUrl(ref),
  stream: async ({ ref }) => ref,
  async subsonic() {
    throw new Error('Connect your music server in Settings > Music services first');
  },
  async device({ title }) {
    throw new Error(`"${title}" is a file on another device`);
  },
  async remote({ ref }) {
    throw new DeviceOfflineError(deviceOfflineText(ref));
  },
  spotify: playsElsewhere,
  youtube: playsElsewhere,
};

async function playsElsewhere({ source }: Track): Promise<string> {
  throw new Error(`${source} tracks play through their own adapter`);
}

/** The address a song plays from; a failure carries a sentence for the listener. */
export const songUrl = (track: Track): Promise<string> =>
  (musicPorts.songUrls[track.source] ?? songUrls[track.source])(track);

/** The list of the server's songs brings the key that its addresses need. */
const keyFetch = perAccount((): { running?: Promise<unknown> } => ({}));

async function withKey(address: () => string): Promise<string> {
  if (!address().includes('?k=')) {
    const fetch = keyFetch();
    // Callers without a key share one fetch. A failure clears the slot for a later attempt, while
    // this caller goes on with an address that lacks the key.
    fetch.running ??= serverLibrary.tracks().catch(() => {
      fetch.running = undefined;
    });
    await fetch.running;
  }
  // Built again, because the key may have arrived since the check above.
  return address();
}

export const serverStreamUrl = (id: string): Promise<string> =>
  withKey(() => serverLibrary.streamUrl(id));

export async function artworkUrl(id?: string): Promise<string | undefined> {
  if (!id) return undefined;
  if (id.startsWith(serverArtPrefix))
    return withKey(() => serverLibrary.artUrl(id.slice(serverArtPrefix.length)));
  // Anything that is neither a web address, a data address nor a path is taken as the id of stored
  // bytes.
  return /^(https?:|data:|\/)/i.test(id) ? id : blobUrl(id);
}
