import type { BridgeRequest, SongHead } from '@/core/platform';
import type { Bytes } from '@/core/text';

export type { BridgeRequest, SongHead };

/** Where the page puts the answer. A call that throws or rejects ends the read. */
export interface BridgeAnswer {
  /** Comes once, before any chunk. */
  head(head: SongHead): void | Promise<void>;
  /** May give the bytes away. */
  chunk(bytes: Bytes): void | Promise<void>;
  end(): void | Promise<void>;
  fail(code: string, message: string): void | Promise<void>;
  /** Tells how many bytes the player has taken. Without it, bytes count as taken when they came. */
  onConsumed?(listener: (bytes: number) => void): void;
}

/** Answers one request of a shell's player. */
export type SongReader = (
  request: BridgeRequest,
  answer: BridgeAnswer,
  signal: AbortSignal,
) => Promise<void>;
