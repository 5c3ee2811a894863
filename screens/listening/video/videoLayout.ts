import type { VideoSize } from './videoWindow';

export type Corner = 'tl' | 'tr' | 'bl' | 'br';

/** Where the page has room for the video, in pixels of the window. */
export interface LayoutArea {
  layout: 'phone' | 'desktop';
  viewport: { w: number; h: number };
  top: number;
  bottom: number;
  left: number;
  right: number;
}

export interface MiniLayout {
  box: { x: number; y: number; w: number; h: number };
  video: { w: number; h: number };
  /** The bar stands beside a small video and above a large one. */
  barBeside: boolean;
  /** What the window takes from each side of the page. */
  reserve: { top: number; right: number; bottom: number; left: number };
}

export const barSize = 36;
const border = 1;
const gap = 8;
/** YouTube refuses to play in less. */
export const leastVideo = 200;
const widest = { phone: 480, desktop: 384 };

function miniVideoSize(size: VideoSize, area: LayoutArea) {
  if (size === 'small') return { w: leastVideo, h: leastVideo };
  const around = 2 * gap + 2 * border;
  const width = area.right - area.left - around;
  const height = area.bottom - area.top - around - barSize;
  const room = Math.min(width, (height * 16) / 9, widest[area.layout]);
  const w = Math.max(leastVideo, Math.floor(room));
  return { w, h: Math.max(leastVideo, Math.round((w * 9) / 16)) };
}

export function miniLayout(corner: Corner, size: VideoSize, area: LayoutArea): MiniLayout {
  const video = miniVideoSize(size, area);
  const barBeside = size === 'small';
  const w = video.w + 2 * border + (barBeside ? barSize : 0);
  const h = video.h + 2 * border + (barBeside ? 0 : barSize);
  const isTop = corner[0] === 't';
  const isLeft = corner[1] === 'l';
  const inset = area.layout === 'phone' ? gap : 0;
  const x = Math.round(isLeft ? area.left + inset : area.right - inset - w);
  // In a window that is too low for it, its buttons stay within reach.
  const y = Math.max(area.top, Math.round(isTop ? area.top + inset : area.bottom - inset - h));
  const reserve = { top: 0, right: 0, bottom: 0, left: 0 };
  if (area.layout === 'desktop') reserve[isLeft ? 'left' : 'right'] = Math.ceil(w + gap);
  else if (isTop) reserve.top = Math.ceil(y + h + gap);
  else reserve.bottom = Math.ceil(area.viewport.h - (y - gap));
  return { box: { x, y, w, h }, video, barBeside, reserve };
}
