// Signatures that neighbours compile against until the files behind them stand.
import type {
  AppSettings,
  Brain,
  ConnectionSettings,
  Host,
  RunsOn,
  Station,
  SttProvider,
  VoiceProvider,
} from '@/core/db';
import type { AgentOptions, AgentResult, LookupContext, LookupHeadline } from './agent/types';
import type {
  AskOptions,
  BrainMessage,
  BrainRequest,
  BrainTestResult,
  ToolReply,
  ToolSpec,
} from './types';

/**
 * The same union as in placement.ts. The two must stay alike, or values typed by one can no longer
 * be passed where the other is expected.
 */
export type ProviderKind = 'brain' | 'voice' | 'stt';
export type ModelProvider = Brain | VoiceProvider | SttProvider;

/**
 * A `declare` leaves nothing behind at run time, so these names serve type checking only.
 */
export declare const scriptedBrain: Brain;
export declare function brainIdOf(id: string | null | undefined): string | null;
export declare function isScripted(brain: Pick<Brain, 'id' | 'kind'> | null | undefined): boolean;
/**
 * The type has no room for an absent brain, unlike hostBrainFor: the promise gives a Brain or
 * rejects.
 */
export declare function resolveBrain(id: string | null | undefined): Promise<Brain>;
export declare function hostBrainFor(
  station: Pick<Station, 'hostIds'>,
): Promise<{ host: Host; brain: Brain } | undefined>;
export declare function brainLabel(brain: Brain | undefined): string;
export declare function askBrain(
  brain: Brain,
  request: BrainRequest,
  options?: AskOptions,
): Promise<string>;
export declare function askBrainOnce(
  brain: Brain,
  request: BrainRequest,
  options?: AskOptions,
): Promise<string>;
export declare function askBrainWithTools(
  brain: Brain,
  request: BrainRequest,
  options?: AskOptions,
): Promise<ToolReply>;
export declare function askBrainWithToolsOnce(
  brain: Brain,
  request: BrainRequest,
  options?: AskOptions,
): Promise<ToolReply>;
export declare function testBrain(brain: Brain): Promise<BrainTestResult>;
export declare function listBrainModels(
  brain: Brain,
  options?: { signal?: AbortSignal; timeoutMs?: number },
): Promise<string[]>;
export declare function brainUnavailableReason(brain: Brain): string | undefined;
export declare function warmUpBrain(brain: Brain): Promise<boolean>;
/**
 * Closed think blocks go first, then all up to a stray closing tag, then all after an unclosed
 * opening one: `plan</think>Yes` becomes `Yes`.
 */
export declare function stripThinking(text: string): string;
/**
 * Tries the whole text without its code fences, then each opening bracket up to its balanced end.
 * `Sure: {"a":1} ok` gives the object, and undefined means that nothing parsed.
 */
export declare function parseJsonLoose(text: string): unknown;
export declare function isLocalModelServer(brain: Brain): boolean;
export declare function agentMode(brain: Brain): Promise<'json' | 'native'>;
export declare function setAgentMode(brain: Brain, mode: 'json' | 'native'): Promise<void>;

export declare function isPlaceable(kind: ProviderKind, provider: ModelProvider): boolean;
/**
 * A stored device counts only while the provider is placeable: a brain moved from a local address
 * to a cloud one yields undefined even if its record still names a device.
 */
export declare function placedOn(
  kind: ProviderKind,
  provider: ModelProvider,
): { deviceId: string } | undefined;
/**
 * Keeps null, since that is a decision, and cuts a device down to its deviceId. The field is
 * dropped when it is undefined or the provider cannot be placed.
 */
export declare function normalizeRunsOn<P extends ModelProvider>(kind: ProviderKind, record: P): P;
/**
 * A stored null comes back as null, while undefined falls back to `me`. A ChatGPT brain takes that
 * fallback only with `chatgptHere`.
 */
export declare function effectiveRunsOn(
  kind: ProviderKind,
  provider: ModelProvider,
  me?: string,
  chatgptHere?: boolean,
): RunsOn | undefined;
export declare function isLocalNetworkUrl(address: string | undefined): boolean;
export declare function fallbackBrainId(
  provider: ModelProvider,
  error: unknown,
): string | undefined;
/**
 * Needs a recorded status: without one, or with the mark already set, nothing changes and no event
 * goes out.
 */
export declare function markFellBack(kind: ProviderKind, id: string): void;

export declare function runAgent(options: AgentOptions): Promise<AgentResult>;
/** The lookups this listener can use now, by name. */
export declare function availableLookups(source: {
  connections: ConnectionSettings;
  headlines?: readonly unknown[];
}): Promise<string[]>;
export declare function lookupsAllowed(
  settings: Pick<AppSettings, 'connections'>,
  brain: Brain | undefined,
): boolean;
export declare function lookupContext(
  settings: Pick<AppSettings, 'connections'>,
  known: { news?: readonly LookupHeadline[] },
  host: Pick<Host, 'name'> | string | undefined,
  purpose: string,
): Promise<LookupContext>;
export declare const lookupSpecs: Record<string, ToolSpec>;
export declare function cleanList(value: unknown, atMost: number, longest: number): string[];
export declare function longDateTime(time: number): string;
export declare function localTimeZone(): string | undefined;
export type { BrainMessage };
