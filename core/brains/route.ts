import { abortable } from '@/core/flow';
import { isTimeout, joinUrl, myDeviceId, type ProviderOptions, platformFetch } from '@/core/server';
import { answeredLately, forgetLanProbe, lanReachable, noteLanSuccess } from './lan';
import { isPlaceable, type ModelProvider, type ProviderKind, placedOn } from './placement';
import { fetchViaDevice, relayRequest } from './relay';
import { deviceLabel, isAbort, isRouteError, RouteError } from './routeError';
import { reportRouteStatus } from './routeStatus';

type RoutedFetch = NonNullable<ProviderOptions['via']>;

function notConnected(kind: ProviderKind, { name }: ModelProvider, deviceId: string): RouteError {
  const device = deviceLabel(deviceId, 'another device');
  const message = `${name} runs on ${device}. Connect this device in Settings, Your devices, to use it from here.`;
  return new RouteError(message, 'unreachable', deviceId, kind);
}

/** Sends requests of a provider to where it runs: from here, or through the device it is on. */
function routedFetch(
  kind: ProviderKind,
  provider: ModelProvider,
  { probing = false } = {},
): RoutedFetch {
  const direct = { kind, provider, route: 'direct', probing } as const;

  const fromHere: RoutedFetch = async (address, init) => {
    const response = await platformFetch(address, init);
    reportRouteStatus(direct, response);
    return response;
  };

  return async (address, init) => {
    const signal = init?.signal ?? undefined;
    const me = myDeviceId();
    const deviceId = placedOn(kind, provider)?.deviceId;

    if (!deviceId || !me || deviceId === me) {
      try {
        const response = await fromHere(address, init);
        if (response.ok) void noteLanSuccess(provider);
        return response;
      } catch (error) {
        const elsewhere = deviceId === me ? undefined : deviceId;
        const failure =
          elsewhere && !isAbort(error) ? notConnected(kind, provider, elsewhere) : error;
        reportRouteStatus({ ...direct, deviceId: elsewhere }, failure);
        throw failure;
      }
    }

    const tryHere = await answeredLately(provider);
    if (tryHere && (await abortable(lanReachable(provider), signal))) {
      try {
        const response = await fromHere(address, init);
        void noteLanSuccess(provider);
        return response;
      } catch (error) {
        if (signal?.aborted || isAbort(error)) throw error;
        forgetLanProbe(provider);
      }
    }
    const build = () => relayRequest(address, provider.baseUrl ?? '', init ?? {});
    return fetchViaDevice({ kind, provider, deviceId }, build, signal);
  };
}

/** The request options, routed when the provider can run on one device for all of them. */
export function withRoute<O extends ProviderOptions>(
  kind: ProviderKind,
  provider: ModelProvider,
  options: O,
): O {
  return isPlaceable(kind, provider) ? { ...options, via: routedFetch(kind, provider) } : options;
}

/** Asks a local model server for anything at all, so that its status is known. */
export async function probeLocalModel(
  kind: ProviderKind,
  provider: ModelProvider,
  timeoutMs = 8_000,
): Promise<void> {
  if (!provider.baseUrl || !isPlaceable(kind, provider)) return;
  const path = provider.kind === 'anthropic' ? 'v1/models' : 'models';
  const send = routedFetch(kind, provider, { probing: true });
  try {
    const response = await send(joinUrl(provider.baseUrl, path), {
      signal: AbortSignal.timeout(timeoutMs),
    });
    response.body?.cancel().catch(() => {});
  } catch (error) {
    if (!isAbort(error) && !isTimeout(error)) return;
    const deviceId = placedOn(kind, provider)?.deviceId;
    const isElsewhere = deviceId !== undefined && deviceId !== myDeviceId();
    const route = isElsewhere ? 'via-device' : 'direct';
    reportRouteStatus(
      { kind, provider, route, deviceId },
      new DOMException('Timed out', 'TimeoutError'),
    );
  }
}

/**
 * The provider that takes over after this failure. Only a device that cannot be reached hands
 * over: any other failure is the model's own, and the listener should hear of it.
 */
export function fallbackBrainId(provider: ModelProvider, error: unknown): string | undefined {
  const { fallbackId } = provider;
  return isRouteError(error) && fallbackId !== provider.id ? fallbackId || undefined : undefined;
}
