/**
 * "failed": it cannot play now, a later try may work. "unplayable": it will not play here, so it is
 * marked and passed over. "needs-gesture": the browser wants the listener to press play first.
 */
export type PlaybackErrorKind = 'failed' | 'unplayable' | 'needs-gesture';

/** Its message is a finished sentence for the listener. */
export class PlaybackError extends Error {
  constructor(
    message: string,
    readonly kind: PlaybackErrorKind,
    /** The source's own error number or word. */
    readonly code?: number | string,
  ) {
    super(message);
    this.name = 'PlaybackError';
  }
}

/** The song is on another of the listener's devices, which cannot be reached now. */
export class DeviceOfflineError extends PlaybackError {
  readonly offline = true;

  constructor(message: string) {
    super(message, 'failed');
  }
}

/** The service that the song comes from is signed out or doesn't answer: none of its songs plays. */
export class ServiceAwayError extends PlaybackError {
  constructor(message: string) {
    super(message, 'failed');
  }
}

export function playbackErrorKind(error: unknown): PlaybackErrorKind {
  const kind = (error as { kind?: unknown } | null | undefined)?.kind;
  return kind === 'unplayable' || kind === 'needs-gesture' ? kind : 'failed';
}
