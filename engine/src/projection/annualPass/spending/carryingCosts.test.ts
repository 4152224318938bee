/*
 * Checks when premiums and the costs of a house stop: by age, by death or by sale. Both functions
 * are called directly with a few made-up facts, so no projection has to run.
 */
import { expect, test } from 'vitest';
import type { Account } from '../../../model/accounts.ts';
import type { InsurancePolicy } from '../../../model/insuranceAndIncomeFloor.ts';
import { annualInsurancePremiumRows, annualPropertyCarryingCosts } from './carryingCosts.ts';

// Everybody is 70 here, and only Ann is alive. An end age of 70 therefore stops the premium in
// that very year, while `lifetime` pays no heed to the end age of 65.
test.each([
  ['for life', { premiumMode: 'lifetime', premiumEndAge: 65 }, true],
  ['until an age that is to come', { premiumMode: 'untilAge', premiumEndAge: 71 }, true],
  ['until an age that is reached', { premiumMode: 'untilAge', premiumEndAge: 70 }, false],
  ['until an age that is not stated', { premiumMode: 'untilAge' }, true],
  ['no more', { premiumMode: 'paidUp' }, false],
  ['for somebody who has died', { premiumMode: 'lifetime', owner: 'ben', insured: 'ben' }, false],
])('premiums %s', (_, changes, isPaid) => {
  const terms = { annualPremium: 2_000, owner: 'ann', insured: 'ann', ...changes };
  const policies = [
    { id: 'care', kind: 'ltc', ...terms },
    { id: 'life', kind: 'permanentLife', ...terms },
  ] as unknown as InsurancePolicy[];
  const rows = annualInsurancePremiumRows({
    policies,
    resolveSubject: (id) => ({ alive: id === 'ann', ageAttained: 70 }),
  });
  const paid = { subjectPersonId: 'ann', amount: 2_000 };
  expect(rows).toEqual(isPaid ? policies.map(({ id: policyId }) => ({ policyId, ...paid })) : []);
});

// With an inflation factor of 1.5, costs of 6,000 and 2,000 make 12,000. The year of the sale has
// no costs any more, and a sale planned before the start leaves none in the first year either.
test.each([
  [null, true, 2030, 12_000],
  [2031, true, 2030, 12_000],
  [2030, true, 2030, undefined],
  [2020, true, 2026, undefined],
  [null, false, 2030, undefined],
])(
  'a house to be sold in %s, with somebody alive: %s, costs %d %s',
  (sale, anyAlive, year, amount) => {
    const house = {
      type: 'property',
      id: 'house',
      ownerPersonId: null,
      plannedSaleYear: sale,
      propertyTaxAnnual: 6_000,
      insuranceAnnual: 2_000,
    } as Account;
    const inYear = { year, startYear: 2026, anyAlive, inflFactor: 1.5 };
    // If nothing is due there is no row, rather than a row of 0, so `row` is undefined.
    const [row] = annualPropertyCarryingCosts({ accounts: [house], ...inYear });
    expect(row?.amount).toBe(amount);
  },
);
