export type Bus = 'music' | 'voice';

interface Running {
  ctx: AudioContext;
  master: GainNode;
  buses: Record<Bus, GainNode>;
}

/** One element's way to its bus. */
export interface Channel {
  level: GainNode;
  /** Opens and closes within moments, where sound that is cut off would click. */
  gate: GainNode;
}

const restCheckMs = 5000;

/**
 * The page's own mixing desk: music and voice meet in the master. The context is made on first
 * need, since browsers complain about one made before the listener did anything.
 */
export class AudioGraph {
  /** Called once the context exists, to bring its levels up to date. */
  onCreate: (() => void) | undefined;
  /** Whether something sounds, or is about to. */
  isBusy: () => boolean = () => true;
  private running: Running | undefined;
  private resting: ReturnType<typeof setInterval> | undefined;
  private readonly routed = new WeakSet<HTMLMediaElement>();

  get supported(): boolean {
    return typeof AudioContext !== 'undefined';
  }

  get state(): AudioContextState | 'none' {
    return this.running?.ctx.state ?? 'none';
  }

  get master(): GainNode | undefined {
    return this.running?.master;
  }

  bus(bus: Bus): GainNode | undefined {
    return this.running?.buses[bus];
  }

  ensure(): AudioContext | undefined {
    if (this.running) return this.running.ctx;
    try {
      const ctx = new AudioContext({ latencyHint: 'playback' });
      const master = ctx.createGain();
      master.connect(ctx.destination);
      const bus = () => {
        const gain = ctx.createGain();
        gain.connect(master);
        return gain;
      };
      this.running = { ctx, master, buses: { music: bus(), voice: bus() } };
      this.onCreate?.();
      return ctx;
    } catch (error) {
      console.warn('[tembrel] Web Audio unavailable, using plain audio', error);
      return undefined;
    }
  }

  /** Makes the context, which can hold the page up for 100 ms, before the first sound needs it. */
  prepare(): void {
    // Running, it would keep the sound device awake.
    if (!this.running)
      void this.ensure()
        ?.suspend()
        .catch(() => {});
  }

  /**
   * Not to be waited for: without a touch of the listener a browser leaves this open for ever. Asked
   * for every time, since the context's state lags behind what it was told.
   */
  resume(): void {
    const ctx = this.ensure();
    void ctx?.resume().catch(() => {});
    if (!ctx || this.resting) return;
    let quietChecks = 0;
    // A running context keeps the device awake, and a phone warm.
    this.resting = setInterval(() => {
      quietChecks = this.isBusy() ? 0 : quietChecks + 1;
      if (quietChecks < 2) return;
      clearInterval(this.resting);
      this.resting = undefined;
      void ctx.suspend().catch(() => {});
    }, restCheckMs);
  }

  /** An element can be routed once in its life, and one of another origin would fall silent. */
  route(element: HTMLMediaElement, bus: Bus): Channel | undefined {
    const ctx = this.ensure();
    const out = this.bus(bus);
    if (!ctx || !out) return undefined;
    if (this.routed.has(element)) throw new Error('element already routed');
    const [level, gate] = [ctx.createGain(), ctx.createGain()];
    ctx.createMediaElementSource(element).connect(gate);
    gate.connect(level);
    level.connect(out);
    this.routed.add(element);
    return { level, gate };
  }
}

export function scheduleGain(
  node: GainNode,
  from: number,
  to: number,
  ms: number,
  delayMs = 0,
): void {
  const now = node.context.currentTime;
  node.gain.cancelScheduledValues(now);
  if (ms <= 0) {
    node.gain.setValueAtTime(to, now);
    return;
  }
  const start = now + delayMs / 1000;
  node.gain.setValueAtTime(from, now);
  if (delayMs) node.gain.setValueAtTime(from, start);
  node.gain.linearRampToValueAtTime(to, start + ms / 1000);
}

export function isSameOrigin(address: string): boolean {
  if (/^(blob|data):/i.test(address)) return true;
  try {
    return new URL(address, location.href).origin === location.origin;
  } catch {
    return false;
  }
}
