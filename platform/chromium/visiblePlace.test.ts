import type { Protocol } from 'devtools-protocol';
import { expect, test } from 'vitest';
import { visiblePlace } from './visiblePlace.ts';

const BAR = 40;
const screen = (left: number, width: number, height: number, isPrimary: boolean) => {
  const whole = { left, top: 0, width, height, isPrimary };
  const usable = { availLeft: left, availTop: BAR, availWidth: width, availHeight: height - BAR };
  return { ...whole, ...usable } as Protocol.Emulation.ScreenInfo;
};
const television = screen(0, 1920, 1080, false);
const laptop = screen(1920, 1280, 800, true);

test.each([
  ['where it stood', [2000, 50, 1000, 700], [2000, 50, 1000, 700]],
  ['across two displays', [1500, 100, 1000, 700], [1500, 100, 1000, 700]],
  ['larger than its display', [1920, 0, 2560, 1440], [1920, 40, 1280, 760]],
  ['over the lower right corner', [2800, 500, 1000, 700], [2200, 100, 1000, 700]],
  ['over the upper left corner', [-400, -100, 1000, 700], [0, 40, 1000, 700]],
  ['on a display that is gone', [5000, 0, 1000, 700], [2200, 40, 1000, 700]],
  ['nowhere yet', [undefined, undefined, 1000, 700], [2060, 70, 1000, 700]],
  ['nowhere yet, and too large', [undefined, undefined, 2000, 700], [1920, 70, 1280, 700]],
])('a window %s shows as a whole', (_where, [x, y, width = 0, height = 0], place) => {
  const wanted = { ...(x !== undefined && { x }), ...(y !== undefined && { y }), width, height };
  const { x: left, y: top, ...size } = visiblePlace(wanted, [television, laptop]);
  expect([left, top, size.width, size.height]).toEqual(place);
});
