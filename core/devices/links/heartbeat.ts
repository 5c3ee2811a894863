import { withFallback } from '@/core/flow';
import type { LinkWire } from './linkWire';

/** Knows whether the other device is still there. */
export class Heartbeat {
  private readonly wire: LinkWire;
  private readonly pings = new Map<number, (closed: boolean) => void>();
  private nextPing = 1;
  private heardAt = Date.now();
  private heardCount = 0;
  private doubt = false;
  private checking?: Promise<boolean>;

  constructor(wire: LinkWire) {
    this.wire = wire;
  }

  heard() {
    this.heardAt = Date.now();
    this.heardCount++;
    this.doubt = false;
  }

  /** A read was given up: the other device may be gone. */
  doubted() {
    this.doubt = true;
  }

  needsCheck(quietMs: number, active: number): boolean {
    if (this.wire.closed) return false;
    return this.doubt || (active === 0 && Date.now() - this.heardAt > quietMs);
  }

  async ping(timeoutMs = 5000): Promise<number> {
    if (this.wire.closed) throw new Error('Link closed');
    const askedAt = performance.now();
    const number = this.nextPing++;
    const answer = new Promise<'closed' | 'pong'>((resolve) => {
      this.pings.set(number, (closed) => resolve(closed ? 'closed' : 'pong'));
    });
    this.wire.send({ type: 'ping', req: number });
    const outcome = await withFallback(answer, timeoutMs, 'late');
    this.pings.delete(number);
    if (outcome === 'closed') throw new Error('Link closed');
    if (outcome === 'late') throw new Error('No answer');
    return performance.now() - askedAt;
  }

  pong(number: number) {
    this.pings.get(number)?.(false);
  }

  /** Never fails. Who asks while a check runs gets that one's answer. */
  check(timeoutMs = 3000): Promise<boolean> {
    this.checking ??= this.runCheck(timeoutMs).finally(() => {
      this.checking = undefined;
    });
    return this.checking;
  }

  private async runCheck(timeoutMs: number): Promise<boolean> {
    const before = this.heardCount;
    try {
      await this.ping(timeoutMs);
      return true;
    } catch {
      // On a slow connection the answer comes after the song that is on its way.
      return !this.wire.closed && this.heardCount > before;
    }
  }

  stop() {
    const pings = [...this.pings.values()];
    this.pings.clear();
    for (const ended of pings) ended(true);
  }
}
