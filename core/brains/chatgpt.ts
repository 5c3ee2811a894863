/*
 * Decides who answers for a ChatGPT-plan brain, remembers the computer it answered on, and carries
 * a chat to that computer from elsewhere. The place is the deviceId in the brain's runsOn, which
 * pinChatgptHere saves after an answer and chatgptViaDevice reads to find its target. Replies have
 * the same HelperReply shape whether they come from the helper or from another device.
 */
import { type Brain, getBrain, saveBrain } from '@/core/db';
import { ApiError, myDeviceId, ProviderError } from '@/core/server';
import { encodeUtf8 } from '@/core/text';
import { chatgptChatPath, placedOn } from './placement';
import { fetchViaDevice } from './relay';
import { deviceLabel, RouteError } from './routeError';
import { reportRouteStatus } from './routeStatus';
import type { ReportedCall } from './toolCalls';
import type { BrainRequest } from './types';

export type ChatgptPlace = 'device' | 'helper' | 'server';

/** Who runs a ChatGPT-plan brain: another computer, this desktop app's helper, or the server. */
export function chatgptPlaceFor(
  brain: Brain,
  { me, desktop, serverPlan }: { me?: string; desktop: boolean; serverPlan: boolean },
): ChatgptPlace {
  const deviceId = placedOn('brain', brain)?.deviceId;
  // Comes before the desktop check, so a plan placed on another computer is used there even from a
  // desktop app. With me "phone" and deviceId "mac" this gives "device"; on the mac itself the
  // next line gives "helper".
  if (deviceId && me && deviceId !== me) return 'device';
  if (desktop) return 'helper';
  // With no id of its own, this device still gets "device" for a placed brain if the server has no
  // plan. chatgptViaDevice then explains that the device must be connected first.
  return deviceId && !me && !serverPlan ? 'device' : 'server';
}

/** Places a ChatGPT-plan brain on this computer once it has answered here. */
export async function pinChatgptHere(brainId: string): Promise<void> {
  const deviceId = myDeviceId();
  if (!deviceId) return;
  try {
    const brain = await getBrain(brainId);
    // Looks at the brain as it is saved now. A deleted brain or one of another kind is left alone,
    // and an existing place is not overwritten.
    if (brain?.kind !== 'chatgpt' || brain.runsOn?.deviceId) return;
    await saveBrain({ ...brain, runsOn: { deviceId } });
  } catch {
    // The next answer tries again.
  }
}

/** What a ChatGPT plan answers, here or on another computer. */
export interface HelperReply {
  text?: string;
  toolCalls?: ReportedCall[];
}

/**
 * Has no maxTokens or ping, so the computer that answers is not told of a limit.
 */
export type ChatBody = Pick<BrainRequest, 'system' | 'messages' | 'json' | 'tools'>;

async function answerError(response: Response, brain: Brain, deviceId: string): Promise<ApiError> {
  // A body that is not JSON counts as none. The code then comes from the status, such as http_502,
  // and the text names the brain and the status.
  const body = await response.json().catch(() => undefined);
  const { code = `http_${response.status}`, message } = body?.error ?? {};
  const text =
    code === 'chatgpt_off'
      ? `ChatGPT plan brains are turned off in the Tembrel desktop app on ${deviceLabel(deviceId)} (Settings, Desktop app, there).`
      : message || `${brain.name} answered with an error (HTTP ${response.status})`;
  return new ApiError(response.status, code, text);
}

/** Has the computer that a ChatGPT-plan brain is placed on answer, on its plan. */
export async function chatgptViaDevice(
  brain: Brain,
  body: ChatBody,
  signal?: AbortSignal,
): Promise<HelperReply> {
  const deviceId = brain.runsOn?.deviceId;
  if (!deviceId) throw new ProviderError(`${brain.name} is not placed on a computer`);
  if (!myDeviceId()) {
    const device = deviceLabel(deviceId, 'another device');
    const message = `Your ChatGPT plan runs in the Tembrel desktop app on ${device}. Connect this device in Settings, Your devices, to use it from here.`;
    const failure = new RouteError(message, 'unreachable', deviceId);
    // fetchViaDevice is not reached in this case, so the failed route is reported here before the
    // error is thrown.
    reportRouteStatus({ kind: 'brain', provider: brain, route: 'via-device', deviceId }, failure);
    throw failure;
  }
  const json = 'application/json';
  const response = await fetchViaDevice(
    { kind: 'brain', provider: brain, deviceId, chatgpt: true },
    async () => ({
      method: 'POST',
      path: chatgptChatPath,
      headers: { 'content-type': json, accept: json },
      body: encodeUtf8(JSON.stringify(body)),
    }),
    signal,
  );
  // Becomes an ApiError with status and code, which toolError reads to tell refusals of tools from
  // other failures.
  if (!response.ok) throw await answerError(response, brain, deviceId);
  return response.json();
}
