/*
 * Puts a `YT.Player` on the window that plays generated tones in place of videos. Loading or
 * cueing an id either reports the error set for it or gives the audio element a WAV file made on
 * the spot. The element's own events are translated into state numbers, which are kept for
 * `getPlayerState` and passed to the page's callback. Replies come after short timeouts, as the
 * page would get them from a remote player.
 */
import type { EmbeddedOptions, EmbeddedPlayer } from '@/core/services/youtube/embedded';

export interface YouTubeOptions {
  seconds: number;
  /** The error number that a video reports, by its id. */
  errors: Record<string, number>;
}

/**
 * YouTube's script for pages, with an audio element behind it. Written without imports, since the
 * browser gets this function as text.
 */
export function installYouTube({ seconds, errors }: YouTubeOptions): void {
  /** One pitch for each video. */
  const tone = (id: string): string => {
    const rate = 8000;
    // One byte per sample, so this is both the sample count and the byte count: 10 seconds make
    // 80,000.
    const length = seconds * rate;
    const file = new DataView(new ArrayBuffer(44 + length));
    const text = (at: number, letters: string) =>
      [...letters].forEach((letter, i) => {
        file.setUint8(at + i, letter.charCodeAt(0));
      });
    text(0, 'RIFF');
    // The size counts what follows the first eight bytes: the other 36 of the header and the
    // samples. WAV numbers are little-endian, hence `true`.
    file.setUint32(4, 36 + length, true);
    text(8, 'WAVEfmt ');
    file.setUint32(16, 16, true);
    file.setUint16(20, 1, true);
    file.setUint16(22, 1, true);
    file.setUint32(24, rate, true);
    file.setUint32(28, rate, true);
    file.setUint16(32, 1, true);
    file.setUint16(34, 8, true);
    text(36, 'data');
    file.setUint32(40, length, true);
    // The last character picks one of 32 pitches from 200 to 820 Hz: "a" is 97, leaves 1 and gives
    // 220 Hz. Ids with the same ending sound alike.
    const hz = 200 + (id.charCodeAt(id.length - 1) % 32) * 20;
    for (let i = 0; i < length; i++) {
      // Samples of 8 bits are unsigned with silence at 128, so the wave runs from 68 to 188.
      file.setUint8(44 + i, 128 + 60 * Math.sin((2 * Math.PI * hz * i) / rate));
    }
    return URL.createObjectURL(new Blob([file.buffer], { type: 'audio/wav' }));
  };

  class Player implements EmbeddedPlayer {
    private readonly sound = new Audio();
    private readonly frame = document.createElement('div');
    private state = -1;

    constructor(
      element: HTMLElement,
      private readonly options: EmbeddedOptions,
    ) {
      this.frame.id = element.id;
      this.frame.style.background = 'linear-gradient(120deg, #a33, #338)';
      element.replaceWith(this.frame);
      this.sound.onplaying = () => this.now(1);
      // Browsers also fire 'pause' when a sound runs out; the check keeps that from being reported
      // as state 2 ahead of the 0.
      this.sound.onpause = () => !this.sound.ended && this.now(2);
      this.sound.onended = () => this.now(0);
      // Delayed so that the constructor has returned and the page holds its player when `onReady`
      // runs.
      setTimeout(() => {
        options.events.onReady({ target: this });
        this.cueVideoById(options.videoId);
      }, 30);
    }
    private now(state: number): void {
      this.state = state;
      this.options.events.onStateChange?.({ data: state });
    }
    /**
     * Tells whether the video can play. A failing id leaves the earlier sound in the element, so
     * callers must stop on false.
     */
    private take(id: string): boolean {
      this.frame.textContent = id;
      const code = errors[id];
      if (code) setTimeout(() => this.options.events.onError({ data: code }), 20);
      else this.sound.src = tone(id);
      return !code;
    }
    cueVideoById(id: string): void {
      if (this.take(id)) setTimeout(() => this.now(5), 20);
    }
    loadVideoById(id: string, startSeconds = 0): void {
      if (!this.take(id)) return;
      this.now(-1);
      // Set before the file has loaded, the position is remembered and playback starts there.
      this.sound.currentTime = startSeconds;
      void this.sound.play();
    }
    playVideo(): void {
      void this.sound.play();
    }
    pauseVideo(): void {
      this.sound.pause();
    }
    stopVideo(): void {
      this.sound.pause();
    }
    seekTo(to: number): void {
      this.sound.currentTime = to;
    }
    unMute(): void {}
    setVolume(percent: number): void {
      // The element takes 0 to 1, so 50 becomes 0.5; a value outside 0 to 100 makes it throw.
      this.sound.volume = percent / 100;
    }
    getPlayerState(): number {
      return this.state;
    }
    getDuration(): number {
      return seconds;
    }
    getCurrentTime(): number {
      return this.sound.currentTime;
    }
    getIframe(): HTMLElement {
      return this.frame;
    }
  }
  const page = window as unknown as { YT: object; onYouTubeIframeAPIReady?: () => void };
  // Has to be in place before the callback, which may create players right away.
  page.YT = { Player };
  page.onYouTubeIframeAPIReady?.();
}
