export { askBrain, askBrainWithTools, testBrain } from './ask';
export { askBrainOnce, askBrainWithToolsOnce } from './brainClient';
export { listBrainModels } from './brainModels';
export { takeDailyRequest } from './dailyLimit';
export { decide } from './decide';
export {
  activeDecisionConnection,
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
export { ToolsUnsupportedError } from './errors';
export { allHostsScripted, brainLabel, brainOptions, hostHasBrain } from './labels';
export { isLoopbackUrl } from './localNetwork';
export { isLocalModelServer, isOllama } from './modelServers';
export { modelShare } from './modelShare';
export { useModelState } from './modelState';
export { getModelStatus, type ModelStatus, markFellBack, setModelStatus } from './modelStatus';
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
export { brainsPorts, type RelayRequest } from './ports';
export { type BrainPreset, brainPresets, findBrainPreset } from './presets';
export { checkPlacedElsewhere, checkProviders, recheckDevice } from './recheck';
export { parseJsonLoose } from './replyText';
export { brainIdOf, isRealBrain, isScripted, resolveBrain, scriptedBrain } from './resolve';
export { roadOf } from './road';
export { fallbackBrainId, withRoute } from './route';
export { isRouteError, RouteError } from './routeError';
export { applyServiceAi } from './serviceAi';
export { hostBrainFor, hostBrains, stationHosts } from './stationHosts';
export { isObject } from './toolCalls';
export { agentMode, setAgentMode } from './toolMode';
export { isLookup, lookupSpecs } from './tools/lookupSpecs';
export { availableLookups, lookupContext, lookupsAllowed } from './tools/lookups';
export { joinThoughts, timeLeft } from './tools/run';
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
  BrainMessage,
  BrainRequest,
  BrainTestResult,
  Thought,
  ToolArgs,
  ToolSpec,
} from './types';
export { warmUpBrain } from './warmUp';
