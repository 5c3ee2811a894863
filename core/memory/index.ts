export { takeAppNotes } from './appNotes';
export { buildPacket, type PacketSongs, songSummary } from './buildPacket';
export {
  type CardDraft,
  type CardKind,
  cardKindLabels,
  cardKinds,
  cardOrigin,
  cleanCardText,
  guessCardKind,
  isCardExpired,
  isKeptCard,
  memoryFactLine,
  toCardDraft,
  toSecondPerson,
} from './card';
export { type CardCheck, checkCard, type SensitiveTopic, sensitiveTopic } from './cardCheck';
export type { CardProposal, MergePlan } from './cardMerge';
export {
  addCard,
  allCards,
  type CardChanges,
  deleteCards,
  editCard,
  forgetEverything,
  putCard,
  tidyMemory,
} from './cards';
export {
  applyMemoryCommand,
  findCardToForget,
  type MemoryCommand,
  type MemoryOutcome,
  parseMemoryCommand,
  type WordsOrigin,
} from './commands';
export {
  cardProblemText,
  memoryConfirmation,
  memoryInstruction,
  memoryNoteLine,
} from './commandTexts';
export type { ContextPacket } from './contextPacket';
export { absoluteDates, type DatePhrase, dateEnd, findDatePhrase } from './dates';
export { type MemoryEvents, memoryEvents } from './events';
export {
  deleteJournalEntry,
  journalBreakEntry,
  journalGotIt,
  journalHeadsUp,
  journalLiked,
  journalListened,
  journalRequested,
  journalSaid,
  journalSkipped,
  learningSwitches,
  recentJournal,
  writeJournal,
} from './journal';
export { learnFromWords } from './learning';
export {
  type AddedListItem,
  addListItem,
  allListItems,
  countListMentions,
  deleteListItems,
  dismissListItem,
  type ListItemPatch,
  markListItemDone,
  openListItems,
  pruneList,
  putListItem,
  reopenListItem,
  snoozeListItem,
  updateListItem,
  type YourListEvents,
  yourListEvents,
} from './list';
export { activeNotes, dueReminders, lifeEventWhen, upcomingLifeEvents } from './listenerDay';
export { noteListenerWords } from './listenerWords';
export {
  byListItemDue,
  isAllDay,
  isListItemOpen,
  listItemDueAt,
  visibleListItems,
} from './listItem';
export { dueWords, sourcePhrase } from './listLines';
export { findListMatch, type ListProposal, listItemKey } from './listMerge';
export {
  type AskedItem,
  clearLastAsked,
  type ListPacket,
  lastAskedItem,
  listBlock,
  listPacket,
  listRule,
  noteListMentions,
  setLastAsked,
} from './listOnAir';
export { memoryBrain } from './memoryBrain';
export {
  type MemoryPacket,
  memoryBlock,
  memoryPacket,
  memoryRule,
  quieterSegments,
  quietSegmentsAt,
} from './memoryPacket';
export { listeningPatterns } from './patterns';
export { memoryPorts } from './ports';
export { pickMemories, recentlySaidLines } from './recall';
export { memoryAnswer, searchJournal, searchList, searchMemory } from './search';
export { memoryOnStationStart, memoryUpkeep, startMemory } from './upkeep';
