import { expect, test } from 'vitest';
import { isUsablyVisible, parseWindowState } from './windowState.ts';

const bounds = { x: -5, y: 0, width: 960, height: 640 };

test.each([
  [
    { bounds, isMaximized: true, theme: 'dark' },
    { bounds, isMaximized: true },
  ],
  [
    { bounds, isMaximized: 'true' },
    { bounds, isMaximized: false },
  ],
  [{ bounds }, { bounds, isMaximized: false }],
  [{ bounds: { ...bounds, width: 959 } }, null],
  [{ bounds: { ...bounds, y: 0.5 } }, null],
  [{ bounds: { ...bounds, y: null } }, null],
  [[], null],
])('%j is read as %j', (stored, state) => {
  expect(parseWindowState(JSON.stringify(stored))).toEqual(state);
});

test('a text that is no JSON holds no state', () => {
  expect(parseWindowState('{"bounds":')).toBeNull();
});

test.each([
  [{ x: 1500, y: 1100 }, true],
  [{ x: 1501, y: 0 }, false],
  [{ x: 0, y: 1101 }, false],
  [{ x: -860, y: -540 }, true],
  [{ x: -861, y: 0 }, false],
])('a window at %j can be got hold of: %s', (corner, isVisible) => {
  const display = { x: 0, y: 0, width: 1600, height: 1200 };
  expect(isUsablyVisible({ ...bounds, ...corner }, display)).toBe(isVisible);
});
