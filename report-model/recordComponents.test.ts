import '#engine/params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { engineProjectedComponents, projectedComponentsForRecord } from './recordComponents.ts';

test('names each component with the first year that finds it unpublished', () => {
  expect(projectedComponentsForRecord(2026, 2026)).toEqual([]);
  const found = projectedComponentsForRecord(2026, 2060) ?? [];
  expect(new Set(found.map(({ key }) => key)).size).toBe(found.length);
  const yearsOf = (wanted: string) =>
    found
      .filter(({ label }) => label === wanted)
      .map(({ firstProjectedYear, projectedFromYear }) => [firstProjectedYear, projectedFromYear]);
  expect(yearsOf('Medicare premiums')).toEqual([[2027, 2026]]);
  expect(yearsOf('HSA limits')).toEqual([[2028, 2027]]);
});

test('a record holds no more than 32', () => {
  const [component] = engineProjectedComponents(2027);
  if (!component) throw new Error('All figures of 2027 are published');
  const read = (count: number) =>
    projectedComponentsForRecord(2027, 2028, () =>
      Array.from({ length: count }, (_, index) => ({
        ...component,
        key: `${index}` as typeof component.key,
      })),
    );
  expect(read(32)).toHaveLength(32);
  expect(read(33)).toBeNull();
});
