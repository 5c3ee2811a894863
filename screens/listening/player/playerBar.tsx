/*
 * Lays out the wide player in three parts: the current song with its buttons, the transport over
 * the seek bar, and the radio strip, chips, queue button and volume at the side. PlayerBar reads
 * what is playing once and hands it to the cover and to Titles, while Transport, SeekBar and
 * OnAirStrip read the stores for themselves. The library's dialogs and the drop overlay are
 * mounted here too, so they are there for as long as the bar is.
 */
import { IconButton, Link, routeStore } from '@/components';
import { albumId, artistId } from '@/core/music';
import { radioStore } from '@/stores';
import { DropOverlay } from '../../library/addMusic/dropOverlay';
import { LibraryDialogHost } from '../../library/dialogs/libraryDialogHost';
import { FocusChip } from './focusChips';
import { usePlayerKeys } from './keys';
import { usePlayerNotices } from './notices';
import { NowCover } from './nowCover';
import { type NowPlaying, showNowPlaying, useNowPlaying } from './nowPlaying';
import { OnAirStrip } from './onAirStrip';
import { SeekBar } from './seekBar';
import { QuickAnswersChip } from './slots';
import { AddToPlaylistButton, LikeButton, OnDeviceBadge } from './songButtons';
import { Transport } from './transport';
import { VolumeControl } from './volumeControl';
import { YouTubeHiddenChip } from './youTubeHiddenChip';
import './playerBar.css';

/** The player of wide screens, along the bottom of every page. */
export function PlayerBar() {
  // These two hooks give nothing back; they are called for what they do while the bar is mounted,
  // so a second mounted caller would run them twice.
  usePlayerKeys();
  usePlayerNotices();
  const now = useNowPlaying();
  // Selecting the one flag keeps the bar from drawing again on each change of caption or line in
  // the radio's state.
  const onAir = radioStore((radio) => radio.onAir);
  // Lights the queue button on the Now Playing page, whichever part of that page is in view.
  const open = routeStore(({ path }) => path === '/now-playing');
  // The track may be missing, in which case the like and playlist buttons are left out. The
  // station goes to the focus chip only while the radio is on air.
  const { track, station } = now;
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: no section holds it, so it is a landmark
    <footer className="qn-playerbar" aria-label="Player">
      <div className="qn-playerbar__now">
        <button
          type="button"
          className="qn-playerbar__cover"
          aria-label="Open Now Playing"
          onClick={() => showNowPlaying()}
        >
          <NowCover now={now} size={56} />
        </button>
        <Titles now={now} />
        {track && (
          <span className="qn-playerbar__song">
            <LikeButton track={track} size="sm" keys=" (Shift+L)" />
            <AddToPlaylistButton track={track} />
          </span>
        )}
      </div>
      <div className="qn-playerbar__middle">
        <Transport />
        <SeekBar />
      </div>
      <div className="qn-playerbar__side">
        <OnAirStrip variant="bar" />
        <QuickAnswersChip variant="bar" />
        <YouTubeHiddenChip variant="bar" />
        <FocusChip variant="bar" station={onAir ? station : undefined} />
        <IconButton
          icon="list-music"
          label="Queue (Q)"
          active={open}
          onClick={() => showNowPlaying('queue')}
        />
        <VolumeControl />
      </div>
      <LibraryDialogHost />
      <DropOverlay />
    </footer>
  );
}

/** Songs of the library lead to their album and artist. */
function Titles({ now: { track, title, subtitle } }: { now: NowPlaying }) {
  // False for a stream and when there is no track at all; both get plain text, because the links
  // need a track to work out the album and artist ids.
  const isSong = track && track.source !== 'stream';
  return (
    <div className="qn-playerbar__text">
      {isSong ? (
        <>
          <Link className="qn-playerbar__title" to={`/library/albums/${albumId(track)}`}>
            {title}
          </Link>
          <span className="qn-playerbar__about">
            <Link
              className="qn-playerbar__subtitle"
              to={`/library/artists/${artistId(track.artist)}`}
            >
              {subtitle}
            </Link>
            <OnDeviceBadge track={track} />
          </span>
        </>
      ) : (
        <>
          <span className="qn-playerbar__title">{title}</span>
          <span className="qn-playerbar__subtitle">{subtitle}</span>
        </>
      )}
    </div>
  );
}
