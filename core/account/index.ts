export * from './auth';
export * from './keys';
export { accountSync } from './sync/accountSync';
export type * from './types';
