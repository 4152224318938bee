/*
 * Checks which entry `BoundedResultCache` drops when it is full, and which sizes it rejects.
 */
import { expect, test } from 'vitest';
import { BoundedResultCache } from './resultCache.ts';

test('what was asked for longest ago is forgotten first', () => {
  const cache = new BoundedResultCache<number>(2);
  cache.set('a', 1);
  cache.set('b', 2);
  // Reading `a` moves it behind `b`, so adding `c` drops `b`.
  expect(cache.get('a')).toBe(1);
  cache.set('c', 3);
  expect(['a', 'b', 'c'].map((key) => cache.get(key))).toEqual([1, undefined, 3]);
});

test.each([0, 1.5])('a cache cannot hold %d entries', (size) => {
  expect(() => new BoundedResultCache(size)).toThrow(
    'Meeting calculation cache size must be a positive integer.',
  );
});
