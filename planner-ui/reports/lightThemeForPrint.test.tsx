/*
 * Checks that prints run one after another in the light theme, and that the window's own theme
 * returns after success and failure alike.
 */
import { afterEach, expect, test } from 'vitest';
import { withLightThemeForPrint } from './lightThemeForPrint.ts';

const root = document.documentElement;
const theme = () => root.getAttribute('data-theme');

afterEach(() => root.removeAttribute('data-theme'));

// Null stands for a window without the attribute, which has to be absent again afterwards.
test.each(['dark', null])('two prints at once leave the theme %s as it was', async (before) => {
  if (before !== null) root.setAttribute('data-theme', before);
  const order: string[] = [];
  const print = (name: string) =>
    withLightThemeForPrint(async () => {
      order.push(`${name} begins in ${theme()}`);
      // The pause gives the second print time to start too early, if nothing held it back.
      await new Promise((done) => setTimeout(done, 5));
      order.push(`${name} ends`);
      return name;
    });
  expect(await Promise.all([print('first'), print('second')])).toEqual(['first', 'second']);
  expect(order).toEqual([
    'first begins in light',
    'first ends',
    'second begins in light',
    'second ends',
  ]);
  expect(theme()).toBe(before);
});

test('a print that fails gives the theme back, and holds up no other', async () => {
  root.setAttribute('data-theme', 'dark');
  const failure = new Error('the printer is gone');
  await expect(withLightThemeForPrint(() => Promise.reject(failure))).rejects.toBe(failure);
  expect(theme()).toBe('dark');
  // Runs after the rejected print, so it would never settle if a failure blocked the queue.
  expect(await withLightThemeForPrint(async () => theme())).toBe('light');
});
