import { navigate, routeStore, runAction } from '@/components';
import type { Host, Station, Track } from '@/core/db';
import type { AnyAppTrack } from '@/core/platform';
import { player } from '@/core/player';
import {
  hostsByIds,
  hostsStore,
  loadRadio,
  playerStore,
  radioStore,
  useCurrentStation,
} from '@/stores';
import { anyAppControl, useAnyAppNow } from './anyApp';

/** What plays, wherever it comes from, and what the buttons do to it. */
export interface NowPlaying {
  /** The station on air, else the one the listener tuned to last. */
  station?: Station;
  /** Another music app's song, which goes before everything of the player. */
  other?: AnyAppTrack;
  track?: Track;
  /** The station's hosts. */
  lineup: Host[];
  speaking?: Host;
  playing: boolean;
  title: string;
  subtitle: string;
  /** An artwork id or an address. */
  art?: string;
  canSkip: boolean;
  /** Plays or pauses; with nothing to play, the station goes on air. */
  toggle(): void;
  next(): void;
  prev(): void;
}

/** It leaves out the playing position, so that nothing that shows a song draws again with it. */
export function useNowPlaying(): NowPlaying {
  const other = useAnyAppNow();
  const current = playerStore((state) => state.track);
  const sounding = playerStore((state) => state.status === 'playing');
  const station = useCurrentStation();
  const hosts = hostsStore((state) => state.hosts);
  const speakingId = radioStore((radio) => radio.speakingHostId);

  const track = other ? undefined : current;
  const playing = other?.playing ?? sounding;
  const lineup = hosts.filter(({ id }) => station?.hostIds.includes(id));
  const run = (action: () => Promise<unknown>) => () => void runAction(action);

  return {
    station,
    other,
    track,
    lineup,
    speaking: hostsByIds(hosts, speakingId ? [speakingId] : [])[0],
    playing,
    title: other?.title || track?.title || station?.name || 'Tembrel',
    subtitle: subtitle({ other, track, lineup }),
    art: other ? other.artworkUrl : (track?.artworkId ?? track?.artUrl),
    canSkip: Boolean(other || track),
    toggle: run(async () => {
      if (other) await anyAppControl(playing ? 'pause' : 'play');
      else if (track) await player.toggle();
      else if (station) await (await loadRadio()).start(station.id);
    }),
    next: run(() => (other ? anyAppControl('next') : player.next())),
    prev: run(() => (other ? anyAppControl('prev') : player.prev())),
  };
}

function subtitle({ other, track, lineup }: Pick<NowPlaying, 'other' | 'track' | 'lineup'>) {
  if (other) return [other.artist, other.appName].filter(Boolean).join(' · ');
  if (track) return track.source === 'stream' ? 'Live radio' : track.artist;
  return lineup.length
    ? `With ${lineup.map(({ name }) => name).join(' & ')}`
    : 'Ready when you are';
}

/** Within Now Playing only the view changes: Close leads to the page beneath, not to the other view. */
export function showNowPlaying(view?: 'queue'): void {
  navigate(view ? `/now-playing?tab=${view}` : '/now-playing', {
    replace: routeStore.getState().path === '/now-playing',
  });
}
