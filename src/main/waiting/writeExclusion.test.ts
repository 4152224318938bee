/*
 * Checks who may write while the exclusion is held: requests are served in order, and a holder's
 * own write is let through only while it runs synchronously.
 */
import { expect, test } from 'vitest';
import { createStoreWriteExclusion } from './writeExclusion.ts';

test('is held from the first request to the last release, in the order of the requests', async () => {
  const exclusion = createStoreWriteExclusion();
  exclusion.refuseIfBusy();
  const order: number[] = [];
  const requests = [1, 2, 3].map(async (number) => {
    const release = await exclusion.acquire();
    order.push(number);
    expect(exclusion.isHeld()).toBe(true);
    expect(() => exclusion.refuseIfBusy()).toThrow('library_busy_restore');
    release();
    // The second call must change nothing. If it lowered the count again, `isHeld` would turn
    // false while others still wait.
    release();
  });
  // `acquire` counts a request before it first waits, so the exclusion is held although no
  // callback has its turn yet.
  expect(exclusion.isHeld()).toBe(true);
  await Promise.all(requests);
  expect(order).toEqual([1, 2, 3]);
  expect(exclusion.isHeld()).toBe(false);
});

test('lets its holder write, but not what the write leaves for later', async () => {
  const exclusion = createStoreWriteExclusion();
  await exclusion.acquire();
  // The first check runs inside `write` and passes. The second runs after `runExclusive` has
  // returned, while the exclusion is still held, so it throws.
  const later = exclusion.runExclusive(() => {
    exclusion.refuseIfBusy();
    return Promise.resolve().then(() => exclusion.refuseIfBusy());
  });
  await expect(later).rejects.toThrow('library_busy_restore');
});
