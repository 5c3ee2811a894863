export { askBrain, askBrainWithTools, fallbackFor, testBrain } from './ask';
export { brainUnavailableReason } from './availability';
export { askBrainOnce, askBrainWithToolsOnce } from './brainClient';
export { isChatModel, listBrainModels } from './brainModels';
export { type ChatgptPlace, chatgptPlaceFor } from './chatgpt';
export { takeDailyRequest } from './dailyLimit';
export { type Decision, type DecisionRequest, decide } from './decide';
export {
  activeDecisionConnection,
  checkDecisionConnection,
  type DecisionConnection,
  type DecisionConnections,
  type DecisionKind,
  decisionConnections,
  decisionKinds,
  hasIncludedModel,
  removeDecisionConnection,
  saveDecisionConnection,
  setActiveDecisionConnection,
} from './decisionConnections';
export { AgentTimeout, NoModelError, ToolsUnsupportedError, TooManyToolsError } from './errors';
export { brainHealthy, noteBrainOk, tracksBrainHealth } from './health';
export {
  allHostsScripted,
  type BrainOption,
  brainLabel,
  brainOptions,
  hostHasBrain,
} from './labels';
export { isLocalNetworkUrl, isLoopbackUrl } from './localNetwork';
export { isLocalModelServer, isOllama } from './modelServers';
export { type ModelShareState, modelShare } from './modelShare';
export { useModelState } from './modelState';
export {
  getModelStatus,
  listModelStatuses,
  type ModelStatus,
  type ModelStatusChange,
  markFellBack,
  onModelStatus,
  setModelStatus,
} from './modelStatus';
export {
  chatgptChatPath,
  effectiveRunsOn,
  getProvider,
  isChatgptBrain,
  isLocalModel,
  isPlaceable,
  isPlaced,
  isUnplaced,
  type ModelProvider,
  normalizeRunsOn,
  type Placement,
  type ProviderKind,
  placedOn,
  runsAtHome,
} from './placement';
export { brainsPorts, type DeviceLinks, type RelayRequest } from './ports';
export { type BrainPreset, brainPresets, findBrainPreset } from './presets';
export { checkPlacedElsewhere, checkProviders, recheckDevice } from './recheck';
export { parseJsonLoose, stripThinking } from './replyText';
export {
  brainIdOf,
  isRealBrain,
  isScripted,
  resolveBrain,
  scriptedBrain,
} from './resolve';
export { roadOf } from './road';
export { fallbackBrainId, probeLocalModel, withRoute } from './route';
export { isRouteError, RouteError } from './routeError';
export { applyServiceAi, ensureServiceBrain, ensureServiceVoices } from './serviceAi';
export { hostBrainFor, hostBrains, stationHosts } from './stationHosts';
export { isObject, parseToolArgs } from './toolCalls';
export { agentMode, setAgentMode, type ToolMode } from './toolMode';
export { isLookup, lookupSpecs } from './tools/lookupSpecs';
export { availableLookups, lookupContext, lookupsAllowed } from './tools/lookups';
export { joinThoughts, linkAllowed, timeLeft } from './tools/run';
export { runAgent } from './tools/runAgent';
export {
  agentStatus,
  canUseServer,
  type LookupStatus,
  lastAgentStatus,
  serverTool,
} from './tools/serverTools';
export {
  cleanList,
  clipToolResult,
  errorContent,
  localTimeZone,
  longDateTime,
} from './tools/toolText';
export type {
  AgentCall,
  AgentOptions,
  AgentResult,
  AgentTurn,
  KitEntry,
  LookupContext,
  LookupHeadline,
  LookupResult,
} from './tools/types';
export type {
  AskOptions,
  BrainMessage,
  BrainRequest,
  BrainTestResult,
  Thought,
  ToolArgs,
  ToolCall,
  ToolReply,
  ToolSpec,
} from './types';
export { warmUpBrain } from './warmUp';
