/*
 * Links the video window's store and the shell's visibility events to the player. It runs once at
 * binding, then again on each store change, and has no way to unbind.
 */
import { appPlugin, desktopBridge, phoneShell } from '@/core/platform';
import type { PlayerEngine } from '@/core/player';
import { isVideoWindowHidden, videoWindowStore } from './videoWindow';

type Watched = Pick<PlayerEngine, 'setScreenOnly' | 'setOnScreen' | 'setVideoHidden'>;

/** Keeps the player's rules for songs that must be seen in step with the video's window. */
export function bindVideoRules(player: Watched): void {
  let needsScreen = false;
  const tell = () => {
    const state = videoWindowStore.getState();
    // The store also changes for size and hidden, so the filter is set anew only when needsScreen
    // itself flips.
    if (state.needsScreen !== needsScreen) {
      needsScreen = state.needsScreen;
      player.setScreenOnly(needsScreen ? ({ source }) => source === 'youtube' : undefined);
    }
    const hidden = isVideoWindowHidden();
    player.setVideoHidden(hidden);
    document.documentElement.toggleAttribute('data-yt-hidden', hidden);
  };
  tell();
  videoWindowStore.subscribe(tell);

  if (desktopBridge) {
    const seen = ({ visible }: { visible: boolean }) => player.setOnScreen(visible);
    desktopBridge.onWindowState(seen);
    // The listener hears only of later changes, so the state at the start is asked for; a failed
    // ask is ignored.
    void desktopBridge.windowState().then(seen, () => {});
  } else if (phoneShell) {
    void appPlugin?.addListener('appStateChange', ({ isActive }) => player.setOnScreen(isActive));
  }
}
