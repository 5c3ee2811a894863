import type { Track } from '@/core/db';

export interface UnplayableMark {
  /** The text shown for the song. */
  reason: string;
  code?: number | string;
  at: number;
}

export type UnplayableMarks = Record<string, UnplayableMark>;

export declare function markUnplayable(
  tracks: readonly Track[],
  reason: string,
  code?: number | string,
  now?: number,
): Promise<void>;
export declare function clearUnplayable(trackId: string): Promise<void>;
export declare function unplayableIds(now?: number): Promise<Set<string>>;
export declare function unplayableMarks(now?: number): Promise<UnplayableMarks>;
export declare function mergeSyncedMarks(
  incoming: UnplayableMarks,
  cleared: readonly string[],
  now?: number,
): Promise<void>;
