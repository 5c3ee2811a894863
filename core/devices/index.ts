export type * from './links/types';
export type * from './songs/types';
export type * from './types';
