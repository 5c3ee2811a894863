import type { ModelStatus, ProviderKind } from '@/core/brains';

export interface StandIn {
  /** The provider that takes over. */
  fallbackName?: string;
  /** Whether this device understands speech by itself. */
  recognizer?: boolean;
}

const kindWords: Record<ProviderKind, string> = {
  brain: 'brain',
  voice: 'voice',
  stt: 'speech to text',
};

/** What happens while a provider can't be reached. */
function fallbackText(kind: ProviderKind, { fallbackName, recognizer }: StandIn = {}): string {
  if (fallbackName) return `${fallbackName} stands in`;
  if (kind === 'brain') return 'hosts read short lines';
  if (kind === 'voice') return "hosts use this device's voice";
  return recognizer ? "this device's own speech recognition listens" : 'type your side of the call';
}

type Reached = Pick<ModelStatus, 'state' | 'route' | 'deviceName' | 'detail'>;

/** One sentence for a banner about a provider that can't be reached. */
export function outOfReachText(
  kind: ProviderKind,
  name: string,
  { state, deviceName = 'The device' }: Pick<ModelStatus, 'state' | 'deviceName'>,
  standIn?: StandIn,
): string {
  const subject = `${name} (${kindWords[kind]})`;
  const then = fallbackText(kind, standIn);
  return state === 'device-offline'
    ? `${deviceName} is offline, so ${subject} is out of reach: ${then}.`
    : `${subject} is out of reach from this device: ${then}.`;
}

export interface ReachStatus {
  tone: 'ok' | 'warn' | 'error';
  text: string;
}

/** How the last request to a provider went. `here`: it runs on this device. */
export function reachStatus(
  kind: ProviderKind,
  { state, route, deviceName = 'The device it runs on', detail }: Reached,
  { here, ...standIn }: StandIn & { here?: boolean } = {},
): ReachStatus {
  const elsewhere = route === 'via-device';
  switch (state) {
    case 'ok': {
      const place = here ? 'On this device: working' : 'Working from this device';
      return { tone: 'ok', text: elsewhere ? `Through ${deviceName}: working` : place };
    }
    case 'model-error':
      return { tone: 'error', text: detail || 'The model answered with an error' };
    case 'device-offline':
      return { tone: 'warn', text: `${deviceName} is offline: ${fallbackText(kind, standIn)}` };
    case 'unreachable': {
      const way = elsewhere ? `through ${deviceName}` : 'from this device';
      const problem = detail?.replace(/\.$/, '') || `Could not reach it ${way}`;
      return { tone: 'warn', text: `${problem}: ${fallbackText(kind, standIn)}` };
    }
  }
}
