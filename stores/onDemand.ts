// What is too large for the first load, by the name it is asked for: `await import('@/stores/onDemand')`.
// Loading a whole room instead takes all of its files along, also for those who need one of them.
import './agent';

export {
  cancelAction,
  completeGoogleTask,
  handleCallCommand,
  pendingActions,
  tryTurn,
} from '@/core/agent';
export { callStore, hostChat } from '@/core/calls';
export { headsUpWatch, listHeadsUps } from '@/core/headsup';
export { journalLiked } from '@/core/memory';
export { radio, stationTracks } from '@/core/radio';
export {
  allDossiers,
  dossiersForPacket,
  inboxAnswers,
  latestDossiers,
  researchDesk,
  runLookup,
} from '@/core/research';
export { playVoicePreview, renderClip, stopVoicePreview } from '@/core/voice';
