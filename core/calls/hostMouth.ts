import type { Host } from '@/core/db';
import { abortable, eitherSignal } from '@/core/flow';
import { player } from '@/core/player';
import {
  type Clip,
  playVoiceClip,
  renderClip,
  stopDeviceSpeech,
  withDeviceVoice,
} from '@/core/voice';
import { splitReply } from './replyText';

export interface HostLine {
  hostId: string;
  text: string;
}

export interface SayOptions {
  signal?: AbortSignal;
  /** A line begins to be heard. */
  onLine?(line: HostLine): void;
  /** Part of a line was heard to its end; `rest` is what is still to come of it. */
  onHeard?(line: HostLine, rest: string): void;
}

interface Piece extends HostLine {
  line: HostLine;
  isFirst: boolean;
  rest: string;
}

interface Rendering {
  clip: Promise<Clip | undefined>;
  ready: boolean;
  stop: AbortController;
}

const aheadPieces = 3;
const keptClips = 40;
const renderLimitMs = 9000;

/** Speaks the hosts' lines in their voices. The next pieces are made while one is heard. */
export class HostMouth {
  private readonly clips = new Map<string, Rendering>();
  private speaking: AbortController | undefined;
  /** Whose voice did not answer in time: nobody waits for it again in this call. */
  private readonly lost = new Set<string>();

  constructor(
    private readonly hosts: readonly Host[],
    private readonly stationId?: string,
  ) {}

  /** Makes the beginning of what will be said soon. */
  prime(lines: readonly HostLine[]): void {
    for (const piece of piecesOf(lines).slice(0, aheadPieces)) this.render(piece);
  }

  /** Resolves when everything was heard, or when it was cut short. */
  async say(lines: readonly HostLine[], { signal, onLine, onHeard }: SayOptions): Promise<void> {
    this.speaking?.abort();
    const own = new AbortController();
    this.speaking = own;
    const cut = signal ? eitherSignal(signal, own.signal) : own.signal;
    const pieces = piecesOf(lines);
    for (const [at, piece] of pieces.entries()) {
      // In their order: a voice server at home makes one after the other.
      for (const next of pieces.slice(at, at + aheadPieces)) this.render(next);
      const clip = await abortable(this.render(piece).clip, cut).catch(() => undefined);
      if (cut.aborted) return;
      if (!clip) continue;
      if (piece.isFirst) onLine?.(piece.line);
      const heard = () => !cut.aborted && onHeard?.(piece.line, piece.rest);
      await playVoiceClip(clip, this.hostOf(piece).language, heard).catch(() => {});
      if (cut.aborted) return;
    }
  }

  /** Silence at once. What was still to be made no longer keeps the voices busy. */
  stop(): void {
    this.speaking?.abort();
    for (const [key, { ready, stop }] of this.clips) {
      if (ready) continue;
      stop.abort();
      this.clips.delete(key);
    }
    player.stopVoice();
    stopDeviceSpeech();
  }

  private hostOf({ hostId }: HostLine): Host {
    return this.hosts.find(({ id }) => id === hostId) ?? (this.hosts[0] as Host);
  }

  private render(piece: Piece): Rendering {
    const key = `${piece.hostId}|${piece.text}`;
    const known = this.clips.get(key);
    if (known) return known;
    const stop = new AbortController();
    const rendering: Rendering = { stop, ready: false, clip: this.make(piece, stop.signal) };
    void rendering.clip.then((clip) => {
      rendering.ready = clip !== undefined;
    });
    this.clips.set(key, rendering);
    const [oldest] = this.clips.keys();
    if (this.clips.size > keptClips && oldest) this.clips.delete(oldest);
    return rendering;
  }

  private async make(piece: Piece, signal: AbortSignal): Promise<Clip | undefined> {
    const host = this.hostOf(piece);
    const { stationId } = this;
    const options = { stationId, signal, timeoutMs: renderLimitMs };
    const startedAt = performance.now();
    const byDevice = () => renderClip(withDeviceVoice(host), piece.text).catch(() => undefined);
    if (this.lost.has(host.id)) return byDevice();
    try {
      return await renderClip(host, piece.text, options);
    } catch {
      if (signal.aborted) return undefined;
      if (performance.now() - startedAt >= renderLimitMs) this.lost.add(host.id);
      return byDevice();
    }
  }
}

function piecesOf(lines: readonly HostLine[]): Piece[] {
  return lines.flatMap((line) => {
    const texts = splitReply(line.text);
    return texts.map((text, at) => ({
      hostId: line.hostId,
      text,
      line,
      isFirst: at === 0,
      rest: texts.slice(at + 1).join(' '),
    }));
  });
}
