/*
 * Runs the real layer stack against a bare `EventTarget` that stands in for the document, and
 * reads back levels, the top layer and who heard a key. The stack outlives a single test, so what
 * a test opens goes into `opened` and is closed after it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type LayerKind, openLayer, topLayer } from './layers';

/**
 * Has to be cancelable: otherwise `preventDefault` would do nothing and the handled press would
 * still reach a layer.
 */
class Press extends Event {
  constructor(readonly key: string) {
    super('keydown', { cancelable: true });
  }
}

/**
 * Stubbing after the import is early enough, since `openLayer` looks up `document` only when it is
 * called.
 */
const page = new EventTarget();
vi.stubGlobal('document', page);
const opened: { close(): void }[] = [];
afterEach(() => {
  // A layer that a test has closed itself may be closed again here: the second `close` finds no
  // entry to take out.
  for (const layer of opened.splice(0)) layer.close();
});

function open(kind: LayerKind, heard: string[] = [], name: string = kind) {
  const layer = openLayer({ kind, onKeyDown: () => heard.push(name) });
  opened.push(layer);
  return layer;
}

// Rank beats age: the chat opened after the call has index 1 in the order of levels, the call 2,
// so the call stays on top.
test.each<{ kinds: LayerKind[]; levels: string[]; top: LayerKind }>([
  { kinds: ['sheet', 'sheet'], levels: ['sheet', 'sheet'], top: 'sheet' },
  { kinds: ['sheet', 'call'], levels: ['sheet', 'call'], top: 'call' },
  { kinds: ['call', 'chat'], levels: ['call', 'chat'], top: 'call' },
  { kinds: ['chat', 'sheet'], levels: ['chat', 'sheet-above'], top: 'sheet' },
  { kinds: ['sheet', 'menu', 'sheet'], levels: ['sheet', 'menu', 'sheet'], top: 'menu' },
])('$kinds: $top is on top', ({ kinds, levels, top }) => {
  expect(kinds.map((kind) => open(kind).level)).toEqual(levels);
  expect(topLayer()).toBe(top);
});

test('the sheet of the page stays below the chat beside it', () => {
  open('chat');
  const sheet = openLayer({ kind: 'sheet', ofPage: true });
  opened.push(sheet);
  expect(sheet.level).toBe('sheet');
});

test('a key goes to the top layer alone, and to none when a control has dealt with it', () => {
  const heard: string[] = [];
  open('sheet', heard, 'outer');
  const inner = open('sheet', heard, 'inner');
  page.dispatchEvent(new Press('Escape'));
  inner.close();
  page.dispatchEvent(new Press('Escape'));
  const handled = new Press('Escape');
  handled.preventDefault();
  page.dispatchEvent(handled);
  expect(heard).toEqual(['inner', 'outer']);
});
