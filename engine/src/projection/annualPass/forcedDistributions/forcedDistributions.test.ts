import { expect, test } from 'vitest';
import { sampleQcd, traditionalIraFacts } from '../../../actions/testing/sampleRequests.ts';
import { ANN, projected } from '../../simulate/testing/projected.ts';

const people = [{ ...ANN, dob: '1953-03-01' }];
const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  // At 73, one part in 26.5 must leave it.
  balance: 132_500,
  annualContribution: 0,
};
const cash = { id: 'cash', type: 'cash', balance: 50_000, annualContribution: 0 };
const retirementActionEligibilityFacts = traditionalIraFacts(['ira'], [2023, 2024, 2025, 2026]);

test('of a required distribution, what was taxed before and what is given away is no income', () => {
  const [year] = projected({
    household: { people },
    accounts: [{ ...ira, nondeductibleBasis: 26_500 }, cash],
    strategies: { qcdAnnual: 1_500 },
  }).years;
  expect(year?.rmd).toBeCloseTo(5_000, 6);
  // What is given to a charity is no distribution in the eyes of Form 8606.
  const taxedBefore = 26_500 / (132_500 - 1_500);
  expect(year?.magi).toBeCloseTo((5_000 - 1_500) * (1 - taxedBefore), 2);
});

test('a gift by name costs the household nothing while its first distribution waits', () => {
  const applicablePlan = { kind: 'ownedTraditionalIras', payeePersonId: 'ann' } as const;
  const cashAfter = (retirementActions: object[]) => {
    const [year] = projected(
      {
        household: { people },
        accounts: [ira, cash],
        retirementActionEligibilityFacts,
        strategies: { retirementActions },
      },
      { rmdFirstYearDeferrals: [{ distributionCalendarYear: 2026, applicablePlan }] },
    ).years;
    expect(year?.rmd).toBe(0);
    return { given: year?.qcd, cash: year?.balances['cash'] };
  };
  const without = cashAfter([]);
  const gift = sampleQcd({
    requestedAmount: 300_000,
    allocation: { allocationId: 'a', sourceAccountId: 'ira', requestedAmount: 300_000 },
  });
  expect(cashAfter([gift])).toEqual({ given: 3_000, cash: without.cash });
});
