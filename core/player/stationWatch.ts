const checkMs = 1000;
/** So long a station may be silent, for want of data or of anybody who answers. */
const silentMs = 12_000;
/** Behind a song that was heard for so long, a new fault is a fault of its own. */
const steadyMs = 60_000;
const maxReconnects = 2;

type Element = Pick<
  HTMLMediaElement,
  'src' | 'currentTime' | 'duration' | 'paused' | 'play' | 'load'
>;

/**
 * Internet radio stalls and breaks off without the browser telling, which shows "playing" all the
 * while. A station that fell silent is connected again; one that stays so is given up.
 */
export class StationWatch {
  private timer: ReturnType<typeof setInterval> | undefined;
  private reconnects = 0;
  /** Connected again, and not heard since. */
  private tuning = false;
  private place = 0;
  private soundAt = 0;
  private steadySince = 0;
  private heard = false;
  /** What has an end, such as a podcast, would begin anew. */
  private live = false;
  private starting: { resolve(): void; reject(error: unknown): void } | undefined;

  constructor(
    private readonly element: Element,
    private readonly address: string,
    /** It was heard and can't be brought back. */
    private readonly onLost: () => void,
    private readonly lostError: () => Error,
  ) {}

  /** Resolves when the browser has something to play. */
  play(): Promise<void> {
    this.stop();
    this.soundAt = this.steadySince = Date.now();
    this.place = this.element.currentTime;
    this.seeLive();
    this.timer = setInterval(() => this.check(), checkMs);
    return new Promise((resolve, reject) => {
      this.starting = { resolve, reject };
      this.start();
    });
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.starting?.reject(new DOMException('The station was stopped', 'AbortError'));
    this.starting = undefined;
  }

  /** The browser says that the sound has ended or can't go on. False: that is not for here. */
  brokeOff(): boolean {
    if (!this.timer || !this.live) return false;
    // A station that starts anew refuses everybody for a while.
    if (!this.tuning) this.silent();
    return true;
  }

  private start(): void {
    this.element.play().then(
      () => this.began(),
      (error: Error) => {
        // Everything else is seen by its silence; a start that a new one replaced is none of it.
        if (error.name === 'NotAllowedError') this.starting?.reject(error);
      },
    );
  }

  /** Once the connection has ended the browser knows a length. */
  private seeLive(): void {
    this.live ||= this.element.duration === Number.POSITIVE_INFINITY;
  }

  private began(): void {
    this.starting?.resolve();
    this.starting = undefined;
  }

  private check(): void {
    const now = Date.now();
    const { currentTime, paused } = this.element;
    if (currentTime !== this.place) {
      this.place = currentTime;
      this.soundAt = now;
      this.heard = true;
      this.tuning = false;
      this.seeLive();
      if (now - this.steadySince >= steadyMs) this.reconnects = 0;
    } else if (this.heard && (paused || !this.live)) {
      // Paused from outside the page, or a download that the browser goes on with.
      this.soundAt = now;
    } else if (now - this.soundAt >= silentMs) this.silent();
  }

  private silent(): void {
    if (!this.heard || this.reconnects >= maxReconnects) {
      clearInterval(this.timer);
      this.timer = undefined;
      const { starting } = this;
      this.starting = undefined;
      if (starting) starting.reject(this.lostError());
      else this.onLost();
      return;
    }
    this.reconnects++;
    this.tuning = true;
    this.soundAt = this.steadySince = Date.now();
    this.element.src = this.address;
    this.element.load();
    this.place = 0;
    this.start();
  }
}
