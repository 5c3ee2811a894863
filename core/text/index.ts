export {
  type Bytes,
  base64urlDecode,
  base64urlEncode,
  concatBytes,
  cryptoAvailable,
  decodeText,
  decodeUtf8,
  encodeUtf8,
  hexEncode,
  randomBytes,
} from './bytes';
export { attendeeAnswerWords, isReadOnlyCalendar, readOnlyPrepareIds } from './calendars';
export { carefulCheck } from './careful';
export { cleanText, stripInvisible, takeCharacters, takeWords } from './clean';
export { withoutLoginCodes } from './codes';
export {
  type DayPart,
  dayPart,
  fitsTimeOfDay,
  partOfDayGreeting,
  partOfDayWords,
  timeGreeting,
} from './dayPart';
export { errorMessage, isStorageFull } from './errors';
export { clipText, firstSentences, textFromJson } from './excerpt';
export { clamp, clockText, countNoun, formatDuration, formatSize, timeLeftText } from './figures';
export {
  audioExtensions,
  fileExtension,
  fileName,
  fileStem,
  playlistExtensions,
  titleFromFileName,
} from './fileNames';
export { fnv1a, hash53, textHash } from './hash';
export { newId, randomId } from './ids';
export {
  ImportProgress,
  type ImportSnapshot,
  type ImportStatus,
  type ProgressItem,
} from './importProgress';
export { canonicalJson, canonicalJsonNoStamps, parseJson } from './json';
export { normalizeText, splitArtistTitle } from './normalize';
export { factsRule, markFacts, outsideText } from './outside';
export {
  emailPhrase,
  eventPhrase,
  firstName,
  personName,
  senderName,
  subjectWords,
  weatherSentence,
  withoutMarks,
} from './spoken';
export {
  clockTime,
  dayKey,
  dayMs,
  dayStart,
  dayWords,
  formatTime,
  fullDate,
  hourMs,
  minuteMs,
  monthNames,
  relativeTime,
  spokenClock,
  spokenTime,
  weekdayNames,
} from './time';
export {
  contentTokens,
  hasLetterOrDigit,
  significantWords,
  textSimilarity,
  wordRegex,
} from './tokens';
export { isAcknowledgement, isCanDoStatement, isQuestion, isQuestionNotRequest } from './utterance';
export { languageName, voiceLanguageLabel, voiceSpeaks } from './voiceLanguages';
export { andList, capitalized, firstWord, lowerFirst, numberWords, withoutStop } from './words';
export { isTimeZone, type WallTime, wallParts, zoneOffsetMs } from './zones';
