import { encodeWav } from '../wav';
import type { Microphone, Recording } from './microphone';
import { resampleTo16k, speechRate } from './resample';
import { type ListenRequest, listeningText } from './types';
import { bargeInTuning, frameMs, levelDb, VoiceDetector } from './voiceDetector';
import { waitLimit } from './waitLimit';

/** What is kept of the time before someone speaks: the first sounds come before the detector is sure. */
const keptBeforeMs = 1000;
const leadInMs = 300;
const tailMs = 150;
/** A compressed recording holds no longer silence than this. */
const freshMs = 4000;

interface Span {
  fromMs: number;
  toMs: number;
}

/** What one listen leaves to the next. */
export interface RoomSound {
  /** How loud the room is by itself. */
  floorDb?: number;
  /** Somebody had just begun to speak. */
  begun?: { frames: Float32Array[]; at: number };
}

/** What was begun longer ago was answered in some other way. */
const begunMs = 200;

/** Waits until the listener has said something. Nothing when nobody spoke. */
export async function captureSpeech(
  microphone: Microphone,
  request: ListenRequest,
  room: RoomSound,
): Promise<Blob | undefined> {
  request.signal.throwIfAborted();
  const recording = new FreshRecording(microphone);
  const sound = new Sound();
  const { floorDb, begun } = room;
  room.begun = undefined;
  const detector = new VoiceDetector({ ...(request.overHost && bargeInTuning), floorDb });
  const earlier = begun && Date.now() - begun.at < begunMs ? begun.frames : [];
  // The listen after this one takes a sentence from its start.
  const keepBegun = () => {
    room.begun = { frames: sound.last(detector.voiceMs), at: Date.now() };
  };
  try {
    const speech = await hearSpeech(microphone, request, detector, earlier, (samples) => {
      sound.add(samples);
      if (detector.speaking || detector.ended) return;
      sound.keepLast(keptBeforeMs);
      if (detector.recentVoice === 0) recording.refresh(detector.nowMs);
    });
    if (!speech) {
      keepBegun();
      return undefined;
    }
    const isRecorded = speech.fromMs >= earlier.length * frameMs;
    const compressed = isRecorded ? await recording.take().catch(() => undefined) : undefined;
    return compressed ?? sound.wav(speech, microphone.rate);
  } catch (error) {
    // Many answer into a host's last word.
    if (request.overHost) keepBegun();
    throw error;
  } finally {
    if (detector.calibrated) room.floorDb = detector.floorDb;
    recording.drop();
  }
}

/** Resolves to when the listener spoke, by the frames' clock. */
function hearSpeech(
  microphone: Microphone,
  { signal, finish, maxMs, onVoice, onPartial }: ListenRequest,
  detector: VoiceDetector,
  earlier: readonly Float32Array[],
  onFrame: (samples: Float32Array) => void,
): Promise<Span | undefined> {
  return new Promise((resolve, reject) => {
    let fromMs = 0;
    const settle = (how: () => void) => {
      off();
      limit.end();
      finish?.removeEventListener('abort', stop);
      signal.removeEventListener('abort', cancel);
      how();
    };
    const stop = () => {
      const end = detector.stop();
      settle(() => resolve(end && { fromMs, toMs: end.atMs }));
    };
    const cancel = () => settle(() => reject(signal.reason));
    const limit = waitLimit(maxMs, stop);
    const hear = (samples: Float32Array) => {
      const event = detector.push(levelDb(samples));
      onFrame(samples);
      if (event?.type === 'end') settle(() => resolve({ fromMs, toMs: event.atMs }));
      if (event?.type !== 'start') return;
      fromMs = event.atMs;
      limit.heard();
      onVoice?.();
      onPartial?.(listeningText);
    };
    const off = microphone.onFrame(hear);
    earlier.forEach(hear);
    finish?.addEventListener('abort', stop);
    signal.addEventListener('abort', cancel);
    if (finish?.aborted) stop();
  });
}

/** The latest frames, found by their time. */
class Sound {
  private frames: Float32Array[] = [];
  private dropped = 0;

  add(samples: Float32Array): void {
    this.frames.push(samples);
  }

  keepLast(ms: number): void {
    const extra = this.frames.length - ms / frameMs;
    if (extra <= 0) return;
    this.frames.splice(0, extra);
    this.dropped += extra;
  }

  last(ms: number): Float32Array[] {
    return ms > 0 ? this.frames.slice(-ms / frameMs) : [];
  }

  wav({ fromMs, toMs }: Span, rate: number): Blob {
    const frameAt = (ms: number) => Math.max(0, Math.round(ms / frameMs) - this.dropped);
    const frames = this.frames.slice(frameAt(fromMs - leadInMs), frameAt(toMs + tailMs));
    const samples = new Float32Array(frames.reduce((sum, { length }) => sum + length, 0));
    let at = 0;
    for (const frame of frames) {
      samples.set(frame, at);
      at += frame.length;
    }
    return encodeWav(resampleTo16k(samples, rate), speechRate);
  }
}

/**
 * A compressed recording that begins shortly before the speech. The next one runs before the old one
 * goes, so that a first word that falls between them is in one of the two.
 */
class FreshRecording {
  private takes: { recording: Recording; fromMs: number }[] = [];

  constructor(private readonly microphone: Microphone) {
    this.start(0);
  }

  /** Call it while nobody speaks. */
  refresh(nowMs: number): void {
    const [first, second] = this.takes;
    if (second && nowMs - second.fromMs >= keptBeforeMs) this.dropFirst();
    else if (!second && first && nowMs - first.fromMs >= freshMs) this.start(nowMs);
  }

  async take(): Promise<Blob | undefined> {
    return this.takes.shift()?.recording.stop();
  }

  drop(): void {
    while (this.takes.length) this.dropFirst();
  }

  private start(fromMs: number): void {
    const recording = this.microphone.record();
    if (recording) this.takes.push({ recording, fromMs });
  }

  private dropFirst(): void {
    void this.takes.shift()?.recording.stop();
  }
}
