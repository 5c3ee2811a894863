import { migrateNoBuiltinBrain } from './builtinBrain';
import { db, type TembrelDatabase } from './database';
import { moveFormerDatabase } from './formerDatabase';
import { defaultProfile, defaultSettings, seedHosts, seedStation } from './seeds';
import type { Time } from './types';

/** Rejects when the browser blocks storage; the former data's troubles only reach the log. */
export async function openDatabase(): Promise<void> {
  await db.open();
  await moveFormerDatabase(db).catch((error) =>
    console.error('[tembrel] could not move the old data', error),
  );
  await seedIfMissing(db);
  await migrateNoBuiltinBrain(db).catch((error) =>
    console.error('[tembrel] could not move hosts off the built-in brain', error),
  );
}

/**
 * The settings record marks the first run: while it exists, hosts and stations that the listener
 * deleted stay deleted.
 */
export function seedIfMissing(into: TembrelDatabase, now: Time = Date.now()): Promise<boolean> {
  const { settings, profile, hosts, stations } = into;
  return into.transaction('rw', settings, profile, hosts, stations, async () => {
    if (!(await profile.get('me'))) await profile.put(defaultProfile(now));
    if (await settings.get('app')) return false;
    // One millisecond apart, since hosts are listed by their time of creation.
    const stamped = seedHosts.map((host, i) => ({
      ...host,
      createdAt: now + i,
      updatedAt: now + i,
    }));
    await hosts.bulkPut(stamped);
    await stations.put({ ...seedStation, createdAt: now, updatedAt: now });
    await settings.put(defaultSettings(now));
    return true;
  });
}
