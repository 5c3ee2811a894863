export {
  applyActivity,
  elapsedReasoningMs,
  type LiveActivity,
  newActivity,
  toolLabel,
} from './activity';
export { callStore } from './call';
export { type CallBrain, openCall, warmCallBrain } from './callBrain';
export { callFacts } from './callFacts';
export { type CallState, noCall } from './callState';
export { noAnswerLine } from './fixedLines';
export { isGoodbye } from './goodbye';
export { type CallMode, callPersona } from './persona';
export { replyLines, splitReply } from './replyText';
export type { CallDeps, CallLine, CallReply, ReplyOptions } from './types';
