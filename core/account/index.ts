export * from './auth';
export { eraseAccountData, eraseAllLocalData } from './backup/erase';
export * from './keys';
export { accountSync } from './sync/accountSync';
export type * from './types';
