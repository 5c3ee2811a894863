import { errorMessage } from '@/core/text';
import { MicBlocked, NoSpeech } from './types';
import { frameMs } from './voiceDetector';

/** A compressed recording in progress. */
export interface Recording {
  /** Nothing when it holds no sound. */
  stop(): Promise<Blob | undefined>;
}

/** An open microphone. */
export interface Microphone {
  /** Samples in a second. */
  readonly rate: number;
  /** False once it was unplugged, or the system took it away. */
  readonly live: boolean;
  /** Gives every 20 ms of sound to the handler, until the returned function is called. */
  onFrame(handler: (samples: Float32Array) => void): () => void;
  /** Nothing where the browser can't record in a form that speech servers read. */
  record(): Recording | undefined;
}

export type OpenMicrophone = (signal: AbortSignal) => Promise<Microphone>;

const recorderTypes = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus'];

const processor = 'tembrel-microphone';
/** Runs beside the page, so that a busy page loses no sound. */
const processorSource = `registerProcessor('${processor}', class extends AudioWorkletProcessor {
  constructor({ processorOptions }) {
    super();
    this.frame = new Float32Array(processorOptions.size);
    this.at = 0;
  }
  process([[samples = []]]) {
    for (const sample of samples) {
      this.frame[this.at++] = sample;
      if (this.at < this.frame.length) continue;
      this.port.postMessage(this.frame);
      this.at = 0;
    }
    return true;
  }
})`;

/**
 * Asks for the microphone and keeps it open until the signal fires. The listener may allow it long
 * after the wait for it ended: then it closes as it opens.
 */
export const openMic: OpenMicrophone = async (signal) => {
  if (!navigator.mediaDevices?.getUserMedia || !globalThis.AudioContext) {
    const note = 'This device cannot record here, so type your side of the call.';
    throw new NoSpeech('no microphone', note);
  }
  const audio = {
    channelCount: 1,
    echoCancellation: true,
    noiseSuppression: true,
    autoGainControl: true,
  };
  const stream = await navigator.mediaDevices.getUserMedia({ audio }).catch((error) => {
    throw micError(error);
  });
  const stopTracks = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  if (signal.aborted) {
    stopTracks();
    throw signal.reason;
  }
  signal.addEventListener('abort', stopTracks, { once: true });
  try {
    return await listenTo(stream, signal);
  } catch (error) {
    stopTracks();
    throw error;
  }
};

async function listenTo(stream: MediaStream, signal: AbortSignal): Promise<Microphone> {
  const context = new AudioContext();
  const close = () => {
    if (context.state !== 'closed') void context.close().catch(() => {});
  };
  signal.addEventListener('abort', close, { once: true });
  try {
    const node = await frameNode(context);
    signal.throwIfAborted();
    const handlers = new Set<(samples: Float32Array) => void>();
    node.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
      for (const handler of handlers) handler(data);
    };
    // A node that leads nowhere is not run; this one adds silence.
    context.createMediaStreamSource(stream).connect(node).connect(context.destination);
    return {
      rate: context.sampleRate,
      get live() {
        return stream.getAudioTracks().some(({ readyState }) => readyState === 'live');
      },
      onFrame(handler) {
        handlers.add(handler);
        return () => void handlers.delete(handler);
      },
      record: () => startRecording(stream),
    };
  } catch (error) {
    close();
    throw error;
  }
}

async function frameNode(context: AudioContext): Promise<AudioWorkletNode> {
  const address = URL.createObjectURL(new Blob([processorSource], { type: 'text/javascript' }));
  try {
    await context.audioWorklet.addModule(address);
  } finally {
    URL.revokeObjectURL(address);
  }
  if (context.state === 'suspended') void context.resume().catch(() => {});
  const size = Math.max(1, Math.round((context.sampleRate * frameMs) / 1000));
  return new AudioWorkletNode(context, processor, { processorOptions: { size } });
}

function startRecording(stream: MediaStream): Recording | undefined {
  const type = recorderTypes.find((each) => globalThis.MediaRecorder?.isTypeSupported(each));
  if (!type) return undefined;
  try {
    const recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond: 32_000 });
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
    };
    const stopped = new Promise<void>((resolve) => {
      recorder.onstop = () => resolve();
    });
    recorder.start(250);
    return {
      async stop() {
        // It stops by itself when its microphone goes.
        if (recorder.state !== 'inactive') recorder.stop();
        await stopped;
        return chunks.length ? new Blob(chunks, { type: type.split(';')[0] }) : undefined;
      },
    };
  } catch {
    return undefined;
  }
}

function micError(error: unknown): Error {
  switch (error instanceof Error ? error.name : '') {
    case 'NotAllowedError':
    case 'SecurityError':
    case 'PermissionDeniedError':
      return new MicBlocked('Microphone access was blocked');
    case 'NotFoundError':
    case 'DevicesNotFoundError':
    case 'OverconstrainedError':
      return new NoSpeech(
        'no microphone',
        'No microphone was found, so type your side of the call.',
      );
    case 'NotReadableError':
    case 'AbortError':
      return new NoSpeech(
        'microphone busy',
        'Another app is using the microphone, so type your side of the call.',
      );
    default:
      return new NoSpeech(errorMessage(error));
  }
}
