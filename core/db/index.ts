export { answerOf, workAtDesk } from './atDesk';
export { migrateNoBuiltinBrain, scriptedBrainId, withoutBuiltinBrain } from './builtinBrain';
export { deleteByPrefix, putMany, watchDeleted, watchKeys } from './changes';
export { completeTrack } from './complete';
export { db, TembrelDatabase } from './database';
export { Desk } from './desk';
export * from './deviceChoices';
export { changeKv, deleteKv, getKv, putKv } from './kv';
export { observeQuery, watchQuery } from './live';
export { openDatabase, seedIfMissing } from './open';
export { getProfile, getSettings, saveProfile, saveSettings } from './personal';
export * from './providers';
export { type Replacement, replaceTables } from './replace';
export {
  defaultProfile,
  defaultSegments,
  defaultSettings,
  deviceVoiceId,
  seedHosts,
  seedStation,
} from './seeds';

export * from './shows';
export * from './songs';
export { type Draft, editTime, sameRecord, stampRecord } from './stamp';
export { tabLock } from './tabLock';
export type * from './types';
