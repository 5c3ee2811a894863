import {
  type Brain,
  getBrain,
  getSttProvider,
  getVoiceProvider,
  listBrains,
  listSttProviders,
  listVoiceProviders,
  type RunsOn,
  type SttProvider,
  type VoiceProvider,
} from '@/core/db';
import { isLocalNetworkUrl } from './localNetwork';

export type ProviderKind = 'brain' | 'voice' | 'stt';
export type ModelProvider = Brain | VoiceProvider | SttProvider;

/** What placement reads of a provider; editors ask about unfinished drafts. */
export interface Placement {
  kind?: string;
  baseUrl?: string;
  runsOn?: RunsOn;
}

/** The path of a chat that another computer of the listener runs on its ChatGPT plan. */
export const chatgptChatPath = 'chatgpt/chat';

/** The provider kinds that speak to a server of the listener's choice. */
const selfHosted: Record<ProviderKind, readonly string[]> = {
  brain: ['openai', 'anthropic'],
  voice: ['openai', 'openai-compatible'],
  stt: ['openai', 'openai-compatible'],
};

export function isLocalModel(kind: ProviderKind, provider: Placement): boolean {
  return selfHosted[kind].includes(provider.kind ?? '') && isLocalNetworkUrl(provider.baseUrl);
}

/** This device asks it on its own network, where models write more slowly and may load first. */
export const runsAtHome = (brain: Brain): boolean =>
  brain.kind === 'openai' && brain.transport !== 'server' && isLocalNetworkUrl(brain.baseUrl);

export function isChatgptBrain(kind: ProviderKind, provider: Placement): boolean {
  return kind === 'brain' && provider.kind === 'chatgpt';
}

/** Whether the provider can run on one device for all of them. */
export function isPlaceable(kind: ProviderKind, provider: Placement): boolean {
  return isLocalModel(kind, provider) || isChatgptBrain(kind, provider);
}

/** The device the provider runs on, when it is placed on one. */
export function placedOn(
  kind: ProviderKind,
  provider: Placement,
): { deviceId: string } | undefined {
  const runsOn = provider.runsOn;
  return runsOn?.deviceId && isPlaceable(kind, provider) ? runsOn : undefined;
}

export function isPlaced(kind: ProviderKind, provider: Placement): boolean {
  return placedOn(kind, provider) !== undefined;
}

/** A local model that nobody has decided about. */
export function isUnplaced(kind: ProviderKind, provider: Placement): boolean {
  return isLocalModel(kind, provider) && provider.runsOn === undefined;
}

/**
 * The placement that an editor shows and saves: the listener's own choice, else this device.
 * `placeChatgpt` is for the desktop app, which can run a ChatGPT plan.
 */
export function effectiveRunsOn(
  kind: ProviderKind,
  provider: Placement,
  me: string | undefined,
  placeChatgpt = false,
): RunsOn | undefined {
  if (!isPlaceable(kind, provider)) return undefined;
  if (provider.runsOn === null || provider.runsOn?.deviceId) return provider.runsOn;
  const automatic = placeChatgpt || !isChatgptBrain(kind, provider);
  return automatic && me ? { deviceId: me } : undefined;
}

/** The record as it is saved: a placement only where one means something. */
export function normalizeRunsOn<P extends Placement>(kind: ProviderKind, record: P): P {
  const { runsOn, ...rest } = record;
  if (runsOn === undefined || !isPlaceable(kind, record)) return rest as P;
  return { ...record, runsOn: runsOn?.deviceId ? { deviceId: runsOn.deviceId } : null };
}

export function getProvider(kind: ProviderKind, id: string): Promise<ModelProvider | undefined> {
  const read = { brain: getBrain, voice: getVoiceProvider, stt: getSttProvider }[kind];
  return read(id);
}

/** All that are stored, each with its kind. */
export async function listProviders(): Promise<{ kind: ProviderKind; provider: ModelProvider }[]> {
  const [brains, voices, stt] = await Promise.all([
    listBrains(),
    listVoiceProviders(),
    listSttProviders(),
  ]);
  return [
    ...brains.map((provider) => ({ kind: 'brain' as const, provider })),
    ...voices.map((provider) => ({ kind: 'voice' as const, provider })),
    ...stt.map((provider) => ({ kind: 'stt' as const, provider })),
  ];
}
