export { elapsedReasoningMs, type LiveActivity } from './activity';
export { callStore, hostChat } from './call';
export { type CallState, noCall } from './callState';
export { type ChatMessage, type ChatOffer, type HostChatState, noChat } from './chatState';
export { answerCallIn } from './onAirAnswer';
export type { CallLine } from './types';
