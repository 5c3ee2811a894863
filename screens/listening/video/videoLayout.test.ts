/*
 * Checks the sizes and page reserve that miniLayout works out for a video in the bottom right
 * corner, on phone and desktop areas.
 */
import { expect, test } from 'vitest';
import { type LayoutArea, miniLayout } from './videoLayout';

const area = (layout: LayoutArea['layout'], left: number, right: number): LayoutArea => ({
  layout,
  viewport: { w: right, h: 800 },
  top: 0,
  bottom: 700,
  left,
  right,
});

test('in a low window the bar of a large video is not cut off', () => {
  // Height sets the size here: 300 - 18 for gaps and borders - 36 for the bar leaves 246, and 246
  // * 16 / 9 floors to 437. The box is then 284 high, so y = 300 - 8 - 284 = 8.
  const low = { ...area('phone', 0, 640), viewport: { w: 640, h: 360 }, bottom: 300 };
  const { box, video } = miniLayout('br', 'large', low);
  expect(box.y).toBeGreaterThanOrEqual(8);
  expect(video).toEqual({ w: 437, h: 246 });
});

test.each([
  ['a narrow desktop page', area('desktop', 0, 300), 'large', [282, 200], [284, 238]],
  ['a phone', area('phone', 0, 440), 'large', [422, 237], [424, 275]],
  ['a small video', area('phone', 0, 440), 'small', [200, 200], [238, 202]],
] as const)('%s', (_, room, size, [w, h], [boxW, boxH]) => {
  const { video, box, reserve } = miniLayout('br', size, room);
  expect(video).toEqual({ w, h });
  expect(box).toMatchObject({ w: boxW, h: boxH });
  const isPhone = room.layout === 'phone';
  expect(reserve).toEqual({
    top: 0,
    left: 0,
    right: isPhone ? 0 : boxW + 8,
    bottom: isPhone ? 100 + 8 + boxH + 8 : 0,
  });
});
