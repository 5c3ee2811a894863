export { PlayerEngine } from './engine';
export { DeviceOfflineError, PlaybackError, ServiceAwayError } from './errors';
export { LazyAdapter } from './lazyAdapter';
export { player } from './player';
export { playerPorts } from './ports';
export { shuffled } from './queue';
export { clamp01 } from './ramp';
export * from './remoteSongs';
export type {
  AdapterEvents,
  PlayerAdapter,
  PlayerEvents,
  PlayerState,
  PlayerStatus,
  QueueSource,
} from './types';
export {
  clearUnplayable,
  markUnplayable,
  mergeSyncedMarks,
  type UnplayableMarks,
  unplayableIds,
  unplayableMarks,
} from './unplayable';
