/*
 * Checks which texts `isCssColor` accepts and which it refuses.
 */
import { expect, test } from 'vitest';
import { isCssColor } from './cssColor.ts';

test.each([
  '#B8860B',
  '#abc',
  '#abcd',
  '#aabbccdd',
  'RED',
  'rebeccapurple',
  'transparent',
  'rgb(0 128 255 / 50%)',
  'hsl(120deg, 50%, 50%)',
  'rgba(1e2, 0, 0, .5)',
])('%s is a colour', (text) => {
  expect(isCssColor(text)).toBe(true);
  // The browser has to agree, so that no text is accepted which CSS itself does not know as a
  // colour.
  expect(CSS.supports('color', text)).toBe(true);
});

// Only our own check is asked here, since some of these, such as `currentcolor`, are valid CSS.
test.each([
  '',
  '#abcde',
  'rgb(1, 2)',
  'rgb(1, 2, 3, 4, 5)',
  'rgb(+1, 2, 3)',
  'rgb(1, 2, 3); } * { color: red',
  'url(x)',
  'var(--x)',
  'red;',
  'currentcolor',
])('%j is none that a style sheet may take over', (text) => {
  expect(isCssColor(text)).toBe(false);
});
