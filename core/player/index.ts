export { PlayerEngine } from './engine';
export {
  DeviceOfflineError,
  PlaybackError,
  type PlaybackErrorKind,
  playbackErrorKind,
  ServiceAwayError,
} from './errors';
export { LazyAdapter } from './lazyAdapter';
export { player } from './player';
export { playerPorts } from './ports';
export {
  appendToQueue,
  clearUpcomingItems,
  insertAfterCurrent,
  makeQueue,
  moveItem,
  moveQueueItem,
  nextIndex,
  type PlayQueue,
  prevIndex,
  removeQueueIds,
  removeQueueItem,
  shuffled,
  shuffleQueue,
  unshuffleQueue,
} from './queue';
export { clamp01 } from './ramp';
export * from './remoteSongs';
export type {
  AdapterEvents,
  HoldJob,
  HoldLimits,
  LoadOptions,
  PlayerAdapter,
  PlayerEvents,
  PlayerState,
  PlayerStatus,
  QueueSource,
  RepeatMode,
  VoiceClip,
} from './types';
export {
  clearUnplayable,
  markUnplayable,
  mergeSyncedMarks,
  type UnplayableMark,
  type UnplayableMarks,
  unplayableIds,
  unplayableMarks,
} from './unplayable';
