/*
 * Runs the removal of stale contracts on a config and compares the whole config afterwards, then
 * reads the removal log back year by year. Both tests share one list of contracts and one earlier
 * log entry, which survive because the code under test assigns new arrays instead of writing into
 * the old ones.
 */
import { expect, it } from 'vitest';
import { acaContractRemovalFor, removeStaleAcaContracts } from './acaContractRemovals.ts';
import type { AcaYearContract } from './acaYearContracts.ts';
import type { HealthcareConfig } from './healthcare.ts';

const healthcare = {
  pre65MonthlyPremiumPerPerson: 700,
  applyAcaCredit: true,
  medicareExtrasMonthlyPerPerson: 0,
};
const followsPremium = contract(2026, 'premiumField');
/**
 * The years are out of order and 2028 occurs twice, so the expected `[2027, 2028]` shows that the
 * log sorts years and names each once.
 */
const contracts = [contract(2028), followsPremium, contract(2027, 'stated'), contract(2028)];
const earlier = { edit: 'premiumChanged', years: [2027, 2030] } as const;
const acaYearsRemoved = [{ ...earlier, years: [...earlier.years] }];

it.each<[string, Partial<HealthcareConfig>, object, boolean]>([
  ['no contracts', {}, {}, false],
  ['an empty list of them', { acaYears: [] }, {}, false],
  [
    'what follows the premium',
    { acaYears: [followsPremium] },
    { acaYears: [followsPremium] },
    false,
  ],
  [
    'stated ones, some of one year',
    { acaYears: contracts, acaYearsRemoved },
    {
      acaYears: [followsPremium],
      acaYearsRemoved: [earlier, { edit: 'householdChanged', years: [2027, 2028] }],
    },
    true,
  ],
])('an edit of the household meets %s', (_, before, after, removes) => {
  const edited: HealthcareConfig = { ...healthcare, ...before };
  expect(removeStaleAcaContracts(edited, 'householdChanged')).toBe(removes);
  // Strict equality tells an absent member from an undefined one, so `acaYears` must be deleted
  // when nothing is kept.
  expect(edited).toStrictEqual({ ...healthcare, ...after });
});

it('tells which edit last removed the contract of a year', () => {
  const edited: HealthcareConfig = { ...healthcare, acaYears: contracts, acaYearsRemoved };
  removeStaleAcaContracts(edited, 'partnerAdded');
  // 2026 goes too, since a roster edit spares no contract. 2027 is in both log entries and the
  // later one counts; 2030 is only in the earlier one.
  const edits = [2026, 2027, 2030, 2031].map((year) => acaContractRemovalFor(edited, year));
  expect(edits).toEqual(['partnerAdded', 'partnerAdded', 'premiumChanged', null]);
  expect(acaContractRemovalFor({}, 2026)).toBeNull();
});

/** A contract with only the members that decide whether it is kept. */
function contract(year: number, premiumBasis?: 'stated' | 'premiumField'): AcaYearContract {
  return { year, ...(premiumBasis && { premiumBasis }) } as AcaYearContract;
}
