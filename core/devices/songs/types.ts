import type { Bytes } from '@/core/text';

/** One range of another device's song, as a shell's player asks the page for it. */
export interface BridgeRequest {
  req: string;
  /** "<device id>/<song id>" */
  song: string;
  start: number;
  /** The last byte wanted; without it, to the song's end. */
  end?: number;
}

/** What follows: the first and the last byte of it, and the size of the whole song. */
export interface SongHead {
  total: number;
  start: number;
  end: number;
  mime: string;
}

/** Where the page puts the answer. A call that throws or rejects ends the read. */
export interface BridgeAnswer {
  /** Comes once, before any chunk. */
  head(head: SongHead): void | Promise<void>;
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
