/*
 * Turns a provider request into a form that another device can replay, and sends it over the
 * device link. The sender waits for the device to come online, builds the request at most once,
 * and tries a second time after waking the link if the failure lies there. The outcome is reported
 * as a route status before the response or error reaches the caller.
 */
import { isDeviceOnline, isTimeout, myDeviceId, ProviderError } from '@/core/server';
import type { ModelProvider, ProviderKind } from './placement';
import { brainsPorts, type RelayRequest } from './ports';
import { codeOf, deviceErrorToRouteError, isAbort, providerLabel, RouteError } from './routeError';
import { reportRouteStatus } from './routeStatus';

function relayPath(address: string, baseUrl: string): string {
  const base = baseUrl.replace(/\/+$/, '');
  if (base && address.startsWith(`${base}/`)) return address.slice(base.length + 1);
  const url = URL.canParse(address) ? new URL(address) : undefined;
  // An address on the same server but outside the base path keeps its full path: /api/tags beside
  // a base of /v1 stays /api/tags. Another origin is refused below.
  if (url && URL.canParse(base) && url.origin === new URL(base).origin) {
    return url.pathname + url.search;
  }
  throw new ProviderError('That address does not belong to this provider');
}

/** A provider request as it travels to another device: without its key, relative to the base. */
export async function relayRequest(
  address: string,
  baseUrl: string,
  init: RequestInit,
): Promise<RelayRequest> {
  const method = (init.method ?? 'GET').toUpperCase();
  if (method !== 'GET' && method !== 'POST') {
    throw new ProviderError(`${method} does not go to another device`);
  }
  const path = relayPath(address, baseUrl);
  const given = new Headers(init.headers);
  // A form writes its content type, with its boundary, only when it becomes a body.
  const body = method === 'POST' ? new Response(init.body) : undefined;
  const headers: Record<string, string> = {};
  // Everything else, an Authorization header included, stays behind. A content type that the
  // caller gave wins over the one derived from the body.
  for (const name of ['content-type', 'accept']) {
    const value = given.get(name) ?? body?.headers.get(name);
    if (value) headers[name] = value;
  }
  // The body is read in full, so a second attempt can send the same bytes.
  return {
    method,
    path,
    headers,
    ...(body && { body: new Uint8Array(await body.arrayBuffer()) }),
  };
}

/**
 * Its code is also among the link failures, so isWorthWaking must rule it out by class before it
 * looks at codes.
 */
class OfflineError extends Error {
  readonly code = 'offline';
}

/** Failures of the link itself, which a woken link may get over. */
const linkFailures = [undefined, 'offline', 'unreachable', 'no_hub', 'link_lost'];

function isWorthWaking(error: unknown, signal: AbortSignal | undefined): boolean {
  if (signal?.aborted || error instanceof ProviderError) return false;
  // It was woken and waited for.
  if (error instanceof OfflineError) return false;
  if (isAbort(error) || isTimeout(error)) return false;
  // An error without a code counts as a failure of the link, since undefined is in the list.
  return linkFailures.includes(codeOf(error));
}

interface RelayTarget {
  kind: ProviderKind;
  provider: ModelProvider;
  deviceId: string;
  /** The other device answers through its ChatGPT plan. */
  chatgpt?: boolean;
}

/** Sends a provider request to the device that runs the model. */
export async function fetchViaDevice(
  target: RelayTarget,
  build: () => Promise<RelayRequest>,
  signal?: AbortSignal,
): Promise<Response> {
  const { kind, provider, deviceId, chatgpt = false } = target;
  const what = providerLabel(kind, provider);
  const { deviceLinks } = brainsPorts;
  // Thrown before the try block, so no route status is reported for it.
  if (!myDeviceId()) {
    const message = `Connect this device in Settings, Your devices, to use ${what}.`;
    throw new RouteError(message, 'unreachable', deviceId, kind);
  }
  // Both attempts share this promise. If building fails, a further attempt would meet the same
  // rejection rather than build again.
  let request: Promise<RelayRequest> | undefined;
  const attempt = async () => {
    if (!isDeviceOnline(deviceId) && !(await deviceLinks.waitOnline(deviceId, signal))) {
      // The wait may have ended because the caller aborted; that must surface as an abort, not as
      // an offline device.
      signal?.throwIfAborted();
      throw new OfflineError();
    }
    request ??= build();
    return deviceLinks.fetch(deviceId, { kind, id: provider.id }, await request, signal);
  };
  const report = { kind, provider, route: 'via-device', deviceId } as const;
  try {
    // There is one retry at most: when the second attempt fails, its error goes to the outer
    // catch.
    const response = await attempt().catch((error) => {
      if (!isWorthWaking(error, signal)) throw error;
      deviceLinks.wake();
      return attempt();
    });
    reportRouteStatus(report, response);
    return response;
  } catch (error) {
    const failure =
      error instanceof ProviderError
        ? error
        : deviceErrorToRouteError(error, { kind, what, deviceId, chatgpt });
    reportRouteStatus(report, failure);
    throw failure;
  }
}
