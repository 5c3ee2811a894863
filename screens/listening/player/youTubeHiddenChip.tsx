import { classNames, Icon } from '@/components';
import { setVideoWindowHidden, useVideoHidden } from '../video/videoWindow';
import './playerChip.css';

interface YouTubeHiddenChipProps {
  variant: 'bar' | 'mini' | 'sheet';
}

/** Whoever pressed the chip by keyboard goes on at the button that brought it. */
function show(): void {
  setVideoWindowHidden(false);
  requestAnimationFrame(() => {
    if (document.activeElement === document.body)
      document.querySelector<HTMLElement>('.qn-yt-mini__close')?.focus();
  });
}

/** The way back to a video that was put away, without which YouTube's songs wait. */
export function YouTubeHiddenChip({ variant }: YouTubeHiddenChipProps) {
  if (!useVideoHidden()) return null;
  return (
    <button
      type="button"
      // The video's own Hide button hands the focus to this class.
      className={classNames('qn-yt-chip', 'qn-player-chip', `qn-player-chip--${variant}`)}
      aria-label="YouTube hidden. Show the video"
      title="Show the video. YouTube songs play again."
      onClick={show}
    >
      <Icon name="eye-off" size={16} />
      <span className="qn-player-chip__text">YouTube hidden</span>
      <b>Show</b>
    </button>
  );
}
