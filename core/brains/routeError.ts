import { isTimeout, linkedDeviceName, ProviderError } from '@/core/server';
import { capitalized, errorMessage } from '@/core/text';
import type { ModelStatus } from './modelStatus';
import type { ModelProvider, ProviderKind } from './placement';

/**
 * The device that runs a model cannot be reached. The only failure that brings in a provider's
 * fallback; `code` leads the listener from a notice to the right settings page.
 */
export class RouteError extends ProviderError {
  override name = 'RouteError';
  readonly code: `route_${ProviderKind}`;

  constructor(
    message: string,
    readonly state: Extract<ModelStatus['state'], 'unreachable' | 'device-offline'>,
    readonly deviceId?: string,
    kind: ProviderKind = 'brain',
  ) {
    super(message);
    this.code = `route_${kind}`;
  }
}

export function isRouteError(error: unknown): error is RouteError {
  return error instanceof RouteError;
}

export function isAbort(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}

/** The code of an error, when it has one. */
export function codeOf(error: unknown): string | undefined {
  const code = error instanceof Error && 'code' in error ? error.code : undefined;
  return typeof code === 'string' ? code : undefined;
}

export function deviceLabel(deviceId: string | undefined, unknown = 'the device it runs on') {
  return (deviceId && linkedDeviceName(deviceId)) || unknown;
}

/** How sentences name a provider: "the Llama brain". */
export function providerLabel(kind: ProviderKind, { name }: Pick<ModelProvider, 'name'>): string {
  return { brain: `the ${name} brain`, voice: `the ${name} voice`, stt: `${name} speech to text` }[
    kind
  ];
}

interface Failure {
  kind: ProviderKind;
  what: string;
  deviceId: string;
  /** The other device answers through its ChatGPT plan. */
  chatgpt: boolean;
}

/** What went wrong between this device and the one that runs the model, as the listener reads it. */
export function deviceErrorToRouteError(error: unknown, failure: Failure): unknown {
  if (isAbort(error) || isTimeout(error)) return error;
  const { kind, what, deviceId, chatgpt } = failure;
  const device = deviceLabel(deviceId);
  const subject = capitalized(what);
  const notAllowed = chatgpt
    ? `${device} does not run your ChatGPT plan for your other devices. Update Tembrel there and check Settings, Your devices, on ${device}.`
    : `${device} does not let your other devices use its models (Settings, Your devices, on ${device}).`;
  const sentences: Record<string, string> = {
    offline: chatgpt
      ? `Your ChatGPT plan runs in the Tembrel desktop app on ${device}, which is offline. Open Tembrel there to use ${what}.`
      : `${device} is offline. Open Tembrel there to use ${what}.`,
    not_allowed: notAllowed,
    not_sharing: notAllowed,
    not_supported: `${device} needs a newer Tembrel to share ${what}.`,
    not_found: `${subject} is not set up to run on ${device} any more.`,
    upstream_failed: `${device} could not reach ${what}. Check that it is running there.`,
    busy: `${device} is busy with other requests. Try again in a moment.`,
    timeout: `${subject} did not answer on ${device} in time.`,
    too_large: 'That request or its answer is too large to go through another device.',
  };
  const code = codeOf(error) ?? '';
  const message =
    (Object.hasOwn(sentences, code) && sentences[code]) ||
    `Could not connect to ${device}. ${errorMessage(error)}`.trim();
  const state = code === 'offline' ? 'device-offline' : 'unreachable';
  return new RouteError(message, state, deviceId, kind);
}
