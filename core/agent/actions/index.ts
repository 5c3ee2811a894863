export {
  type ActionOrigin,
  type ActionVia,
  actionEvents,
  actionsApi,
} from './client';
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
  lastAskedIds,
  questionHeard,
  rememberLastAsked,
} from './lastAsked';
export { listActions, pendingActions, undoAction } from './latest';
export { doneLine, failedLine, readBackLine, spokenEventTime } from './lines';
export { getActionsStatus, lastActionsStatus } from './status';
