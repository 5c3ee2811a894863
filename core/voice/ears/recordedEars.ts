import { isRouteError } from '@/core/brains';
import { eitherSignal } from '@/core/flow';
import { ProviderError } from '@/core/server';
import { errorMessage } from '@/core/text';
import { captureSpeech, type RoomSound } from './captureSpeech';
import { type OpenMicrophone, openMic } from './microphone';
import { SharedMicrophone } from './sharedMicrophone';
import { type Ears, type ListenRequest, MicBlocked, NoSpeech } from './types';

interface RecordedEarsOptions {
  /** What the listener calls the engine. */
  name: string;
  transcribe(clip: Blob, signal: AbortSignal): Promise<string>;
  openMic?: OpenMicrophone;
  /** Why the engine can't be asked now, in a sentence; nothing when it can. */
  outOfReach?(): string | undefined;
  /** Listens for the rest of the call once the engine is out of reach. */
  backup?: Ears;
  onStandIn?(): void;
  overlap?: boolean;
  /** How long the microphone stays open for the next listen. */
  keepOpenMs?: number;
}

/** Only a note about the sound, as "[music]", or only dots: nobody said that. */
const noWords = /^(?:\[[^\]]*\]|\([^)]*\)|[.…\s]*)$/;
const cleanTranscript = (text: string): string => (noWords.test(text.trim()) ? '' : text.trim());

const withoutPeriod = (text: string): string => text.trim().replace(/\.+$/, '');

/** Record what the listener says, and have a speech server write it down. */
export class RecordedEars implements Ears {
  private readonly microphone: SharedMicrophone;
  private room: RoomSound = {};
  /** Since the last success. */
  private failures = 0;
  private standIn: Ears | undefined;

  constructor(private readonly options: RecordedEarsOptions) {
    this.microphone = new SharedMicrophone(options.openMic ?? openMic, options.keepOpenMs ?? 0);
  }

  get kind(): Ears['kind'] {
    return this.standIn?.kind ?? 'recorded';
  }

  get overlap(): boolean {
    return this.standIn?.overlap ?? this.options.overlap ?? false;
  }

  async listen(request: ListenRequest): Promise<string> {
    const { signal, finish } = request;
    signal.throwIfAborted();
    if (this.standIn) return this.standIn.listen(request);
    const reason = this.options.outOfReach?.();
    if (reason) return this.handOver(request, reason);

    const opening = finish ? eitherSignal(signal, finish) : signal;
    const clip = await this.microphone
      .use(opening, (opened) => captureSpeech(opened, request, this.room))
      .catch((error) => {
        signal.throwIfAborted();
        // The browser was still asking whether it may listen.
        if (finish?.aborted && error === finish.reason) return undefined;
        const known = error instanceof MicBlocked || error instanceof NoSpeech;
        throw known ? error : new NoSpeech(errorMessage(error));
      });
    if (!clip) return '';
    try {
      const text = await this.options.transcribe(clip, signal);
      signal.throwIfAborted();
      this.failures = 0;
      return cleanTranscript(text);
    } catch (error) {
      signal.throwIfAborted();
      if (isRouteError(error)) return this.handOver(request, error.message);
      throw this.judge(error);
    }
  }

  release(): void {
    this.microphone.close();
    this.room = {};
    this.standIn?.release?.();
  }

  private handOver(request: ListenRequest, reason: string): Promise<string> {
    const { backup, onStandIn } = this.options;
    if (!backup || backup.kind === 'none') {
      const note = `${withoutPeriod(reason)}. Type your side of the call meanwhile.`;
      throw new NoSpeech('stt unreachable', note);
    }
    this.microphone.close();
    this.standIn = backup;
    onStandIn?.();
    return backup.listen(request);
  }

  /** One failure may be a moment's; a refusal, or a second failure, is not. */
  private judge(error: unknown): unknown {
    this.failures++;
    const status = error instanceof ProviderError ? error.status : 0;
    const refused = status >= 400 && status < 500 && status !== 408 && status !== 429;
    if (!refused && this.failures < 2) return error;
    const why = withoutPeriod(errorMessage(error));
    const note = `${this.options.name} could not turn your words into text (${why}). Type your side of the call.`;
    return new NoSpeech('no transcription', note);
  }
}
