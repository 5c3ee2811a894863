export { answerQuestion, type QuestionOptions } from './answer';
export { type AskableItem, askableItems, itemForQuestion } from './askable';
export { eventForTool, icsTexts } from './calendarLookup';
export { callInPrompt, itemPromptLine } from './callInPrompt';
export { type DeskPacket, ResearchDesk, type ResearchStatus, researchDesk } from './desk';
export {
  articleLine,
  emailDetailLines,
  eventDetailLines,
  guestList,
  relatedEmails,
} from './details';
export {
  allDossiers,
  dossiersForPacket,
  latestDossiers,
  saveDossier,
  versionKey,
} from './dossiers';
export {
  holdQuestions,
  type InboxAnswers,
  inboxAnswers,
  isQuestionNote,
  saveInboxAnswer,
} from './inboxAnswers';
export { researchItems } from './items';
export {
  clearLookups,
  type LookupLogEntry,
  listLookups,
  logLookup,
  lookupsToday,
} from './lookupLog';
export { setStationBusy, takeResearchRun } from './pace';
export { runLookup } from './runLookup';
export { scriptedAnswer } from './scriptedAnswer';
export type { CallInAnswer, Dossier, ResearchItem, ResearchKind } from './types';
export { dayOffset } from './weatherLookup';
