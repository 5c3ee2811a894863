import { isTimeout, linkedDeviceName } from '@/core/server';
import { errorMessage } from '@/core/text';
import { type ModelStatus, setModelStatus } from './modelStatus';
import type { ModelProvider, ProviderKind } from './placement';
import { isAbort, isRouteError } from './routeError';

interface RouteReport {
  kind: ProviderKind;
  provider: ModelProvider;
  route: ModelStatus['route'];
  deviceId?: string;
  /** Only whether the server answers counts: many have no model list at the usual place. */
  probing?: boolean;
}

function stateAfter(report: RouteReport, outcome: unknown): Pick<ModelStatus, 'state' | 'detail'> {
  if (outcome instanceof Response) {
    if (outcome.ok || (report.probing && outcome.status < 500)) return { state: 'ok' };
    const detail = `The model answered with an error (HTTP ${outcome.status})`;
    return { state: 'model-error', detail };
  }
  if (isTimeout(outcome)) {
    return { state: 'unreachable', detail: `${report.provider.name} did not answer in time` };
  }
  return {
    state: isRouteError(outcome) ? outcome.state : 'unreachable',
    // A dead network speaks in the browser's own words, which tell a listener nothing.
    ...(!(outcome instanceof TypeError) && { detail: errorMessage(outcome) }),
  };
}

/** Keeps how a request to a provider went: its response, or its error. */
export function reportRouteStatus(report: RouteReport, outcome: unknown): void {
  if (isAbort(outcome)) return;
  const { kind, provider, route, deviceId } = report;
  const deviceName = deviceId && linkedDeviceName(deviceId);
  setModelStatus(kind, provider.id, {
    route,
    ...stateAfter(report, outcome),
    ...(deviceId && { deviceId }),
    ...(deviceName && { deviceName }),
  });
}
