/*
 * Tests videos one at a time in a muted player and remembers each verdict by video id. check waits
 * for its turn, then look starts or reuses the player, and the player's events reach whichever
 * check is current. An error ends that check with a PlaybackError, a quiet spell after cueing ends
 * it with 'ok', and a timeout ends it with no verdict.
 */
import { serial } from '@/core/flow';
import type { PlaybackError } from '@/core/player';
import {
  createEmbedded,
  type EmbeddedPlayer,
  type EmbeddedPlayerClass,
  embeddedState,
  pageOrigin,
  toYouTubeError,
} from './embedded';

interface ScoutOptions {
  loadApi(): Promise<EmbeddedPlayerClass>;
  mount(): HTMLElement;
  timeoutMs?: number;
  /** How long a video that was cued may still report that it will not play. */
  settleMs?: number;
}

interface Check {
  id: string;
  cued(): void;
  end(verdict?: 'ok' | PlaybackError): void;
}

/** Finds out ahead of their turn which videos will not play here, in a silent player of its own. */
export class YouTubeScout {
  private readonly verdicts = new Map<string, 'ok' | PlaybackError>();
  private readonly inTurn = serial();
  private player: Promise<EmbeddedPlayer> | undefined;
  /**
   * One slot for the running check, which is why checks must not overlap: the events of the shared
   * player are read without a video id.
   */
  private current: Check | undefined;

  constructor(private readonly options: ScoutOptions) {}

  known(id: string): 'ok' | PlaybackError | undefined {
    return this.verdicts.get(id);
  }

  /** Rejects when the video will not play. One that nothing could be learned about may. */
  check(id: string): Promise<void> {
    return this.inTurn(async () => {
      const verdict = this.verdicts.get(id) ?? (await this.look(id));
      // A missing verdict is not stored, so a video that timed out is looked at again next time.
      if (verdict) this.verdicts.set(id, verdict);
      if (verdict && verdict !== 'ok') throw verdict;
    });
  }

  private look(id: string): Promise<'ok' | PlaybackError | undefined> {
    const { timeoutMs = 8000, settleMs = 1200 } = this.options;
    return new Promise((resolve) => {
      let settling: ReturnType<typeof setTimeout> | undefined;
      const check: Check = {
        id,
        cued: () => {
          // Only the first cued report starts the wait; an error within the 1200 ms default still
          // wins, as end clears this timer.
          settling ??= setTimeout(() => check.end('ok'), settleMs);
        },
        end: (verdict) => {
          if (this.current !== check) return;
          this.current = undefined;
          clearTimeout(settling);
          clearTimeout(timer);
          resolve(verdict);
        },
      };
      const timer = setTimeout(() => check.end(), timeoutMs);
      this.current = check;
      // A new player is created with this id and needs no cue; a reused one does.
      const isFirst = !this.player;
      this.player ??= this.create(id);
      this.player.then(
        (player) => {
          if (this.current !== check) return;
          if (isFirst) check.cued();
          else player.cueVideoById(id);
        },
        () => {
          // Forgetting the failed promise lets the next check create a player anew.
          this.player = undefined;
          check.end();
        },
      );
    });
  }

  private async create(videoId: string): Promise<EmbeddedPlayer> {
    const player = await createEmbedded(
      await this.options.loadApi(),
      this.options.mount(),
      {
        width: 200,
        height: 200,
        videoId,
        playerVars: {
          autoplay: 0,
          controls: 0,
          disablekb: 1,
          playsinline: 1,
          origin: pageOrigin(),
        },
        events: {
          onStateChange: ({ data }) => {
            if (data === embeddedState.cued) this.current?.cued();
          },
          onError: ({ data }) => this.current?.end(toYouTubeError(data)),
        },
      },
      new Error('YouTube check player did not start'),
    );
    player.setVolume(0);
    return player;
  }
}
