export { takeAppNotes } from './appNotes';
export { buildPacket, songSummary } from './buildPacket';
export {
  type CardKind,
  cardKindLabels,
  cardKinds,
  cardOrigin,
  isCardExpired,
  memoryFactLine,
  toCardDraft,
  toSecondPerson,
} from './card';
export { checkCard } from './cardCheck';
export { addCard, allCards, deleteCards, editCard, forgetEverything, putCard } from './cards';
export { applyMemoryCommand, findCardToForget, type MemoryOutcome } from './commands';
export {
  cardProblemText,
  memoryConfirmation,
  memoryInstruction,
  memoryNoteLine,
} from './commandTexts';
export type { ContextPacket } from './contextPacket';
export { memoryEvents } from './events';
export {
  deleteJournalEntry,
  journalBreakEntry,
  journalHeadsUp,
  journalLiked,
  journalRequested,
  learningSwitches,
  recentJournal,
} from './journal';
export { learnFromWords } from './learning';
export {
  addListItem,
  allListItems,
  deleteListItems,
  dismissListItem,
  type ListItemPatch,
  markListItemDone,
  openListItems,
  putListItem,
  reopenListItem,
  snoozeListItem,
  updateListItem,
} from './list';
export { activeNotes, dueReminders, lifeEventWhen, upcomingLifeEvents } from './listenerDay';
export { noteListenerWords } from './listenerWords';
export {
  isAllDay,
  isClosed as isListItemClosed,
  isListItemOpen,
  listItemDueAt,
  listItemText,
  sortListItems,
  visibleListItems,
} from './listItem';
export type { ListProposal } from './listMerge';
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
} from './memoryPacket';
export { memoryPorts } from './ports';
export { pickMemories } from './recall';
export { memoryAnswer, searchJournal, searchList, searchMemory } from './search';
export { memoryOnStationStart, startMemory } from './upkeep';
