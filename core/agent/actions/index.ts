export { askToAct } from './ask';
export { type ActionVia, actionsApi } from './client';
export { confirmAction } from './confirm';
export { googleCalendarEvents, googleEventsKey, googleTimeZone } from './googleCalendar';
export {
  dropGoogleTasks,
  type GoogleTask,
  type GoogleTasks,
  googleTasksCached,
} from './googleTasks';
export { heardQuestions, questionHeard } from './lastAsked';
export { listActions, pendingActions, undoAction } from './latest';
export { doneLine, failedLine, readBackLine } from './lines';
export { linkToItem } from './linkedItem';
export { notionFromAiApp, writeToNotion } from './notionNotes';
export { problemLine } from './problemLine';
export { proposeAction } from './propose';
export { cancelAction } from './refused';
export { getActionsStatus, lastActionsStatus } from './status';
