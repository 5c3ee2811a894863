export {
  type Bytes,
  base64urlDecode,
  base64urlEncode,
  concatBytes,
  cryptoAvailable,
  decodeUtf8,
  encodeUtf8,
  randomBytes,
} from './bytes';
export { attendeeAnswerWords, isReadOnlyCalendar, readOnlyPrepareIds } from './calendars';
export { type CarefulResult, carefulCheck } from './careful';
export { cleanText, stripInvisible, takeCharacters } from './clean';
export { errorMessage } from './errors';
export { clipText, firstSentences, textFromJson } from './excerpt';
export { clockText, countNoun, formatDuration, formatSize, timeLeftText } from './figures';
export {
  audioExtensions,
  fileExtension,
  fileName,
  fileStem,
  playlistExtensions,
  titleFromFileName,
} from './fileNames';
export { type DayPart, dayPart, timeGreeting } from './greeting';
export { hash53 } from './hash';
export { newId, randomId } from './ids';
export {
  ImportProgress,
  type ImportSnapshot,
  type ImportStatus,
  type ProgressItem,
} from './importProgress';
export { canonicalJson, canonicalJsonNoStamps } from './json';
export { normalizeText, splitArtistTitle } from './normalize';
export {
  andList,
  clockTime,
  dayKey,
  dayStart,
  dayWords,
  emailPhrase,
  eventPhrase,
  fitsTimeOfDay,
  formatTime,
  fullDate,
  numberWords,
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
export {
  languageName,
  type SpokenLanguages,
  voiceLanguageLabel,
  voiceSpeaks,
} from './voiceLanguages';
