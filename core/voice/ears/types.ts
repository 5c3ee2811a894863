/** One wait for the listener's words. */
export interface ListenRequest {
  /** Ends the listen; what was heard is dropped. */
  signal: AbortSignal;
  /** Ends it too, but keeps what was heard. */
  finish?: AbortSignal;
  /** How long to wait for the first sound. Whoever began to speak is heard out. */
  maxMs: number;
  /** A host is speaking meanwhile: only what is clearly the listener counts. */
  overHost?: boolean;
  /** The first sound that is surely a voice. */
  onVoice?(): void;
  /** The words so far. */
  onPartial?(text: string): void;
}

/** What turns the listener's voice into text on this device. */
export interface Ears {
  readonly kind: 'web' | 'native' | 'recorded' | 'none';
  /** They can listen while a host speaks. */
  readonly overlap: boolean;
  /** Resolves to the words, empty when there were none; rejects when its signal fires. */
  listen(request: ListenRequest): Promise<string>;
  /** Gives the microphone back at once. Another listen takes it again. */
  release?(): void;
}

/** The listener, or the system, does not let Tembrel use the microphone. */
export class MicBlocked extends Error {
  override name = 'MicBlocked';
}

/** This device can't listen. */
export class NoSpeech extends Error {
  override name = 'NoSpeech';

  constructor(
    message: string,
    /** Tells the listener why, in a finished sentence. */
    readonly note?: string,
  ) {
    super(message);
  }
}

/** Nobody speaks longer than this in one go; what they said by then is taken. */
export const longestTurnMs = 20_000;

/** What a recorded listen shows in place of words, which come only afterwards. */
export const listeningText = 'Listening...';
