/*
 * Turns a release manifest of unknown shape into a checked record, then weighs that record against
 * the installed build number and a stored snooze to decide between silence, an offer and a demand.
 * Both steps work only on their arguments, the clock included, so fetching and saving are left to
 * the caller. What the parser returns also passes as its input, which lets a stored release be
 * checked again when it is read back.
 */
import type { Time } from '@/core/db';

/** A version of the Android app that is published on the website. */
export interface AndroidRelease {
  version: string;
  versionCode: number;
  /** The file to download. */
  url: string;
  sha256: string;
  notes: string[];
  size?: number;
  released?: string;
  /** Builds below this one have to be updated. */
  minimumSupported: number;
  page?: string;
}

export type AndroidDecision =
  { kind: 'none' } | { kind: 'available' | 'required'; release: AndroidRelease };

/** Kept between starts. */
export interface AndroidUpdateState {
  lastCheck?: Time;
  /** The address the release came from. */
  source?: string;
  release?: AndroidRelease;
  snoozed?: { versionCode: number; until: Time };
}

/** The release a manifest names; nothing when any of what is needed is wrong. */
export function parseReleaseManifest(json: unknown): AndroidRelease | undefined {
  // Object() makes an empty object of null or undefined, so taking the fields out can't throw and
  // the checks below turn it down.
  const { version, versionCode, url, sha256, notes, size, released, minimumSupported, page } =
    Object(json) as Record<string, unknown>;
  // Three numeric parts are needed: "0.2" fails, while "0.2.0" and "0.2.0-beta" pass.
  const isVersion = isText(version, 40) && /^\d+\.\d+\.\d+(?:[.+-][A-Za-z0-9_.]+)?$/.test(version);
  const isHash = isText(sha256, 64) && /^[\da-f]{64}$/i.test(sha256);
  if (!isVersion || !isCount(versionCode) || !isSafeAddress(url) || !isHash) return undefined;
  return {
    version,
    versionCode,
    url,
    sha256: sha256.toLowerCase(),
    notes: (Array.isArray(notes) ? notes : [notes])
      .filter((note) => typeof note === 'string')
      .map((note) => note.trim().slice(0, 200))
      .filter(Boolean)
      .slice(0, 5),
    size: isCount(size) ? size : undefined,
    released: isText(released, 10) && /^\d{4}-\d\d-\d\d$/.test(released) ? released : undefined,
    minimumSupported: isCount(minimumSupported) ? minimumSupported : 0,
    page: isSafeAddress(page) ? page : undefined,
  };
}

const isText = (value: unknown, max: number): value is string =>
  typeof value === 'string' && value.length <= max;

const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) > 0;

function isSafeAddress(value: unknown): value is string {
  if (!isText(value, 2048) || !URL.canParse(value)) return false;
  const { protocol, hostname, username, password } = new URL(value);
  if (username || password) return false;
  const isThisDevice = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  return protocol === 'https:' || (protocol === 'http:' && isThisDevice);
}

export function androidUpdateDecision(
  release: AndroidRelease | undefined,
  installed: number,
  { snoozed }: AndroidUpdateState,
  now: Time,
): AndroidDecision {
  if (!release || !isCount(installed) || release.versionCode <= installed) return { kind: 'none' };
  // Comes before the snooze: with build 40 installed and a minimum of 41, release 42 is required
  // even while it is snoozed.
  if (installed < release.minimumSupported) return { kind: 'required', release };
  // A snooze for 42 also covers lower codes, but release 43 shows at once. It has ended when now
  // equals until.
  const isSnoozed = snoozed && snoozed.versionCode >= release.versionCode && snoozed.until > now;
  return isSnoozed ? { kind: 'none' } : { kind: 'available', release };
}
