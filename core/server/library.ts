/*
 * Asks the account server for its music tracks and builds the addresses from which audio and art
 * load. Where a key is needed `tracks()` has to run first: it keeps the `streamKey` of the answer,
 * and `address` adds it to the addresses built after that.
 */
import { apiRequest, perAccount, serverClient } from './account';

export interface ServerTrack {
  id: string;
  title: string;
  artist?: string;
  album?: string;
  albumArtist?: string;
  year?: number;
  genre?: string;
  durationMs?: number;
  hasArt?: boolean;
}

const rescanTimeoutMs = 600_000;

/** Audio and image elements send no headers, so the right to read rides in the address. */
const access = perAccount((): { streamKey?: string } => ({}));

const address = (kind: 'stream' | 'art', id: string) => {
  const { streamKey } = access();
  const path = `/api/library/${kind}/${encodeURIComponent(id)}`;
  return serverClient.url(streamKey ? `${path}?k=${encodeURIComponent(streamKey)}` : path);
};

/** The account server's own music library. */
export const serverLibrary = {
  async tracks(): Promise<{ tracks: ServerTrack[]; streamKey?: string }> {
    // Taken before the request, so that the key goes to the record that was in use when it was
    // sent.
    const known = access();
    const answer = await apiRequest<{ tracks: ServerTrack[]; streamKey?: string }>(
      'GET',
      '/api/library/tracks',
    );
    // An answer without a key leaves the earlier one in place.
    known.streamKey = answer.streamKey ?? known.streamKey;
    return answer;
  },
  rescan: () =>
    apiRequest('POST', '/api/library/rescan', undefined, { timeoutMs: rescanTimeoutMs }),
  streamUrl: (id: string) => address('stream', id),
  artUrl: (id: string) => address('art', id),
};
