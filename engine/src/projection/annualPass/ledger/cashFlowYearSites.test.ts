/*
 * Checks the two rules that the recorders share: which rows are worth keeping, and that none may
 * come after `seal`.
 */
import { expect, test } from 'vitest';
import { AnnualCashFlowYearSitesBuffer } from './cashFlowYearSites.ts';

const home = { propertyAccountId: 'house', netProceedsAfterHecm: 0, ordinaryGain: 0 };

test('a loss is recorded, and a sale without money and gain is not', () => {
  const sites = new AnnualCashFlowYearSitesBuffer();
  // No money comes in here, so the negative gain alone must keep the row.
  sites.recordPropertySaleProceeds({ ...home, capitalGain: -5_000 });
  sites.recordPropertySaleProceeds({ ...home, capitalGain: 0 });
  expect(sites.propertySales).toEqual([{ ...home, capitalGain: -5_000 }]);
});

test('nothing is recorded once the year is sealed, not even nothing', () => {
  const sites = new AnnualCashFlowYearSitesBuffer();
  sites.seal();
  // An open buffer would silently drop this amount of 0, but a sealed one must throw.
  const late = () => sites.recordWages({ incomeStreamId: 'job', personId: 'ann', amount: 0 });
  expect(late).toThrow(
    'Annual cash-flow year sites are sealed for this year: recordWages must be called before the post-contribution annual pass.',
  );
});
