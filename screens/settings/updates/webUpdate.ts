import { appVersion } from '@/core/platform';
import { apiRequest, serverClient } from '@/core/server';

const checkLimitMs = 8000;
const reloadedKey = 'tembrel:reloaded-for-version';

/** 1 when `a` is the newer one, -1 when `b` is; 0 also when either is no plain version. */
export function compareVersions(a: string, b: string): number {
  const [one, other] = [a, b].map((version) =>
    version.split('.').map((part) => (/^\d+$/.test(part) ? Number(part) : Number.NaN)),
  );
  if (!one || !other || [...one, ...other].some(Number.isNaN)) return 0;
  for (let at = 0; at < Math.max(one.length, other.length); at++) {
    const difference = (one[at] ?? 0) - (other[at] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}

/** The version that a reload would bring, when it is newer than this page's. */
export async function checkWebUpdate(current = appVersion): Promise<string | undefined> {
  // A page of another origin gets nothing new from this server.
  if (serverClient.baseUrl && serverClient.baseUrl !== location.origin) return undefined;
  try {
    const options = { timeoutMs: checkLimitMs };
    const answer = await apiRequest<{ version?: string }>('GET', '/api/health', undefined, options);
    const version = answer?.version;
    if (!version || compareVersions(version, current) <= 0) return undefined;
    // A reload for it has changed nothing, and would not the next time.
    return sessionStorage.getItem(reloadedKey) === version ? undefined : version;
  } catch {
    return undefined;
  }
}

export function reloadForUpdate(version: string): void {
  try {
    sessionStorage.setItem(reloadedKey, version);
  } catch {
    // The notice may come once more.
  }
  location.reload();
}
