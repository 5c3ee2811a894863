/*
 * Draws the five playback buttons. Play, previous and next come from useNowPlaying, which may
 * stand for another app's song; shuffle and repeat belong to the player's own queue and are
 * disabled while such a song is shown.
 */
import { classNames, IconButton } from '@/components';
import { player } from '@/core/player';
import { playerStore } from '@/stores';
import { useNowPlaying } from './nowPlaying';
import './transport.css';

/**
 * Button sizes by role: in lg the play button grows two steps beyond the mode buttons' md, to xl.
 */
const sizes = {
  md: { modes: 'sm', skips: 'md', play: 'md' },
  lg: { modes: 'md', skips: 'lg', play: 'xl' },
} as const;

export function Transport({ size = 'md' }: { size?: keyof typeof sizes }) {
  // `other` is set while another app's song is shown. The player's own loading and holding states
  // are then ignored below, as they say nothing about that song.
  const { track, other, playing, canSkip, toggle, next, prev } = useNowPlaying();
  const shuffle = playerStore((state) => state.shuffle);
  const repeat = playerStore((state) => state.repeat);
  // While this is set, the next button is labelled as skipping the break.
  const holding = playerStore((state) => state.holding);
  const loading = playerStore((state) => state.status === 'loading');
  const { modes, skips, play } = sizes[size];
  return (
    <div className={classNames('qn-transport', `qn-transport--${size}`)}>
      <IconButton
        icon="shuffle"
        label={shuffle ? 'Shuffle on (S)' : 'Shuffle off (S)'}
        size={modes}
        active={shuffle}
        disabled={Boolean(other)}
        onClick={() => player.toggleShuffle()}
      />
      <IconButton
        icon="previous"
        label="Previous (Shift+Left)"
        size={skips}
        disabled={!canSkip}
        onClick={prev}
      />
      <IconButton
        className="qn-transport__play"
        icon={playing ? 'pause' : 'play'}
        iconProps={{ filled: true }}
        label={playing ? 'Pause (Space)' : track || other ? 'Play (Space)' : 'Go on air'}
        variant="primary"
        size={play}
        aria-busy={(loading && !other) || undefined}
        onClick={toggle}
      />
      <IconButton
        icon="next"
        label={holding && !other ? 'Skip the break (Shift+Right)' : 'Next (Shift+Right)'}
        size={skips}
        disabled={!canSkip}
        onClick={next}
      />
      <IconButton
        icon={repeat === 'one' ? 'repeat-1' : 'repeat'}
        label={`Repeat ${repeat} (R)`}
        size={modes}
        active={repeat !== 'off'}
        disabled={Boolean(other)}
        onClick={() => player.cycleRepeat()}
      />
    </div>
  );
}
