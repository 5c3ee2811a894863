/**
 * What can lie over the page, from bottom to top: sheets, the chat, the call, the sheets opened from
 * chat or call, and menus. (The video over a slot lies between sheets and chat, toasts above all.)
 */
export type LayerKind = 'sheet' | 'chat' | 'call' | 'menu';
export type LayerLevel = LayerKind | 'sheet-above';

export interface Layer {
  kind: LayerKind;
  /** Belongs to the page: chat and call lie above it, also when they were there first. */
  ofPage?: boolean;
  /** Gets the key presses that no control has dealt with, while this layer is the top one. */
  onKeyDown?(event: KeyboardEvent): void;
}

interface OpenLayer extends Layer {
  level: LayerLevel;
}

const levels: readonly LayerLevel[] = ['sheet', 'chat', 'call', 'sheet-above', 'menu'];

/** In the order they opened. */
let layers: readonly OpenLayer[] = [];

/** Puts a layer on the stack; `close` takes it off again. */
export function openLayer(layer: Layer): { level: LayerLevel; close(): void } {
  const overTalk = layers.some(({ kind }) => kind === 'chat' || kind === 'call');
  const level: LayerLevel =
    layer.kind === 'sheet' && !layer.ofPage && overTalk ? 'sheet-above' : layer.kind;
  const entry = { ...layer, level };
  if (layers.length === 0) document.addEventListener('keydown', passKey);
  layers = [...layers, entry];
  return {
    level,
    close() {
      layers = layers.filter((other) => other !== entry);
      if (layers.length === 0) document.removeEventListener('keydown', passKey);
    },
  };
}

/** The layer the listener sees on top: the only one that hears the keys. */
export function topLayer(): LayerKind | undefined {
  return top()?.kind;
}

function top(): OpenLayer | undefined {
  const highest = Math.max(...layers.map(({ level }) => levels.indexOf(level)));
  return layers.findLast(({ level }) => levels.indexOf(level) === highest);
}

function passKey(event: KeyboardEvent): void {
  // Escape also puts away what an input method offers.
  if (!event.defaultPrevented && !event.isComposing) top()?.onKeyDown?.(event);
}
