/*
 * Draws the full Now Playing screen. NowPlaying reads the song once through useNowPlaying and
 * hands it to the header and the player view. Wide layouts show the player and the queue side by
 * side; narrow ones show one of them, chosen by the address or the tabs. The parts that need radio
 * or source details read those from the stores themselves.
 */
import { type CSSProperties, useState } from 'react';
import {
  goBack,
  Icon,
  IconButton,
  Link,
  navigate,
  type ScreenProps,
  Tabs,
  useArtworkUrl,
  useDesktopLayout,
} from '@/components';
import { albumId, artistId } from '@/core/music';
import { playerStore, radioStore } from '@/stores';
import { TrackMoreButton } from '../../library/trackList/trackMenu';
import { HostWords } from '../hostWords';
import { useArtColor } from './artColor';
import { FocusChip } from './focusChips';
import { NowCover } from './nowCover';
import { type NowPlaying as Now, useNowPlaying } from './nowPlaying';
import { OnAirStrip } from './onAirStrip';
import { QueueView } from './queueView';
import { SeekBar } from './seekBar';
import { QuickAnswers } from './slots';
import { AddToPlaylistButton, LikeButton, OnDeviceBadge } from './songButtons';
import { Transport } from './transport';
import { VideoSlot } from './videoSlot';
import { VolumeControl } from './volumeControl';
import { YouTubeHiddenChip } from './youTubeHiddenChip';
import './nowPlayingSheet.css';

type View = 'player' | 'queue';

const views = [
  { value: 'player', label: 'Now playing' },
  { value: 'queue', label: 'Up next' },
] as const;

/** The song, or the station that waits for one, large; and what comes next. */
export function NowPlaying({ query: { tab } }: ScreenProps) {
  const now = useNowPlaying();
  const wide = useDesktopLayout();
  // Anything but 'queue' in the address, also no tab at all, means the player.
  const asked: View = tab === 'queue' ? 'queue' : 'player';
  // Keeps the view beside the address it was chosen under. Opened with tab=queue, both are
  // 'queue'; a tap on the other tab changes only shown, and since asked still matches, the next
  // render leaves the choice alone. Once the address asks for something else, the pair is replaced
  // during rendering, before the old view is drawn.
  const [view, setView] = useState({ asked, shown: asked });
  // The address chooses the view when it changes; in between the tabs do.
  if (view.asked !== asked) setView({ asked, shown: asked });

  const tint = useArtColor(now.art, now.station?.color ?? '#ff5a36');
  const cover = useArtworkUrl(now.art, { keep: true });
  // Must store the current asked along with the view, or the check above would undo the tap.
  const show = (shown: View) => setView({ asked, shown });
  // On narrow screens the hidden view is unmounted, and with it the player's buttons, so the queue
  // brings its own Transport there.
  return (
    <div className="qn-np" style={{ '--tint': tint } as CSSProperties}>
      {cover && <img className="qn-np__backdrop" src={cover} alt="" />}
      <Header now={now} />
      {!wide && (
        <Tabs
          className="qn-np__tabs"
          variant="segmented"
          label="Now Playing views"
          items={views}
          value={view.shown}
          onChange={show}
        />
      )}
      {(wide || view.shown === 'player') && (
        <PlayerView now={now} wide={wide} onQueue={() => show('queue')} />
      )}
      {(wide || view.shown === 'queue') && (
        <aside className="qn-np__queue" aria-label="Queue">
          {wide && (
            <h2 className="qn-np__heading">
              <Icon name="list-music" size={18} />
              Queue
            </h2>
          )}
          {now.other ? (
            <p className="qn-np__other">
              {now.other.appName || 'Your music app'} picks what plays next. Your hosts talk between
              its songs.
            </p>
          ) : (
            <QueueView />
          )}
          {!wide && (
            <div className="qn-np__controls">
              <Transport />
            </div>
          )}
        </aside>
      )}
    </div>
  );
}

function Header({ now: { track, station } }: { now: Now }) {
  const onAir = radioStore((radio) => radio.onAir);
  // The player may have no source; the empty object leaves both names undefined.
  const { from, to } = playerStore(({ source }) => source) ?? {};
  // A song without a named source counts as coming from the library. With no song it stays
  // undefined, so the station's name can take its place.
  const listened = from ?? (track ? 'Your library' : undefined);
  // On air the station's name wins over the source. Off air, a song without a source gives "Your
  // library", and silence gives the tuned station or, without one, the app's name.
  const source = (onAir ? undefined : listened) ?? station?.name ?? 'Tembrel';
  return (
    <header className="qn-np__header">
      <IconButton icon="chevron-down" label="Close" onClick={() => goBack()} />
      <button
        type="button"
        className="qn-np__source"
        disabled={onAir || !to}
        onClick={() => to && navigate(to)}
      >
        <small data-on-air={onAir || undefined}>{onAir ? 'On air' : 'Playing from'}</small>
        <b>{source}</b>
      </button>
      {track && <TrackMoreButton track={track} size="md" />}
    </header>
  );
}

interface PlayerViewProps {
  now: Now;
  wide: boolean;
  /** The address may ask for the queue already, from before a tab was chosen. */
  onQueue(): void;
}

function PlayerView({ now, wide, onQueue }: PlayerViewProps) {
  const onAir = radioStore((radio) => radio.onAir);
  // The caption counts only while a host is talking; in other phases one left in the store is
  // ignored.
  const said = radioStore(({ phase, caption }) => (phase === 'talking' ? caption : undefined));
  const { track, other, station } = now;
  // Every YouTube song shares the stage key 'video', so VideoSlot stays mounted from one video to
  // the next. Other songs use their own id, so the stage is built anew for each. Host words lie
  // over the cover but not over a video; the on air strip is told which of the two applies.
  const isVideo = track?.source === 'youtube';
  return (
    <section className="qn-np__player" aria-label="Now playing">
      <div
        className="qn-np__stage"
        key={isVideo ? 'video' : (track?.id ?? other?.key ?? 'station')}
      >
        {isVideo ? <VideoSlot track={track} /> : <NowCover now={now} />}
        {said && !isVideo && (
          <div className="qn-np__words" role="status">
            <HostWords key={said} text={said} />
          </div>
        )}
      </div>
      <div className="qn-np__titles">
        <div className="qn-np__text">
          <h1 className="qn-np__title">{now.title}</h1>
          <p className="qn-np__subtitle">
            <Subtitle now={now} />
          </p>
          {track && <OnDeviceBadge track={track} />}
        </div>
        {track && <LikeButton track={track} size="lg" />}
        {track && <AddToPlaylistButton track={track} size="lg" />}
      </div>
      <SeekBar variant="sheet" />
      <Transport size="lg" />
      <QuickAnswers variant="sheet" />
      <OnAirStrip variant="sheet" wordsElsewhere={!isVideo} />
      <div className="qn-np__extras">
        <YouTubeHiddenChip variant="sheet" />
        <FocusChip variant="sheet" station={onAir ? station : undefined} onOpen={onQueue} />
        {wide && <VolumeControl width={200} />}
      </div>
    </section>
  );
}

/**
 * Without a track, as with another app's song or a waiting station, and for live streams there is
 * no artist page to lead to, so the prepared text is shown. Other songs link the artist, and the
 * album if they have one.
 */
function Subtitle({ now: { track, subtitle } }: { now: Now }) {
  if (!track || track.source === 'stream') return subtitle;
  return (
    <>
      <Link className="qn-np__link" to={`/library/artists/${artistId(track.artist)}`}>
        {track.artist}
      </Link>
      {track.album && (
        <>
          {' · '}
          <Link className="qn-np__link" to={`/library/albums/${albumId(track)}`}>
            {track.album}
          </Link>
        </>
      )}
    </>
  );
}
