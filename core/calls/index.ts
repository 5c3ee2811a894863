export {
  applyActivity,
  elapsedReasoningMs,
  type LiveActivity,
  newActivity,
  toolLabel,
} from './activity';
export { callStore, hostChat } from './call';
export { type CallBrain, openCall, warmCallBrain } from './callBrain';
export { callFacts } from './callFacts';
export { type CallState, noCall } from './callState';
export {
  type ChatMessage,
  type ChatOffer,
  type HostChatState,
  noChat,
} from './chatState';
export { noAnswerLine } from './fixedLines';
export { isGoodbye } from './goodbye';
export { answerCallIn } from './onAirAnswer';
export { type CallMode, callPersona } from './persona';
export { replyLines, splitReply } from './replyText';
export type { CallDeps, CallLine, CallReply, ReplyOptions } from './types';
