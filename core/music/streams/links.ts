import { nativeFetch } from '@/core/platform';
import { googleApi, serverClient } from '@/core/server';
import { fileExtension } from '@/core/text';
import { readPlaylistFile } from '../playlists/files';

const directLimitMs = 8000;

/** The text behind a link to a playlist; where the browser may not read it, the server does. */
async function fetchPlaylistLink(address: string): Promise<string> {
  try {
    const answer = await nativeFetch(address, { timeoutMs: directLimitMs });
    if (answer.ok) return await answer.text();
  } catch {
    // Mostly another origin that lets no page read it.
  }
  if (!serverClient.available)
    throw new Error('Could not open that playlist link (try the direct stream address)');
  return (await googleApi.fetchText(address)).text;
}

const firstStreamLocation = (name: string, text: string): string | undefined =>
  readPlaylistFile(name, text).entries.find(({ location }) => /^https?:\/\//i.test(location))
    ?.location;

const segmentedStream = /#EXT-X-(TARGETDURATION|STREAM-INF|MEDIA-SEQUENCE)/i;

/** Radio stations often link to a small playlist that names their stream. */
export async function resolveStreamLink(address: string): Promise<string> {
  const { pathname } = new URL(address);
  switch (fileExtension(pathname)) {
    case 'm3u8': {
      const text = await fetchPlaylistLink(address).catch(() => '');
      // The segments of one live stream: the player plays such a list itself.
      if (segmentedStream.test(text)) return address;
      return firstStreamLocation(pathname, text) ?? address;
    }
    case 'pls':
    case 'm3u': {
      const location = firstStreamLocation(pathname, await fetchPlaylistLink(address));
      if (!location) throw new Error('No stream found in that playlist link');
      return location;
    }
    default:
      return address;
  }
}
