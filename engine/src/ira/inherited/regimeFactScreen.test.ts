/*
 * Pins down which beneficiary facts are accepted, disclosed or refused. Each case changes a few
 * facts of the default from `inheritedIra`, a beneficiary born in 1980 with edbCategory 'none'.
 * The helper folds both result shapes into one string: empty if accepted, else the disclosure or
 * the text of the refusal.
 */
import { expect, test } from 'vitest';
import type { InheritedBeneficiary } from '../../model/inheritedAccount.ts';
import { factConsistencyScreen } from './regimeFactScreen.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

const OPEN = 'edb-category-year-precision-unverified';
const withinTenYears = { edbCategory: 'not-more-than-10-years-younger' } as const;
const bornDecember31 = { ownerBirthMonth: 12, ownerBirthDay: 31 };

/** The disclosures, or the reason for the refusal, for an owner born in 1952 who died in 2022. */
function screened(
  beneficiary: Partial<InheritedBeneficiary>,
  accountType: 'traditional' | 'roth' = 'traditional',
): string {
  const screen = factConsistencyScreen({ accountType, inherited: inheritedIra(beneficiary) });
  return 'kind' in screen ? screen.reason : screen.disclosures.join();
}

// The age cases sit around 1962, ten calendar years after the owner's birth. That year alone stays
// open, and an owner's birthday on December 31 settles it for both categories.
test.each<[Partial<InheritedBeneficiary>, string]>([
  [{ beneficiaryBirthYear: 1963 }, ''],
  [{ beneficiaryBirthYear: 1962 }, OPEN],
  [{ beneficiaryBirthYear: 1962, ownerBirthMonth: 12, ownerBirthDay: 30 }, OPEN],
  [
    { beneficiaryBirthYear: 1962, ...bornDecember31 },
    "edbCategory 'none' is contradicted by birth dates",
  ],
  [{ beneficiaryBirthYear: 1961 }, "edbCategory 'none' is contradicted by birth years"],
  [{ beneficiaryBirthYear: 1930 }, "edbCategory 'none' is contradicted by birth years"],

  [{ ...withinTenYears, beneficiaryBirthYear: 1961 }, ''],
  [{ ...withinTenYears, beneficiaryBirthYear: 1962 }, OPEN],
  [{ ...withinTenYears, beneficiaryBirthYear: 1962, ...bornDecember31 }, ''],
  [{ ...withinTenYears, beneficiaryBirthYear: 1963 }, 'is 11 years after owner birth year 1952'],

  [{ edbCategory: 'disabled', beneficiaryBirthYear: 1962 }, ''],
  [{ edbCategory: 'minor-child', beneficiaryBirthYear: 2002 }, ''],
  [{ edbCategory: 'minor-child', beneficiaryBirthYear: 2001 }, 'is ambiguous at year precision'],
  [{ edbCategory: 'minor-child', beneficiaryBirthYear: 2000 }, 'majority year 2021'],

  [{ election: 'remain-beneficiary' }, "requires edbCategory 'surviving-spouse'"],
  [{ edbCategory: 'surviving-spouse', election: 'remain-beneficiary' }, ''],
  [{ roth5YearStartYear: 1951 }, 'cannot precede the owner'],
])('%j: %s', (beneficiary, answer) => {
  const result = screened(beneficiary);
  // Compared exactly, because every string contains the empty one and `toContain` would then pass
  // for a refusal too.
  if (answer === '' || answer === OPEN) expect(result).toBe(answer);
  else expect(result).toContain(answer);
});

test('a birth year that is not stated leaves the gap open only where it matters', () => {
  // Spreading an explicit undefined removes the default 1952; leaving the property out would keep
  // it.
  const unknown = { ownerBirthYear: undefined } as unknown as Partial<InheritedBeneficiary>;
  expect(screened(unknown)).toBe('');
  expect(screened({ ...unknown, ...withinTenYears })).toBe(OPEN);
});

test('no owner begins a Roth IRA after death', () => {
  // The year of death bounds the first contribution only for a Roth account, and that year itself
  // is still allowed.
  expect(screened({ roth5YearStartYear: 2023 })).toBe('');
  expect(screened({ roth5YearStartYear: 2023 }, 'roth')).toContain('is after ownerDeathYear 2022');
  expect(screened({ roth5YearStartYear: 2022 }, 'roth')).toBe('');
});
