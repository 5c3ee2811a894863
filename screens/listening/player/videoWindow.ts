import { useSyncExternalStore } from 'react';

/** What the player's surfaces need of the window that shows YouTube's video; start-up fills it. */
export const videoWindow = {
  /** Whether YouTube's songs wait because the listener put the video away. */
  isHidden: (): boolean => false,
  setHidden: (_hidden: boolean): void => {},
  onChange:
    (_changed: () => void): (() => void) =>
    () => {},
  /** The video is shown over the element until the returned function is called. */
  registerSlot:
    (_slot: HTMLElement): (() => void) =>
    () => {},
  setOpenNowPlaying: (_open: (() => void) | undefined): void => {},
};

export const useVideoHidden = (): boolean =>
  useSyncExternalStore(
    (changed) => videoWindow.onChange(changed),
    () => videoWindow.isHidden(),
  );
