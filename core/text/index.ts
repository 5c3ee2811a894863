export { attendeeAnswerWords, isReadOnlyCalendar, readOnlyPrepareIds } from './calendars';
export { type CarefulResult, carefulCheck } from './careful';
export { cleanText, stripInvisible, takeCharacters } from './clean';
export { clipText, firstSentences, textFromJson } from './excerpt';
export {
  clockTime,
  dayKey,
  dayStart,
  emailPhrase,
  eventPhrase,
  fitsTimeOfDay,
  formatTime,
  numberWords,
  type PartOfDay,
  partOfDayGreeting,
  partOfDayWords,
  relativeTime,
  senderName,
  spokenClock,
  subjectWords,
  weatherSentence,
  weekdayNames,
} from './spoken';
export { contentTokens, hasLetterOrDigit, textSimilarity, wordRegex } from './tokens';
export {
  isAcknowledgement,
  isCanDoStatement,
  isQuestion,
  isQuestionNotRequest,
  significantWords,
} from './utterance';
