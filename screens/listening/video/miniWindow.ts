/*
 * Builds the small video window by hand and keeps it in one of four corners. A call to show works
 * out the layout, tells the page how much room to keep free and restyles the window if something
 * changed, so it can be called on each frame. Dragging the bar moves the window directly; letting
 * go picks a corner, stores it and leaves the move into place to the next show. The size is read
 * from videoWindowStore, so the size button and a double tap change it there and not in the window
 * itself.
 */
import { layoutArea } from './layoutArea';
import { barSize, type Corner, miniLayout } from './videoLayout';
import {
  keep,
  readKept,
  setVideoWindowHidden,
  setVideoWindowSize,
  videoStage,
  videoWindowStore,
} from './videoWindow';
import './video.css';

const cornerKey = 'tembrel:yt-mini-corner';
const dragFromPx = 6;
const doubleTapMs = 350;
const corners: readonly string[] = ['tl', 'tr', 'bl', 'br'] satisfies Corner[];

/**
 * A function, so localStorage is touched when a value is read or kept and not as the module loads;
 * reaching for it can throw where storage is blocked.
 */
const lasting = () => localStorage;

function keptCorner(): Corner {
  const kept = readKept(lasting, cornerKey);
  return kept && corners.includes(kept) ? (kept as Corner) : 'br';
}

const icons = {
  open: 'm6 15 6-6 6 6',
  larger: 'M14 4h6v6M10 20H4v-6M20 4l-7 7M4 20l7-7',
  smaller: 'M20 10h-6V4M4 14h6v6M14 10l7-7M10 14l-7 7',
  close: 'M6 6l12 12M18 6 6 18',
};

function element(className: string, tag = 'div'): HTMLElement {
  const made = document.createElement(tag);
  made.className = className;
  return made;
}

function setButton(button: HTMLElement, label: string, icon: keyof typeof icons): void {
  // The title tells which state the button is in; when it already matches, the icon is not built
  // again.
  if (button.title === label) return;
  button.title = label;
  button.setAttribute('aria-label', label);
  button.innerHTML = `<svg width="18" height="18" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${icons[icon]}"/></svg>`;
}

interface Press {
  pointer: number;
  from: { x: number; y: number };
  box: { x: number; y: number };
  /**
   * Turns true at the drag threshold and stays so, even if the pointer comes back to where it
   * started.
   */
  moved: boolean;
}

/** The small window in a corner, where the video is seen while Now Playing is closed. */
export class MiniWindow {
  readonly root = element('qn-yt-mini');
  readonly video = element('qn-yt-mini__video');
  private readonly bar = element('qn-yt-mini__bar');
  private readonly open = element('qn-yt-mini__btn', 'button');
  private hasOpened = false;
  private readonly size = element('qn-yt-mini__btn', 'button');
  private corner = keptCorner();
  /**
   * The last layout applied, as text; emptying it makes the next show write the styles again.
   */
  private laidOut = '';
  private docked = '';
  private press: Press | undefined;
  /**
   * Time of a first tap that may become a double one; 0 when there is none.
   */
  private tappedAt = 0;

  constructor() {
    this.root.role = 'group';
    this.root.setAttribute('aria-label', 'YouTube video');
    this.root.hidden = true;
    this.bar.title = 'Drag to another corner. Double tap to change the size.';
    const grip = element('qn-yt-mini__grip');
    grip.setAttribute('aria-hidden', 'true');
    const { open } = this;
    setButton(open, 'Open Now Playing', 'open');
    open.onclick = () => {
      this.hasOpened = true;
      videoStage.getState().openNowPlaying?.();
    };
    this.size.onclick = () => this.switchSize();
    const close = element('qn-yt-mini__btn qn-yt-mini__close', 'button');
    setButton(close, 'Hide video', 'close');
    close.onclick = () => this.hideVideo();
    this.bar.append(grip, open, this.size, close);
    this.root.append(this.bar, this.video);
    this.refresh();
    this.listen();
    document.body.append(this.root);
  }

  get barBeside(): boolean {
    return videoWindowStore.getState().size === 'small';
  }

  get isLeft(): boolean {
    return this.corner.endsWith('l');
  }

  refresh(): void {
    if (this.barBeside) setButton(this.size, 'Larger video', 'larger');
    else setButton(this.size, 'Smaller video', 'smaller');
  }

  hide(): void {
    if (this.root.hidden) return;
    this.root.hidden = true;
    // Without a reserve, dock takes the reserved space off the page again.
    this.dock();
  }

  /** Into its corner, unless it is being dragged. */
  show(): void {
    if (this.root.hidden) {
      // A hidden element cannot take focus, so the window is unhidden first.
      this.root.hidden = false;
      this.takeFocusBack();
    }
    const { size } = videoWindowStore.getState();
    const { box, video, reserve, barBeside } = miniLayout(this.corner, size, layoutArea());
    this.dock(reserve);
    const layout = JSON.stringify([box, this.corner]);
    // During a drag the window follows the pointer, and placing it here would pull it back to its
    // corner.
    if (this.press?.moved || layout === this.laidOut) return;
    this.laidOut = layout;
    Object.assign(this.root.dataset, { corner: this.corner, size });
    // The bar comes first in the root, so reversing the row on the left puts it to the right of
    // the video; in either corner it is on the side facing the middle of the screen.
    const direction = barBeside ? (this.isLeft ? 'row-reverse' : 'row') : 'column';
    Object.assign(this.root.style, {
      left: `${box.x}px`,
      top: `${box.y}px`,
      width: `${box.w}px`,
      height: `${box.h}px`,
      flexDirection: direction,
    });
    Object.assign(this.bar.style, {
      width: barBeside ? `${barSize}px` : '',
      height: barBeside ? '' : `${barSize}px`,
      flexDirection: barBeside ? 'column' : 'row',
    });
    Object.assign(this.video.style, { width: `${video.w}px`, height: `${video.h}px` });
  }

  /** Now Playing closes before the button that opened it is there again. */
  private takeFocusBack(): void {
    const { activeElement, body } = document;
    const isLost = activeElement === body || activeElement?.closest('[data-state="closed"]');
    if (this.hasOpened && isLost) this.open.focus();
    this.hasOpened = false;
  }

  /** Keeps the page's content clear of the window. */
  private dock(reserve?: Record<string, number>): void {
    const docked = reserve ? JSON.stringify([this.corner, reserve]) : '';
    if (docked === this.docked) return;
    this.docked = docked;
    const { dataset, style } = document.documentElement;
    if (reserve) dataset.ytDock = this.corner;
    else delete dataset.ytDock;
    for (const side of ['top', 'right', 'bottom', 'left']) {
      if (reserve) style.setProperty(`--yt-res-${side}`, `${reserve[side]}px`);
      else style.removeProperty(`--yt-res-${side}`);
    }
  }

  private switchSize(): void {
    setVideoWindowSize(this.barBeside ? 'large' : 'small');
  }

  private hideVideo(): void {
    // Asked before hiding, since focus does not stay inside a hidden window.
    const hadFocus = this.root.contains(document.activeElement);
    setVideoWindowHidden(true);
    if (!hadFocus) return;
    requestAnimationFrame(() => document.querySelector<HTMLElement>('.qn-yt-chip')?.focus());
  }

  private listen(): void {
    const { bar, root } = this;
    bar.onpointerdown = (event) => {
      if ((event.target as Element).closest('button')) return;
      const { x, y } = root.getBoundingClientRect();
      this.press = {
        pointer: event.pointerId,
        from: { x: event.clientX, y: event.clientY },
        box: { x, y },
        moved: false,
      };
      // Capture keeps the moves coming here when the pointer leaves the bar.
      bar.setPointerCapture(event.pointerId);
    };
    bar.onpointermove = (event) => {
      const { press } = this;
      if (press?.pointer !== event.pointerId) return;
      const dx = event.clientX - press.from.x;
      const dy = event.clientY - press.from.y;
      // A shift of 4 by 4 pixels is about 5.7 and still a tap; 4 by 5 is about 6.4 and starts a
      // drag.
      press.moved ||= Math.hypot(dx, dy) >= dragFromPx;
      if (!press.moved) return;
      root.dataset.dragging = '1';
      // Keeps the window on screen: 320 wide in a page of 1000, it has room up to 680, so 700
      // becomes 680 and -20 becomes 0.
      const inside = (at: number, room: number) => `${Math.max(0, Math.min(at, room))}px`;
      root.style.left = inside(press.box.x + dx, innerWidth - root.offsetWidth);
      root.style.top = inside(press.box.y + dy, innerHeight - root.offsetHeight);
    };
    bar.onpointerup = (event) => this.released(event);
    bar.onpointercancel = (event) => this.released(event);
  }

  private released({ pointerId, clientX, clientY, timeStamp, type }: PointerEvent): void {
    const { press } = this;
    if (press?.pointer !== pointerId) return;
    this.press = undefined;
    delete this.root.dataset.dragging;
    if (press.moved) {
      // The pointer's place decides, not the window's: let go at 300, 700 in a page of 1000 by
      // 800, and the corner is 'bl'.
      const vertical = clientY < innerHeight / 2 ? 't' : 'b';
      this.corner = `${vertical}${clientX < innerWidth / 2 ? 'l' : 'r'}`;
      keep(lasting, cornerKey, this.corner);
      this.laidOut = '';
    } else if (type === 'pointerup') {
      // Taps at 1000 and 1300 ms are 300 apart and switch the size; the time then goes back to 0,
      // so a third tap starts a new pair.
      const isDouble = this.tappedAt > 0 && timeStamp - this.tappedAt < doubleTapMs;
      this.tappedAt = isDouble ? 0 : timeStamp;
      if (isDouble) this.switchSize();
    }
  }
}
