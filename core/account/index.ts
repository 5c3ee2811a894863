export * from './auth';
export { eraseAllLocalData } from './backup/erase';
export { exportBackup } from './backup/exportBackup';
export { importBackup } from './backup/importBackup';
export * from './keys';
export { accountSync } from './sync/accountSync';
export { lockedText } from './sync/locked';
export { musicKeyChanged, type SyncKey, setMusicKeyProvider } from './sync/musicKey';
export type * from './types';
