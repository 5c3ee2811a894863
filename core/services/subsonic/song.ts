import type { Track } from '@/core/db';
import { ServiceAwayError } from '@/core/player';
import { errorMessage } from '@/core/text';
import { SubsonicClient } from './client';
import { notConnected, subsonicClient } from './connection';
import { SubsonicError } from './errors';

const pingTimeoutMs = 5000;

export async function subsonicSongUrl({ ref }: Track): Promise<string> {
  const client = await subsonicClient();
  if (!client) throw new ServiceAwayError(notConnected);
  return client.streamUrl(ref);
}

/**
 * Why no song of the server plays now; nothing when it answers. Browsers report a refused
 * connection as a file they can't play.
 */
export async function subsonicProblem(): Promise<string | undefined> {
  const client = await subsonicClient();
  if (!client) return notConnected;
  try {
    // The next song waits for the answer.
    await new SubsonicClient(client.baseUrl, client.auth, undefined, pingTimeoutMs).ping();
    return undefined;
  } catch (error) {
    // An answer of any kind but a refused sign-in says that the song is at fault.
    const isAway = error instanceof SubsonicError && (error.code === -1 || error.code === 40);
    return isAway ? `Your music server is away. ${errorMessage(error)}` : undefined;
  }
}
