/*
 * Asks the bridge through its channels under a faked clock, to check how it treats unusable values
 * and a quit with a secret on the clipboard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { BridgedPage } from './testing/bridgedPage.ts';

const { armSensitiveClipboardClear, fetchTreasuryPrices } = DESKTOP_CHANNELS;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

// An unusable delay is replaced by 60,000 ms and not refused, so the secret is still cleared,
// neither at once nor never.
test.each([undefined, -1, Number.POSITIVE_INFINITY, '5'])(
  'a delay of %s stands for a minute',
  async (delay) => {
    const page = new BridgedPage('/home/alex');
    page.clipboardText = 'secret';
    await page.ask(armSensitiveClipboardClear, ['secret', delay]);
    await vi.advanceTimersByTimeAsync(59_999);
    expect(page.clipboardText).toBe('secret');
    await vi.advanceTimersByTimeAsync(1);
    expect(page.clipboardText).toBe('');
  },
);

test('a program that ends takes the secret off the clipboard first', async () => {
  const page = new BridgedPage('/home/alex');
  page.clipboardText = 'secret';
  await page.ask(armSensitiveClipboardClear, ['secret', 60_000]);
  page.desktop.application.quit();
  // The quit is held while the clipboard is read, and goes on by itself after the clear, long
  // before the 60,000 ms are over.
  expect(page.desktop.application.ended).toBeNull();
  await vi.advanceTimersByTimeAsync(0);
  expect([page.clipboardText, page.desktop.application.ended]).toEqual(['', 'quit']);
  await expect(page.ask(armSensitiveClipboardClear, [7])).rejects.toThrow(
    'desktop.armSensitiveClipboardClear: invalid text',
  );
});

// The first value would add a parameter to a query string. The second has the form of a date, but
// February has no day 30.
test.each(['5&fileType=xml', '2026-02-30', undefined])(
  'the Treasury is not asked for the day %s',
  async (day) => {
    const asking = new BridgedPage('/home/alex').ask(fetchTreasuryPrices, [day]);
    await expect(asking).rejects.toThrow('desktop.fetchTreasuryPrices: invalid input');
  },
);
