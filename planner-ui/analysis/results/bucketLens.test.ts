import { expect, test } from 'vitest';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { EXAMPLE_PLANS } from '../../examples/examplePlans.ts';
import { bucketLens } from './bucketLens.ts';

const year = (offset: number, netPortfolioNeed: number, investableTotal: number) => ({
  year: 2030 + offset,
  netPortfolioNeed,
  investableTotal,
});

test('fills each bucket with the needs of its years, while there is enough', () => {
  const years = [
    year(0, 10, 100),
    year(1, 20, 70),
    year(2, 0, 60),
    year(3, 0, 55),
    year(4, 50, 30),
    year(5, 5, 2),
  ];
  expect(bucketLens({ years }, [2, 3]).map(({ buckets }) => buckets)).toEqual([
    [30, 50, 20],
    [20, 50, 0],
    [0, 55, 5],
    [50, 5, 0],
    [30, 0, 0],
    [2, 0, 0],
  ]);
});

test.each(EXAMPLE_PLANS.map(({ id, build }) => [id, build] as const))(
  'the buckets of %s hold all that there is, each year',
  (_, build) => {
    const { result } = projectPlan(build(), { startYear: EXAMPLE_FIXED_YEAR });
    for (const { buckets, investableTotal } of bucketLens(result, [2, 8])) {
      expect(Math.min(...buckets)).toBeGreaterThanOrEqual(0);
      expect(buckets.reduce((sum, amount) => sum + amount, 0)).toBeCloseTo(investableTotal, 4);
    }
  },
);

test.each([0, -1, 1.5, Number.NaN])('refuses a span of %d years', (span) => {
  expect(() => bucketLens({ years: [] }, [2, span])).toThrow(
    `A bucket span must be a positive whole number of years; got ${span}.`,
  );
});

test('refuses a year that does not tell what it needs', () => {
  expect(() => bucketLens({ years: [year(0, Number.NaN, 1)] }, [2])).toThrow(
    'Projection year 2030 publishes no finite netPortfolioNeed, so it cannot be read as buckets.',
  );
});
