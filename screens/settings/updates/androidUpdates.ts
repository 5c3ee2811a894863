/*
 * Asks the website for the newest release, keeps the answer in one stored entry and decides from
 * it what the notice should show. Within an hour of the last answer from the same address the
 * stored release is used; otherwise the manifest is fetched, saved and judged, with the stored
 * release as the fallback when that fails. Snoozing writes to the same entry, so both writers
 * spread the earlier value and replace just their own fields. A check asked for by hand skips the
 * hour and also emits its decision to subscribers.
 */
import { website } from '@/components';
import { changeKv, getKv, type Time } from '@/core/db';
import { abortable, createEmitter, signalWithTimeout } from '@/core/flow';
import { appPlugin, nativeFetch } from '@/core/platform';
import { hourMs } from '@/core/text';
import {
  type AndroidDecision,
  type AndroidUpdateState,
  androidUpdateDecision,
  parseReleaseManifest,
} from './androidRelease';

const stateKey = 'update:direct';
const manifestUrl = `${website}/download/android/latest.json`;
const fetchLimitMs = 15_000;
const snoozeMs = 72 * hourMs;

export interface CheckOptions {
  installedCode: number;
  now?: Time;
  url?: string;
  /** Asks also when it was asked within the last hour. */
  force?: boolean;
  throwOnFail?: boolean;
  fetchJson?: (url: string, limitMs: number) => Promise<unknown>;
}

const events = createEmitter<{ decision: AndroidDecision }>();
/** Tells what a check found that the listener asked for. */
export const onAndroidDecision = (handler: (decision: AndroidDecision) => void) =>
  events.on('decision', handler);

/** The manifest's JSON; nothing where no release was published. */
async function fetchReleaseManifest(url: string, limitMs: number): Promise<unknown> {
  // One signal goes to the request and to the reading of the body, so a single limit spans both.
  const signal = signalWithTimeout({ timeoutMs: limitMs });
  const options = { headers: { Accept: 'application/json' }, cache: 'no-store', signal } as const;
  const answer = await abortable(nativeFetch(url, options), signal);
  // This counts as an answer and not as a failure: the caller stores "no release" over the earlier
  // one, and the hour starts anew.
  if (answer.status === 404 || answer.status === 410) return undefined;
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return abortable(answer.json(), signal);
}

export async function checkAndroidUpdate({
  installedCode,
  now = Date.now(),
  url = manifestUrl,
  force = false,
  throwOnFail = false,
  fetchJson = fetchReleaseManifest,
}: CheckOptions): Promise<AndroidDecision> {
  const stored = await readState();
  // A release stored from another address neither holds back the request nor serves as the
  // fallback.
  const isKnown = stored.source === url;
  const known = isKnown ? parseReleaseManifest(stored.release) : undefined;
  // A clock that was set back gives a negative span, which leads to a new request instead of a
  // long wait.
  const sinceMs = now - (stored.lastCheck ?? 0);
  if (!force && isKnown && sinceMs >= 0 && sinceMs < hourMs)
    return androidUpdateDecision(known, installedCode, stored, now);
  try {
    const release = parseReleaseManifest(await fetchJson(url, fetchLimitMs));
    // Read anew: the listener may have put the notice off meanwhile.
    const state = await changeKv<AndroidUpdateState>(stateKey, (before) => ({
      ...before,
      lastCheck: now,
      source: url,
      release,
    })).catch(() => stored);
    // When saving failed, state is what was read at the start, so the fresh release is still
    // judged.
    return androidUpdateDecision(release, installedCode, state, now);
  } catch (error) {
    if (throwOnFail) throw error;
    // Read again, because a snooze may have been stored while the request ran. The failure leaves
    // lastCheck as it was, so the next check asks again.
    return androidUpdateDecision(known, installedCode, await readState(), now);
  }
}

async function readState(): Promise<AndroidUpdateState> {
  const state = (await getKv(stateKey).catch(() => undefined))?.value;
  return state && typeof state === 'object' ? state : {};
}

export async function snoozeAndroidUpdate(versionCode: number, now = Date.now()): Promise<void> {
  const snoozed = { versionCode, until: now + snoozeMs };
  await changeKv<AndroidUpdateState>(stateKey, (before) => ({ ...before, snoozed }));
}

/**
 * Gives 0 where there is no plugin or the build is not a number; androidUpdateDecision answers 0
 * with "none".
 */
export async function installedBuild(): Promise<number> {
  return Number((await appPlugin?.getInfo())?.build) || 0;
}

/** The check the listener asks for; the notice shows what it finds. */
export async function checkAndroidUpdateNow(): Promise<AndroidDecision | 'failed'> {
  try {
    const installedCode = await installedBuild();
    const decision = await checkAndroidUpdate({ installedCode, force: true, throwOnFail: true });
    events.emit('decision', decision);
    return decision;
  } catch (error) {
    console.warn('[tembrel] update check', error);
    return 'failed';
  }
}
