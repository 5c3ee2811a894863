/*
 * Draws the compact player: chips on top, then one row with cover, titles and buttons, and a thin
 * progress line. What plays and what the buttons do comes from useNowPlaying; the stores add only
 * details such as loading, the break and the device. Another app's song takes precedence, so the
 * details of the app's own player are left out while one is present.
 */
import type { CSSProperties } from 'react';
import { IconButton } from '@/components';
import {
  devicesStore,
  offlineText,
  onDeviceText,
  playerStore,
  radioStore,
  trackDevice,
} from '@/stores';
import { LibraryDialogHost } from '../../library/dialogs/libraryDialogHost';
import { useArtColor } from './artColor';
import { FocusChip } from './focusChips';
import { usePlayerNotices } from './notices';
import { NowCover } from './nowCover';
import { showNowPlaying, useNowPlaying } from './nowPlaying';
import { OnAirStrip } from './onAirStrip';
import { QuickAnswersChip } from './slots';
import { YouTubeHiddenChip } from './youTubeHiddenChip';
import './miniDock.css';

/** The player of narrow screens, in one line. */
export function MiniDock() {
  // Belongs to one mounted player surface at a time. A second one would show every error twice,
  // since each subscription remembers its own last error.
  usePlayerNotices();
  const now = useNowPlaying();
  const onAir = radioStore((radio) => radio.onAir);
  const holding = playerStore((state) => state.holding);
  // Describes the app's own player, so the button ignores it while another app's song is shown.
  const loading = playerStore((state) => state.status === 'loading');
  // Without canSkip there is neither a song nor another app, so toggle starts the station; that is
  // why the button then reads "Go on air" and Next is absent.
  const { track, other, station, playing, title, subtitle, art, canSkip, toggle, next } = now;
  // The selector returns finished text, not an object, so equal results compare as equal.
  const device = devicesStore((state) => track && deviceSuffix(trackDevice(track, state)));
  const tint = useArtColor(art, station?.color ?? 'var(--accent)');
  return (
    <div className="qn-mini-dock">
      <OnAirStrip variant="mini" />
      <QuickAnswersChip variant="mini" />
      <YouTubeHiddenChip variant="mini" />
      <FocusChip variant="mini" station={onAir ? station : undefined} />
      <div className="qn-mini" style={{ '--tint': tint } as CSSProperties}>
        <button
          type="button"
          className="qn-mini__open"
          aria-label="Open Now Playing"
          onClick={() => showNowPlaying()}
        >
          <NowCover now={now} size={42} />
          <span className="qn-mini__text">
            <span className="qn-mini__title">
              {onAir && <i className="qn-mini__dot" role="img" aria-label="On air" />}
              {title}
            </span>
            <span className="qn-mini__subtitle">
              {subtitle}
              {device}
            </span>
          </span>
        </button>
        <IconButton
          icon={playing ? 'pause' : 'play'}
          iconProps={{ filled: true }}
          label={playing ? 'Pause' : canSkip ? 'Play' : 'Go on air'}
          size="lg"
          aria-busy={(loading && !other) || undefined}
          onClick={toggle}
        />
        {canSkip && (
          <IconButton
            icon="next"
            iconProps={{ filled: true }}
            label={holding && !other ? 'Skip the break' : 'Next'}
            onClick={next}
          />
        )}
        {!other && <ProgressLine />}
      </div>
      <LibraryDialogHost />
    </div>
  );
}

/**
 * Starts with its own separator, so it can follow the subtitle directly and adds nothing for a
 * song without a device.
 */
const deviceSuffix = (device: ReturnType<typeof trackDevice>): string =>
  device ? ` · ${device.online ? onDeviceText(device) : offlineText(device)}` : '';

/** The dock's one part that follows the playing position. */
function ProgressLine() {
  // A share from 0 to 1: 45,000 of 180,000 ms gives 0.25. Live streams and unknown durations stay
  // at 0, which also avoids dividing by zero, and a position past the end is held at 1.
  const share = playerStore(({ positionMs, durationMs, live }) =>
    live || !durationMs ? 0 : Math.min(1, positionMs / durationMs),
  );
  return <span className="qn-mini__line" style={{ '--played': share } as CSSProperties} />;
}
