export type { Director } from './director/director';
export { radio } from './director/radio';
export { breaksByDay, clearBreaks, deleteBreak, listBreaks, topicLabels } from './history';
export { designerBrain, designHost } from './hosts/designHost';
export { type HostPreset, hostPresets } from './hosts/hostPresets';
export { previewHost } from './hosts/previewHost';
export { answerFocusOffer, handleFocusRequest, stationTracks } from './music';
export { parseSongRequest } from './music/parseSong';
export { isVagueRequest } from './music/requestWords';
export { otherSongsIn } from './music/songRequests';
export { dropEchoes } from './outcomes/echoes';
export { followWords } from './outcomes/followWords';
export {
  looksLikeNotionAsk,
  notionIntentPrompt,
  notionProblem,
  notionSpokenLine,
  parseNotionAsk,
  readNotionIntent,
} from './outcomes/notion';
export { otherSongsLine, queuedSongs, withRequest } from './outcomes/songRequest';
export type {
  Effect,
  FocusOutcome,
  NotionAsk,
  NotionWrite,
  QuickAnswerFacts,
  ServerAction,
  ServerActionStatus,
  ServerActionType,
  SongRequestResult,
} from './outcomes/types';
export { readYesNo } from './outcomes/yesNo';
export { cleanLine } from './parse/cleanLine';
export { speakersApart } from './parse/hostNames';
export { focusLine, focusPrompt } from './plan/focusTexts';
export { noteItemKey, recordIdOf } from './plan/items';
export { getTalkMix, planBreak } from './plan/planBreak';
export { spokenSong } from './plan/songNames';
export {
  type AgentPorts,
  type AppNotesOutcome,
  agentPorts,
  type CallCommand,
  type CallInOutcome,
} from './ports';
export { chatOnAirKey, chatThreadKey } from './prepare/chatNote';
export { hostProfile } from './prompt/hostProfile';
export { nameAskedSong } from './script/callIn';
export { PhrasePicker } from './script/phrasePicker';
export { isOpenThread } from './showMemory/entries';
export { editShowMemory, readShowMemory, type ShowMemoryEdit } from './showMemory/memory';
export type { ShowMemoryEntry } from './showMemory/types';
export type { BreakLine, BreakPlan, MusicHooks, RadioState } from './types';
