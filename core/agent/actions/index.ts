export { answerPendingAction, askToAct, completeGoogleTask, openQuestion } from './ask';
export {
  type ActionOrigin,
  type ActionVia,
  actionEvents,
  actionsApi,
} from './client';
export { confirmAction, confirmActionByTap } from './confirm';
export { googleCalendarEvents, googleEventsKey, googleTimeZone } from './googleCalendar';
export {
  dropGoogleTasks,
  type GoogleTask,
  type GoogleTasks,
  googleTasksCached,
} from './googleTasks';
export {
  type HeardQuestions,
  heardQuestions,
  questionHeard,
  rememberLastAsked,
} from './lastAsked';
export { listActions, pendingActions, undoAction } from './latest';
export { doneLine, failedLine, readBackLine, spokenEventTime } from './lines';
export { linkToItem } from './linkedItem';
export { notionFromAiApp, notionFromCall, writeToNotion } from './notionNotes';
export { sendNotionRecap } from './notionRecap';
export { problemLine } from './problemLine';
export { proposeAction } from './propose';
export { type ActionProblem, type ActionService, actionsReady } from './ready';
export { cancelAction } from './refused';
export { getActionsStatus, lastActionsStatus } from './status';
