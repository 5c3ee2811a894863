export { completeGoogleTask } from './actions/ask';
export { handleCallCommand } from './actions/callCommand';
export { actionEvents } from './actions/client';
export { confirmActionByTap } from './actions/confirm';
export { googleTimeZone } from './actions/googleCalendar';
export { googleTasksCached } from './actions/googleTasks';
export { questionHeard } from './actions/lastAsked';
export {
  followAction,
  listActions as latestActions,
  pendingActions,
  undoAction,
} from './actions/latest';
export { doneLine, failedLine } from './actions/lines';
export { notionFromCall } from './actions/notionNotes';
export { sendNotionRecap } from './actions/notionRecap';
export { cancelAction } from './actions/refused';
export { getActionsStatus } from './actions/status';
export { quick } from './list/quick';
export {
  type QuickAnswer,
  type QuickCard,
  type QuickState,
  type QuickUndo,
  quickCardButtons,
} from './list/quickCard';
export { openQuickCards, quickCardHideMs } from './list/quickCards';
export { refreshList } from './list/refreshList';
export { makeToolEnv, toolAvailability } from './tools/box';
export { policyLabels, toolPolicy, toolPolicyChoices, withToolPolicy } from './tools/policy';
export { listTools } from './tools/sources';
export { neverCanDo } from './turn/abilities';
export { runAgentTurn } from './turn/agentTurn';
export { aiAppInbox } from './turn/aiAppNotes';
export { toolTurnOutcome } from './turn/outcome';
export { type TurnTrial, tryTurn } from './turn/tryTurn';
export type { Tool } from './types';
export { calendarZoneNote } from './words';
