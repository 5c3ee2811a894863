export type {
  AgentCall,
  AgentOptions,
  AgentResult,
  AgentTurn,
  KitEntry,
  LookupContext,
  LookupHeadline,
  LookupResult,
} from './agent/types';
export { AgentTimeout, NoModelError, TooManyToolsError, ToolsUnsupportedError } from './errors';
export * from './pending';
export type {
  AskOptions,
  BrainMessage,
  BrainRequest,
  BrainTestResult,
  ReplyActivity,
  Thought,
  ToolArgs,
  ToolCall,
  ToolReply,
  ToolSpec,
} from './types';
