import { expect, test } from 'vitest';
import { projected, yearOf } from './testing/projected.ts';

const inMassachusetts = (openingBasis: number) =>
  projected({
    household: { state: 'MA' },
    accounts: [
      // Pays for Medicare, so that the IRA stays untouched until distributions are required.
      { id: 'cash', type: 'cash', balance: 200_000, annualContribution: 0 },
      { id: 'ira', type: 'traditional', kind: 'ira', balance: 900_000, annualContribution: 0 },
    ],
    stateTaxFacts: {
      householdYearFacts: [],
      hsaYearEvidence: [],
      iraBasisYearEvidence: [],
      basisPoolEvidence: [
        {
          taxYear: 2026,
          state: 'MA',
          accountId: 'ira',
          ownerPersonId: 'ann',
          kind: 'pension',
          openingBasis,
          provenance: { source: 'user-entered', asOf: '2026-01-01' },
        },
      ],
    },
  });

test('money that Massachusetts had taxed comes out free of its tax, years later', () => {
  const without = inMassachusetts(0);
  const withBasis = inMassachusetts(10_000);
  // Required distributions begin in the year in which Ann turns 75.
  const taxSaved = (year: number) => yearOf(without, year).tax - yearOf(withBasis, year).tax;
  expect(yearOf(without, 2035).rmd).toBeGreaterThan(10_000);
  expect(taxSaved(2035)).toBeCloseTo(500, 6);
  expect(taxSaved(2036)).toBeLessThan(1);
  expect(withBasis.years.every(({ taxComputation }) => taxComputation?.status === 'complete')).toBe(
    true,
  );
});
