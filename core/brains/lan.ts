import { changeKv, getKv } from '@/core/db';
import { joinUrl, platformFetch } from '@/core/server';
import { isLoopbackUrl } from './localNetwork';
import type { ModelProvider } from './placement';

const kvId = 'models:lan';
const probeTimeoutMs = 1_500;
const probeMaxAgeMs = 60_000;
const writeEveryMs = 60_000;
const trustMs = 10 * 60_000;

type SuccessTimes = Record<string, number>;

/** When each provider last answered this device directly. */
let successes: Promise<SuccessTimes> | undefined;

function readSuccesses(): Promise<SuccessTimes> {
  successes ??= getKv<SuccessTimes>(kvId).then(
    (record) => ({ ...record?.value }),
    () => ({}),
  );
  return successes;
}

/** Whether the provider answered this device directly so lately that another try is worthwhile. */
export async function answeredLately({ id, baseUrl }: ModelProvider): Promise<boolean> {
  const at = (await readSuccesses())[id];
  return at !== undefined && Date.now() - at < trustMs && !isLoopbackUrl(baseUrl);
}

export async function noteLanSuccess(provider: ModelProvider): Promise<void> {
  if (isLoopbackUrl(provider.baseUrl)) return;
  const now = Date.now();
  const times = await readSuccesses();
  const before = times[provider.id];
  times[provider.id] = now;
  if (before !== undefined && now - before <= writeEveryMs) return;
  await changeKv<SuccessTimes>(kvId, (stored) => ({ ...stored, [provider.id]: now })).catch(
    () => {},
  );
}

const probes = new Map<string, { at: number; ok: Promise<boolean> }>();

async function answers(baseUrl: string): Promise<boolean> {
  try {
    const response = await platformFetch(joinUrl(baseUrl, 'models'), {
      signal: AbortSignal.timeout(probeTimeoutMs),
    });
    response.body?.cancel().catch(() => {});
    return response.status < 500;
  } catch {
    return false;
  }
}

/**
 * Whether the provider answers on this network now. One probe serves every request of a minute,
 * so it does not end with the request that happened to start it.
 */
export function lanReachable(provider: ModelProvider): Promise<boolean> {
  const now = Date.now();
  const known = probes.get(provider.id);
  if (known && now - known.at < probeMaxAgeMs) return known.ok;
  const ok = answers(provider.baseUrl ?? '');
  probes.set(provider.id, { at: now, ok });
  return ok;
}

export function forgetLanProbe(provider: ModelProvider): void {
  probes.delete(provider.id);
}
