import type { Time } from '@/core/db';
import type { DeletionNotes } from './deletionNotes';
import type { SyncKey } from './musicKey';

/** What every part of a run needs. */
export interface RunContext {
  userId: string;
  key: SyncKey | undefined;
  now(): Time;
  /** Asks the server; ends with the run. */
  request<Answer = unknown>(method: string, path: string, body?: unknown): Promise<Answer>;
  notes: DeletionNotes;
  /** The sync is about to write records of a table: to hear of these is no reason to sync. */
  writes(table: string, ids: readonly string[]): void;
  signal: AbortSignal;
}
