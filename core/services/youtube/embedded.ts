/*
 * Loads YouTube's iframe API, builds players from it and turns its error numbers into
 * PlaybackErrors. The class that loadYouTubeApi returns goes into createEmbedded, which settles a
 * promise by the ready event or by a timer of its own. The same 20-second figure is handed to the
 * script load. State changes and errors do not pass through that promise: they go straight to the
 * caller's handlers, even before the player is ready.
 */
import { PlaybackError } from '@/core/player';
import { loadScript } from '../shared/outsidePlayer';

/** YouTube's own player in the page, as far as it is used here. */
export interface EmbeddedPlayer {
  cueVideoById(id: string): void;
  loadVideoById(id: string, startSeconds?: number): void;
  playVideo(): void;
  pauseVideo(): void;
  stopVideo(): void;
  seekTo(seconds: number, allowSeekAhead: boolean): void;
  unMute(): void;
  setVolume(percent: number): void;
  getPlayerState(): number;
  getDuration(): number;
  getCurrentTime(): number;
  getIframe(): HTMLElement;
}

export interface EmbeddedOptions {
  width: string | number;
  height: string | number;
  videoId: string;
  playerVars: Record<string, string | number | undefined>;
  events: {
    onReady(event: { target: EmbeddedPlayer }): void;
    onStateChange?(event: { data: number }): void;
    onError(event: { data: number }): void;
    onAutoplayBlocked?(): void;
  };
}

export type EmbeddedPlayerClass = new (
  element: HTMLElement,
  options: EmbeddedOptions,
) => EmbeddedPlayer;

export const embeddedState = {
  unstarted: -1,
  ended: 0,
  playing: 1,
  paused: 2,
  buffering: 3,
  cued: 5,
} as const;

const createMs = 20_000;

export async function loadYouTubeApi(): Promise<EmbeddedPlayerClass> {
  const page = globalThis as { YT?: { Player?: EmbeddedPlayerClass } };
  // A class already on the page is used as it is, so the script is not asked for again.
  if (!page.YT?.Player) {
    await loadScript('https://www.youtube.com/iframe_api', createMs, 'onYouTubeIframeAPIReady');
  }
  // Read afresh from the global object, since a script load that succeeded does not prove that the
  // class is there.
  const found = page.YT?.Player;
  if (!found) throw new Error('YouTube player did not load (offline or blocked).');
  return found;
}

/** The page's own address, which YouTube wants to know where there is one. */
export const pageOrigin = (): string | undefined =>
  location.origin.startsWith('http') ? location.origin : undefined;

/** A player in the element, once it is ready to be told anything. */
export function createEmbedded(
  Player: EmbeddedPlayerClass,
  element: HTMLElement,
  {
    events,
    ...options
  }: Omit<EmbeddedOptions, 'events'> & {
    events: Omit<EmbeddedOptions['events'], 'onReady'>;
  },
  late: Error,
): Promise<EmbeddedPlayer> {
  return new Promise((resolve, reject) => {
    // Whichever comes first settles the promise. A ready event after 20 seconds changes nothing,
    // as a settled promise ignores the later resolve, and the player is not handed out.
    const timer = setTimeout(() => reject(late), createMs);
    new Player(element, {
      ...options,
      events: {
        ...events,
        onReady({ target }) {
          clearTimeout(timer);
          resolve(target);
        },
      },
    });
  });
}

const outsideYouTube = 'The owner of this video does not allow playback outside YouTube.';
const refusedHere = 'YouTube refused to play here (embedding blocked for this app).';

/** What YouTube's numbers mean, and whether the video will never play here. */
const faults: Record<number, { text: string; forGood?: boolean }> = {
  2: { text: 'This YouTube video id is not valid.', forGood: true },
  5: { text: 'This YouTube video cannot play in this browser.' },
  100: { text: 'This YouTube video was removed or is private.', forGood: true },
  101: { text: outsideYouTube, forGood: true },
  150: { text: outsideYouTube, forGood: true },
  152: { text: refusedHere },
  153: { text: refusedHere },
};

export const youTubeErrorText = (code: number): string =>
  faults[code]?.text ?? `YouTube could not play this video (error ${code}).`;

/**
 * A number outside the table does not count as final: 5 and an unknown 7 both give 'failed', while
 * 101 gives 'unplayable'.
 */
export const toYouTubeError = (code: number): PlaybackError =>
  new PlaybackError(youTubeErrorText(code), faults[code]?.forGood ? 'unplayable' : 'failed', code);
