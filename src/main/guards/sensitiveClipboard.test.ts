/*
 * Runs the clear controller against a clipboard in memory and a faked clock, so that a delay of a
 * minute passes at once and can be checked to the millisecond. The tests arm the controller, move
 * the clock, and look at the text that is left. Some hold the read open, because a new copy or a
 * quit may arrive while a clear is still waiting for the clipboard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Clipboard } from '#platform/system.ts';
import { FakeApplication } from '../testing/fakeDesktop.ts';
import {
  CLIPBOARD_TIMEOUT_MS,
  createSensitiveClipboardClearController,
  holdQuitForSensitiveClipboard,
  type SensitiveClipboardClearController,
} from './sensitiveClipboard.ts';

/** A clipboard that a test can slow down or break. */
class FakeClipboard implements Clipboard {
  text = '';
  /**
   * Awaited before the text is returned, so a promise that stays open stops a clear in the middle
   * of its read.
   */
  beforeRead: () => Promise<void> = async () => {};

  async readText(): Promise<string> {
    await this.beforeRead();
    return this.text;
  }
  async clear(): Promise<void> {
    this.text = '';
  }
  clearAtOnce(): void {
    this.text = '';
  }
}

let clipboard: FakeClipboard;
let clearing: SensitiveClipboardClearController;
beforeEach(() => {
  vi.useFakeTimers();
  clipboard = new FakeClipboard();
  clearing = createSensitiveClipboardClearController(clipboard);
});
afterEach(() => {
  vi.useRealTimers();
});

const copy = (text: string, delayMs = 60_000) => {
  clipboard.text = text;
  clearing.arm(text, delayMs);
};

// The second copy comes at 30,000 ms, so the clear is due at 90,000 ms. The text that is still
// there at 89,999 ms shows that the first timer, due at 60,000 ms, was cancelled.
test('a secret leaves the clipboard one whole delay after it was copied last', async () => {
  copy('sécret\r\n');
  await vi.advanceTimersByTimeAsync(30_000);
  copy('sécret\r\n');
  await vi.advanceTimersByTimeAsync(59_999);
  expect(clipboard.text).toBe('sécret\r\n');
  await vi.advanceTimersByTimeAsync(1);
  expect(clipboard.text).toBe('');
  expect(clearing.isPending()).toBe(false);
});

test('what the person copied since stays, and so does a secret that was given free', async () => {
  copy('secret');
  clipboard.text = 'a shopping list';
  await vi.advanceTimersByTimeAsync(60_000);
  expect(clipboard.text).toBe('a shopping list');
  copy('secret');
  clearing.disarm();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(clipboard.text).toBe('secret');
});

// The second copy raises the epoch while the first clear is still reading. That read then returns
// a text with the very same hash, so the epoch alone keeps the first clear from emptying the
// clipboard a minute too early.
test('a secret copied again while the clipboard is being read keeps its own delay', async () => {
  const reading = Promise.withResolvers<void>();
  clipboard.beforeRead = () => reading.promise;
  copy('secret', 0);
  await vi.advanceTimersByTimeAsync(0);
  copy('secret');
  reading.resolve();
  await vi.advanceTimersByTimeAsync(59_999);
  expect(clipboard.text).toBe('secret');
  await vi.advanceTimersByTimeAsync(1);
  expect(clipboard.text).toBe('');
});

test('a quit waits until the secret is gone, and then goes on by itself', async () => {
  const application = new FakeApplication('/home/alex', []);
  holdQuitForSensitiveClipboard(application, clearing);
  const reading = Promise.withResolvers<void>();
  clipboard.beforeRead = () => reading.promise;
  copy('secret');
  application.quit();
  // A request during the drain is held as well, but must not start a second drain.
  application.quit();
  await vi.advanceTimersByTimeAsync(0);
  expect(application.ended).toBeNull();
  reading.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect([clipboard.text, application.ended]).toEqual(['', 'quit']);
});

// After the time limit the clear gives up and the drain ends. The copy that follows shows that the
// chain of clears neither rejects nor stays stuck after a failure.
test.each([
  ['cannot be read', () => Promise.reject(new Error('no clipboard'))],
  ['never answers', () => new Promise<void>(() => {})],
])('a clipboard that %s holds no quit up, and no later clear', async (_case, beforeRead) => {
  const application = new FakeApplication('/home/alex', []);
  holdQuitForSensitiveClipboard(application, clearing);
  clipboard.beforeRead = beforeRead;
  copy('secret');
  application.quit();
  await vi.advanceTimersByTimeAsync(CLIPBOARD_TIMEOUT_MS);
  expect(application.ended).toBe('quit');
  clipboard.beforeRead = async () => {};
  copy('secret', 0);
  await vi.advanceTimersByTimeAsync(0);
  expect(clipboard.text).toBe('');
});

test('an exit that cannot wait clears whatever is there, but only when a secret was', () => {
  clipboard.text = 'a shopping list';
  clearing.wipeOnForcedExit();
  expect(clipboard.text).toBe('a shopping list');
  // The clipboard still holds the shopping list, not the armed text. It is emptied all the same,
  // because the forced way does not read and compare first.
  clearing.arm('secret', 60_000);
  clearing.wipeOnForcedExit();
  expect([clipboard.text, clearing.isPending()]).toEqual(['', false]);
});
