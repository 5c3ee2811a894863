import { type AppSettings, db, seedIfMissing, type Time, type TrackSource } from '@/core/db';
import { logoutDueKey } from '../auth/sessions';
import { storedSongId } from './contents';

const sessionId = 'api:session';

export interface EraseOptions {
  /** Ids of small records that outlive it. */
  keepKv?: readonly string[];
  now?: Time;
}

const ownSources: readonly TrackSource[] = ['local', 'device'];

/**
 * Removes the account's records from this device. What is the device's own stays: songs with their
 * covers, how it plays, looks and finds its folders.
 */
export async function eraseAccountData({
  keepKv = [],
  now = Date.now(),
}: EraseOptions = {}): Promise<void> {
  const { tracks, blobs, settings, kv } = db;
  await db.transaction('rw', db.tables, async () => {
    const before = await settings.get('app');
    const stays = await keptKv(keepKv);

    for (const table of accountTables()) await table.clear();

    await tracks.filter(({ source }) => !ownSources.includes(source)).delete();
    const needed = new Set<string | undefined>();
    await tracks.each((track) => {
      needed.add(storedSongId(track)).add(track.artworkId);
    });
    const storedIds = await blobs.toCollection().primaryKeys();
    await blobs.bulkDelete(storedIds.filter((id) => !needed.has(id)));

    const kvIds = await kv.toCollection().primaryKeys();
    await kv.bulkDelete(kvIds.filter((id) => !stays(id)));

    await seedIfMissing(db, now);
    if (before) await settings.update('app', ofThisDevice(before));
  });
}

const accountTables = () => [
  db.hosts,
  db.stations,
  db.brains,
  db.voices,
  db.sttProviders,
  db.breaks,
  db.profile,
  db.memories,
  db.tracker,
  db.journal,
  db.playlists,
  db.settings,
];

const ofThisDevice = ({ theme, serverUrl }: AppSettings) => ({ theme, serverUrl });

const deviceKv =
  /^(player:prefs$|radiobrowser:servers$|(devicemusic|update|ui|migrate|migration):)/;
/** This device's place among the devices of the account, which whoever stays signed in keeps. */
const deviceLinks = ['devices:identity', 'devices:key', 'devices:published'];

async function keptKv(named: readonly string[]): Promise<(id: string) => boolean> {
  const kept = new Set(named);
  if (kept.has(sessionId)) {
    const session = (await db.kv.get(sessionId))?.value as { user?: { id?: string } } | undefined;
    const userId = session?.user?.id;
    for (const record of await db.kv.bulkGet(deviceLinks)) {
      const owner = (record?.value as { userId?: string } | undefined)?.userId;
      if (record && userId && owner === userId) kept.add(record.id);
    }
  }
  return (id) => kept.has(id) || deviceKv.test(id);
}

/** Leaves nothing of the listener; the page has to start anew afterwards. */
export async function eraseAllLocalData(): Promise<void> {
  // What the page still had under way fails, and nobody needs to hear of it.
  globalThis.addEventListener?.('unhandledrejection', (event) => {
    if (event.reason?.name === 'DatabaseClosedError') event.preventDefault();
  });
  const owedLogout = await db.kv.get(logoutDueKey);
  await db.delete();
  if (owedLogout) {
    // The page's cookie would bring the account back at the next start.
    await db.open();
    await db.kv.put(owedLogout);
  }
  try {
    for (const key of Object.keys(localStorage))
      if (key.startsWith('tembrel')) localStorage.removeItem(key);
  } catch {
    // Storage that can't be read holds nothing of ours.
  }
}
