import type { Track } from '@/core/db';
import type { PlayerEvents } from '@/core/player';
import { deviceIdOfRef } from '@/core/player';
import { myDeviceId } from '@/core/server';
import type { LinkOpener } from '../links/deviceLinks';
import type { CoverFetcher } from '../types';
import { ReadAhead } from './readAhead';
import { readRemoteSong } from './readRemoteSong';
import { fetchRemoteCover } from './remoteCover';
import type { SongReader } from './types';
import { WholeSongs } from './wholeSongs';

interface FollowedPlayer {
  readonly followingTrack: Track | undefined;
  on(event: 'state', handler: (state: PlayerEvents['state']) => void): () => void;
}

const remoteRef = (track?: Track) => (track?.source === 'remote' ? track.ref : undefined);

/** Reads songs of the listener's other devices, the next one ahead of its turn. */
export class RemoteSongs {
  readonly whole: WholeSongs;
  private readonly links: LinkOpener;
  private readonly ahead: ReadAhead;
  /** The current song of another device, and the one before. */
  private recent: readonly (string | undefined)[] = [];
  private begun?: string;
  private unfollow?: () => void;
  /** The song that plays and the one that follows, for which the link was opened. */
  private warmed?: string;
  private readAhead?: string;

  constructor(links: LinkOpener) {
    this.links = links;
    this.ahead = new ReadAhead(links);
    this.whole = new WholeSongs(this.read, () => this.recent);
  }

  read: SongReader = (...asked) =>
    readRemoteSong({ links: this.links, ahead: this.ahead, hasBegun: this.hasBegun }, ...asked);

  private hasBegun = (ref: string) => ref === this.begun;

  fetchCover: CoverFetcher = (deviceId, artworkId) =>
    fetchRemoteCover(this.links, deviceId, artworkId);

  /** Keeps what the player's current and next song need, and lets go of the rest. */
  follow(player: FollowedPlayer): void {
    this.unfollow ??= player.on('state', ({ track, status }) => {
      const current = remoteRef(track);
      const next = remoteRef(player.followingTrack);
      this.begun = status === 'loading' ? undefined : current;
      if (current && current !== this.recent[0]) this.recent = [current, this.recent[0]];
      this.whole.stopAllBut([current, next]);
      this.ahead.keepOnly([current, next]);
      if (next) this.prepare(next, `${track?.id} ${next}`, status === 'playing');
    });
  }

  stop(): void {
    this.unfollow?.();
    this.unfollow = undefined;
    this.ahead.keepOnly([]);
    this.whole.clear();
  }

  /** Once for each pair of songs: the link at once, the song's beginning while music plays. */
  private prepare(next: string, moment: string, playing: boolean) {
    const deviceId = deviceIdOfRef(next);
    const warm = moment !== this.warmed;
    const read = playing && moment !== this.readAhead;
    if (!deviceId || deviceId === myDeviceId() || !(warm || read)) return;
    this.warmed = moment;
    if (read) this.readAhead = moment;
    this.links.ensure(deviceId).then(
      () => read && this.warmed === moment && this.ahead.prefetch(next),
      () => {},
    );
  }
}
