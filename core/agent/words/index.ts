export {
  argText,
  isOnlyQuestion,
  mentionsAny,
  refusals,
  saidMatches,
  sharesWords,
  titleFromSaid,
} from './argumentChecks';
export { type Due, type DueTime, parseDue } from './due';
export { parseEventTime } from './eventTime';
export { type Found, findByWords } from './findByWords';
export { type InviteAnswer, inviteAnswerFromWords, inviteResponse } from './inviteAnswer';
export { type ListCommand, parseListCommand } from './listCommand';
export { type ListMatch, matchListItem } from './matchListItem';
export { listTokens, matchWords } from './matchWords';
export { type DueDay, parseDueDay } from './parseDueDay';
export {
  type ParseContext,
  parseWhen,
  type TimeWindow,
  type When,
  type WhenProblem,
} from './parseWhen';
export { stripWhen } from './stripWhen';
export { calendarZoneNote, clockWords, longDate, zoneClock, zoneLabel } from './timeWords';
export { addDays, isoDay, isoWithOffset, weekdayOf, zonedTime } from './wallTime';
