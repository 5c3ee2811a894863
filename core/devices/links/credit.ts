import { clamp } from '@/core/text';

/** For what is small, or read as fast as it comes. */
export const wideWindowBytes = 2_097_152;
/** A song starts with less, so that one that is skipped at once costs little. */
export const firstSongWindowBytes = 262_144;

const maxWindowBytes = 16_777_216;
const maxStepBytes = 262_144;

/** How far ahead of the reader a request may run, as it asks for it. */
export const clampWindow = (window: unknown): number =>
  Number.isInteger(window) && Number(window) > 0
    ? Math.min(maxWindowBytes, Number(window))
    : wideWindowBytes;

/** The reader's side of one request: what the other device may still send. */
export class ReadCredit {
  private window: number;
  private readonly maxWindow: number;
  private granted: number;
  private received = 0;
  private consumed = 0;

  constructor(window: number, maxWindow = window) {
    this.window = this.granted = window;
    this.maxWindow = maxWindow;
  }

  /** Whether the bytes that came were granted. */
  receive(bytes: number): boolean {
    this.received += bytes;
    return this.received <= this.granted;
  }

  /** Takes what the reader is done with, and gives what to grant now: often nothing yet. */
  consume(bytes: number): number {
    this.consumed += bytes;
    if (this.consumed < clamp(Math.floor(this.window / 4), 1, maxStepBytes)) return 0;
    const growth = Math.min(this.window, this.maxWindow - this.window);
    const grant = this.consumed + growth;
    this.window += growth;
    this.granted += grant;
    this.consumed = 0;
    return grant;
  }
}
