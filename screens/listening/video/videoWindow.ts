import { createStore } from '@/core/flow';
import { isDesktop, isNative } from '@/core/platform';

export type VideoSize = 'small' | 'large';

interface VideoWindowState {
  /** YouTube's songs play only while their video is seen. */
  needsScreen: boolean;
  /** The listener put the video away. */
  hidden: boolean;
  size: VideoSize;
}

const hiddenKey = 'tembrel:yt-hidden';
const sizeKey = 'tembrel:yt-size';

/** A browser that keeps nothing starts with the defaults each time. */
export function readKept(storage: () => Storage, key: string): string | null {
  try {
    return storage().getItem(key);
  } catch {
    return null;
  }
}

export function keep(storage: () => Storage, key: string, value?: string): void {
  try {
    if (value === undefined) storage().removeItem(key);
    else storage().setItem(key, value);
  } catch {
    // It holds until the page is closed.
  }
}

const session = () => sessionStorage;
const lasting = () => localStorage;

/** Both shells show YouTube only in sight of the listener. */
export const needsScreenByDefault = isNative || isDesktop;

export const videoWindowStore = createStore<VideoWindowState>(() => ({
  needsScreen: needsScreenByDefault,
  hidden: readKept(session, hiddenKey) === '1',
  size: readKept(lasting, sizeKey) === 'small' ? 'small' : 'large',
}));

const isWindowHidden = ({ needsScreen, hidden }: VideoWindowState) => needsScreen && hidden;

export const isVideoWindowHidden = (): boolean => isWindowHidden(videoWindowStore.getState());

export const useVideoHidden = (): boolean => videoWindowStore(isWindowHidden);

export function setVideoWindowHidden(hidden: boolean): void {
  keep(session, hiddenKey, hidden ? '1' : undefined);
  videoWindowStore.setState({ hidden });
}

export function setVideoWindowSize(size: VideoSize): void {
  keep(lasting, sizeKey, size === 'small' ? size : undefined);
  videoWindowStore.setState({ size });
}

export const setNeedsScreen = (needsScreen: boolean): void =>
  videoWindowStore.setState({ needsScreen });

/** What the app's surfaces lend the video, which itself comes with the first YouTube song. */
export const videoStage = createStore<{ slot?: HTMLElement; openNowPlaying?: () => void }>(
  () => ({}),
);

/** The video is shown over the element until the returned function is called. */
export function registerVideoSlot(slot: HTMLElement): () => void {
  videoStage.setState({ slot });
  return () => {
    if (videoStage.getState().slot === slot) videoStage.setState({ slot: undefined });
  };
}

export const setOpenNowPlaying = (openNowPlaying?: () => void): void =>
  videoStage.setState({ openNowPlaying });
