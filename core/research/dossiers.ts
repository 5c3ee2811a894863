import { changeKv, getKv } from '@/core/db';
import { safeText } from '@/core/headsup';
import { dayMs } from '@/core/text';
import { type ResearchPacket, researchItems } from './items';
import type { Dossier } from './types';

const kvId = 'agent:dossiers';
const maxAgeMs = 7 * dayMs;
const maxCount = 150;

type StoredDossiers = Record<string, Dossier>;

/** Names one state of one item. */
export const versionKey = ({ key, version }: Pick<Dossier, 'key' | 'version'>): string =>
  `${key}@${version}`;

const newestFirst = (a: Dossier, b: Dossier) => b.at - a.at;

async function stored(): Promise<StoredDossiers> {
  return (await getKv<StoredDossiers>(kvId))?.value ?? {};
}

export async function allDossiers(): Promise<Dossier[]> {
  return Object.values(await stored()).sort(newestFirst);
}

const safeTexts = (texts: readonly string[] | undefined) =>
  texts?.flatMap((text) => safeText(text, 200) ?? []);

/**
 * As the hosts get it: what only fills a line on the screen is nothing to say, and a brain may have
 * written down what a stranger told it to.
 */
const forHosts = (dossier: Dossier): Dossier => ({
  ...dossier,
  about: (!dossier.bare && safeText(dossier.about, 500)) || '',
  ...(dossier.who && { who: safeTexts(dossier.who) }),
  ...(dossier.prepare && { prepare: safeTexts(dossier.prepare) }),
});

/** The newest dossier of each key that has one. */
export async function latestDossiers(keys: readonly string[]): Promise<Map<string, Dossier>> {
  const latest = new Map<string, Dossier>();
  for (const dossier of await allDossiers()) {
    if (keys.includes(dossier.key) && !latest.has(dossier.key))
      latest.set(dossier.key, forHosts(dossier));
  }
  return latest;
}

/** What is known of each item of a packet as it stands now. */
export async function dossiersForPacket(
  packet: ResearchPacket,
  now = Date.now(),
): Promise<Dossier[]> {
  const known = await stored();
  return researchItems(packet, now).map((item) =>
    forHosts(known[versionKey(item)] ?? item.scripted),
  );
}

export async function saveDossier(dossier: Dossier, now = Date.now()): Promise<void> {
  await changeKv<StoredDossiers>(kvId, (known) =>
    Object.fromEntries(
      Object.values({ ...known, [versionKey(dossier)]: dossier })
        .filter(({ at }) => now - at < maxAgeMs)
        .sort(newestFirst)
        .slice(0, maxCount)
        .map((kept) => [versionKey(kept), kept]),
    ),
  );
}
