import { type MouseEvent, useEffect } from 'react';
import { routeStore, runAction, topLayer } from '@/components';
import { toggleLike } from '@/core/music';
import { player } from '@/core/player';
import { showNowPlaying } from './nowPlaying';

const seekStepMs = 10_000;
const volumeStep = 0.05;

/** Muted, or as good as: the key and the button bring the sound back from both. */
export const isMuted = ({ muted, volume }: { muted: boolean; volume: number }): boolean =>
  muted || volume === 0;

interface KeyAction {
  run(): void;
  /** Goes on while the key is held. */
  repeats?: true;
}

const once = (run: () => void): KeyAction => ({ run });
const step = (run: () => void): KeyAction => ({ run, repeats: true });
const asked = (action: () => Promise<unknown>) => once(() => void runAction(action));
const louder = (by: number) =>
  step(() => player.setVolume(Math.min(1, Math.max(0, player.state.volume + by))));

const playPause = asked(() => player.toggle());
const next = asked(() => player.next());
const previous = asked(() => player.prev());
const forward = step(() => player.seekBy(seekStepMs));
const back = step(() => player.seekBy(-seekStepMs));
const mute = once(() => player.setMuted(!isMuted(player.state)));
const shuffle = once(() => player.toggleShuffle());
const repeat = once(() => player.cycleRepeat());
const queue = once(() =>
  showNowPlaying(routeStore.getState().path === '/now-playing' ? undefined : 'queue'),
);

const shifted: Record<string, KeyAction> = {
  ArrowRight: next,
  N: next,
  ArrowLeft: previous,
  P: previous,
};

const plain: Record<string, KeyAction> = {
  k: playPause,
  K: playPause,
  ArrowRight: forward,
  l: forward,
  ArrowLeft: back,
  j: back,
  m: mute,
  M: mute,
  s: shuffle,
  S: shuffle,
  r: repeat,
  R: repeat,
  '=': louder(volumeStep),
  '+': louder(volumeStep),
  '-': louder(-volumeStep),
  _: louder(-volumeStep),
  q: queue,
  Q: queue,
};

function actionFor({ key, shiftKey, target }: KeyboardEvent): KeyAction | undefined {
  // A button or link that has the focus is what the space bar presses.
  if (key === ' ')
    return within(target, 'button, a[href], summary, [role="button"]') ? undefined : playPause;
  const { track } = player.state;
  if (shiftKey && key === 'L' && track) return asked(() => toggleLike(track));
  return (shiftKey ? shifted[key] : undefined) ?? plain[key];
}

const within = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

/** Sliders count too: the arrows move them. */
const isTypingTarget = (target: EventTarget | null): boolean =>
  within(target, 'input, textarea, select, [contenteditable]:not([contenteditable="false"])');

/** For a slider's click: once the mouse let go of it, the keys are the player's again. */
export const releaseKeys = ({ currentTarget }: MouseEvent<HTMLElement>): void =>
  currentTarget.blur();

/** Now Playing is a dialog as well, but one that belongs to the player. */
const hasOwnKeys = (target: EventTarget | null): boolean =>
  within(target, '[role="dialog"]:not(.qn-sheet--full), [role="menu"]');

function onKeyDown(event: KeyboardEvent): void {
  const { defaultPrevented, ctrlKey, metaKey, altKey, target } = event;
  if (defaultPrevented || ctrlKey || metaKey || altKey) return;
  // During a call the focus may lie on the page itself.
  if (isTypingTarget(target) || hasOwnKeys(target) || topLayer() === 'call') return;
  const action = actionFor(event);
  if (!action) return;
  event.preventDefault();
  if (!event.repeat || action.repeats) action.run();
}

/** The shortcuts of the whole app, for as long as the player bar is on the page. */
export function usePlayerKeys(): void {
  useEffect(() => {
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
