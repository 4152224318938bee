import { expect, test, vi } from 'vitest';
import { indexCursorPagesByMarker, indexNumberedPagesByMarker } from './markerScan.ts';

const markerOf = (item: string) => item;
const idOf = (item: string) => `id of ${item}`;

test('a scan ends with the page that has the last marker', async () => {
  const pages = [['x', 'a'], ['b', 'a'], ['c']];
  const load = vi.fn(async (page: number) => ({
    items: pages[page - 1] ?? [],
    nextPage: page + 1,
  }));
  const found = await indexNumberedPagesByMarker(load, markerOf, idOf, new Set(['a', 'b']));
  expect([...found]).toEqual([
    ['a', 'id of a'],
    ['b', 'id of b'],
  ]);
  expect(load).toHaveBeenCalledTimes(2);
  await indexNumberedPagesByMarker(load, markerOf, idOf, new Set());
  expect(load).toHaveBeenCalledTimes(2);
});

test('a list that leads back to itself is refused', async () => {
  const toFirst = async () => ({ items: [], nextPage: 1 });
  const toStart = async () => ({ items: [], nextCursor: '' });
  const wanted = new Set(['a']);
  const refusal = { actionable: { code: 'provider-unavailable', retryable: false } };
  await expect(indexNumberedPagesByMarker(toFirst, markerOf, idOf, wanted)).rejects.toMatchObject(
    refusal,
  );
  await expect(indexCursorPagesByMarker(toStart, markerOf, idOf, wanted)).rejects.toMatchObject(
    refusal,
  );
});
