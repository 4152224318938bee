import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { holdQuitForDrains, SEALED_STORE_QUIT_DRAIN_MS } from './quitDrain.ts';
import { FakeApplication } from './testing/fakeDesktop.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a quit waits for every store that still writes, then goes on by itself', async () => {
  const application = new FakeApplication('', []);
  const write = Promise.withResolvers<void>();
  const drains = [vi.fn(() => write.promise), () => Promise.reject(new Error('disk full'))];
  holdQuitForDrains(application, drains);
  application.quit();
  application.quit();
  await vi.advanceTimersByTimeAsync(SEALED_STORE_QUIT_DRAIN_MS - 1);
  expect(application.ended).toBeNull();
  write.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(application.ended).toBe('quit');
  expect(drains[0]).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

test('a store that never finishes holds the quit only so long', async () => {
  const application = new FakeApplication('', []);
  holdQuitForDrains(application, [() => new Promise(() => {})]);
  application.quit();
  await vi.advanceTimersByTimeAsync(SEALED_STORE_QUIT_DRAIN_MS);
  expect(application.ended).toBe('quit');
});
