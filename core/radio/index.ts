export { quickAnswersHeading, quickAnswersRule } from './outcomes/actionLine';
export { dropEchoes } from './outcomes/echoes';
export type {
  Effect,
  FocusOutcome,
  NotionAsk,
  NotionWrite,
  QuickAnswerFacts,
  ServerAction,
  ServerActionStatus,
  ServerActionType,
  SongRequestResult,
} from './outcomes/types';
export { readYesNo } from './outcomes/yesNo';
export {
  type AgentPorts,
  type AppNotesOutcome,
  agentPorts,
  type CallCommand,
  type CallInOutcome,
} from './ports';
export type { ShowBrief, ShowMemoryEntry } from './showMemory/types';
export type {
  BreakItem,
  BreakKind,
  BreakLine,
  BreakPacket,
  BreakPlan,
  BreakRequest,
  Clip,
  MusicHooks,
  Notice,
  PreparedBreak,
  RadioEvents,
  RadioState,
  RelativeLine,
  RelativePhrase,
  Segment,
  ShowCue,
  StandInParts,
  TimeLine,
  WriteMode,
} from './types';
