import { player } from '@/core/player';

/** What another tab of this browser began to play: a service's name, or a call. */
type Began = string;

const tabs = new BroadcastChannel('tembrel:sound');

/** The listener wants to hear this tab from now on. */
export const hushOtherTabs = (began: Began): void => tabs.postMessage(began);

/** As with any player, what is started in one tab pauses what plays in the others. */
export function playInOneTab(): () => void {
  let isQuiet = true;
  const stop = player.on('state', ({ status, track }) => {
    // From song to song the player loads for a moment: that is no start.
    if (status === 'loading') return;
    const plays = status === 'playing';
    if (plays && isQuiet) hushOtherTabs(track?.source ?? '');
    isQuiet = !plays;
  });
  const hush = ({ data: began }: MessageEvent<Began>) => {
    const { status, track } = player.state;
    // Spotify plays in one place by itself; a pause would reach the song that the other tab began.
    const isShared = began === 'spotify' && track?.source === began;
    if ((status === 'playing' || status === 'loading') && !isShared) player.pause();
  };
  tabs.addEventListener('message', hush);
  return () => {
    stop();
    tabs.removeEventListener('message', hush);
  };
}
