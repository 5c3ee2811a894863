export {
  argText,
  isOnlyQuestion,
  mentionsAny,
  refusals,
  saidMatches,
  titleFromSaid,
} from './argumentChecks';
export { type Due, parseDue } from './due';
export { parseEventTime } from './eventTime';
export { findByWords } from './findByWords';
export { inviteAnswerFromWords } from './inviteAnswer';
export { type ListCommand, parseListCommand } from './listCommand';
export { matchListItem } from './matchListItem';
export { listTokens, matchWords } from './matchWords';
export { parseDueDay } from './parseDueDay';
export { type ParseContext, parseWhen } from './parseWhen';
export { calendarZoneNote, clockWords, longDate } from './timeWords';
export { isoDay, isoWithOffset, zonedTime } from './wallTime';
