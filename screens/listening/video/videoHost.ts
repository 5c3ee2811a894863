/*
 * Keeps the embedded player in one fixed element of the page and lays it over the place where the
 * video should be seen: the stage's slot if that is usable, else the small window if the player
 * needs the screen, else parked out of view. Store changes and setVideoHostActive lead to
 * schedule, which places the host at once and repeats on each frame while there is something to
 * follow. The text in placed spares the styles when nothing has moved.
 */
import { MiniWindow } from './miniWindow';
import { leastVideo } from './videoLayout';
import { isVideoWindowHidden, videoStage, videoWindowStore } from './videoWindow';

const defaultRadius = 16;
const miniRadius = 13;
const miniLevel = 2_147_483_001;

/**
 * Parked, the host stays in the page at the least video size, transparent and behind the content,
 * rather than being removed.
 */
const parked: Partial<CSSStyleDeclaration> = {
  left: '',
  top: '',
  right: '0px',
  bottom: '0px',
  width: `${leastVideo}px`,
  height: `${leastVideo}px`,
  opacity: '0',
  pointerEvents: 'none',
  zIndex: '-1',
  borderRadius: '0px',
};

/** Moving it within the page would start its video anew, so it stays where it is and is laid over. */
let host: HTMLElement | undefined;
let mini: MiniWindow | undefined;
let active = false;
let frame = 0;
let placed = '';

function addHost(className: string): HTMLElement {
  const made = document.createElement('div');
  made.className = className;
  made.setAttribute('aria-hidden', 'true');
  Object.assign(made.style, parked);
  document.body.append(made);
  return made;
}

/** An element of its own for each embedded player, which takes its place. */
function playerElement(parent: HTMLElement, id?: string): HTMLElement {
  const made = document.createElement('div');
  if (id) made.id = id;
  parent.replaceChildren(made);
  return made;
}

/** The element for the player whose video is seen. */
export function ensureVideoHost(): HTMLElement {
  if (!host) {
    // The host must be set before windowChanged runs, because place does nothing without it.
    host = addHost('qn-yt-host');
    videoWindowStore.subscribe(windowChanged);
    videoStage.subscribe(schedule);
    windowChanged();
  }
  return playerElement(host, 'qn-yt-player');
}

let scoutHost: HTMLElement | undefined;

/** The element for the silent player that only tries videos. */
export function ensureScoutHost(): HTMLElement {
  scoutHost ??= addHost('qn-yt-scout');
  return playerElement(scoutHost);
}

export function setVideoHostActive(isActive: boolean): void {
  active = isActive;
  schedule();
}

function windowChanged(): void {
  // Forgetting the last place makes the next one write its styles again; pointer events, for one,
  // depend on needsScreen and not on the position.
  placed = '';
  mini?.refresh();
  const { needsScreen } = videoWindowStore.getState();
  if (needsScreen && !isVideoWindowHidden()) host?.removeAttribute('aria-hidden');
  else host?.setAttribute('aria-hidden', 'true');
  schedule();
}

function schedule(): void {
  // Cancelling the pending frame first keeps a single loop running, however many callers ask.
  cancelAnimationFrame(frame);
  place();
  const follows = videoStage.getState().slot || (videoWindowStore.getState().needsScreen && active);
  if (host && follows) frame = requestAnimationFrame(schedule);
}

/** Nothing of the page lies over the middle of it. */
function isSeen(slot: HTMLElement, rect: DOMRect): boolean {
  // The host and the small window lie over the page themselves, so they are skipped in the search
  // for what covers the slot.
  const at = document
    .elementsFromPoint(rect.x + rect.width / 2, rect.y + rect.height / 2)
    .find((other) => !host?.contains(other) && !mini?.root.contains(other));
  return at !== undefined && slot.contains(at);
}

function usableSlot(needsScreen: boolean): HTMLElement | undefined {
  const { slot } = videoStage.getState();
  if (!slot?.isConnected) return undefined;
  const rect = slot.getBoundingClientRect();
  const least = needsScreen ? leastVideo : 1;
  return rect.width >= least && rect.height >= least && isSeen(slot, rect) ? slot : undefined;
}

function place(): void {
  if (!host) return;
  const { needsScreen } = videoWindowStore.getState();
  const shows = active && !isVideoWindowHidden();
  const slot = shows ? usableSlot(needsScreen) : undefined;
  const inMini = shows && !slot && needsScreen;
  if (inMini) {
    mini ??= new MiniWindow();
    // The window is laid out before its video area is measured further down.
    mini.show();
  } else {
    mini?.hide();
  }
  const target = slot ?? (inMini ? mini?.video : undefined);
  if (!target) {
    if (placed !== 'parked') Object.assign(host.style, parked);
    placed = 'parked';
    return;
  }
  const { left, top, width, height } = target.getBoundingClientRect();
  // Without needsScreen the picture is held to 16:9 at most and centred: a slot of 320 by 320 gets
  // a height of 180, set 70 pixels down.
  const shownHeight = needsScreen ? height : Math.min(height, (width * 9) / 16);
  const place = [inMini, left, top, width, height].join();
  if (place === placed) return;
  placed = place;
  Object.assign(host.style, {
    right: '',
    bottom: '',
    left: `${left}px`,
    top: `${top + (height - shownHeight) / 2}px`,
    width: `${width}px`,
    height: `${shownHeight}px`,
    opacity: '1',
    pointerEvents: needsScreen ? 'auto' : 'none',
    zIndex: String(inMini ? miniLevel : sheetLevel() + 1),
    borderRadius: inMini && mini ? miniCorners(mini) : slotRadius(target),
  });
}

/**
 * The number 50 is used where the property is missing or reads as zero.
 */
const sheetLevel = () =>
  Number.parseInt(getComputedStyle(document.documentElement).getPropertyValue('--z-sheet'), 10) ||
  50;

const slotRadius = (slot: HTMLElement) =>
  `${Number.parseFloat(getComputedStyle(slot).borderTopLeftRadius) || defaultRadius}px`;

/** Round where the small window is. */
function miniCorners({ barBeside, isLeft }: MiniWindow): string {
  const r = `${miniRadius}px`;
  // The side that touches the bar stays square: the top when the bar is above, the right when the
  // window is in a left corner with its bar beside the video.
  if (!barBeside) return `0 0 ${r} ${r}`;
  return isLeft ? `${r} 0 0 ${r}` : `0 ${r} ${r} 0`;
}
