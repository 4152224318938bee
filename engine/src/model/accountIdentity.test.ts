/*
 * Checks which facts must agree between rows that share an id, which may vary, and which row then
 * stands for the account. Small base rows are spread with one change, parsed by `accountSchema`
 * and compared through their lists of identity facts. Two longer cases pin the position of the
 * facts in that list, since callers can only tell them apart by place. The rest covers the choice
 * of one row for each id and the owner of a pension.
 */
import { describe, expect, it, test } from 'vitest';
import {
  duplicateAccountIdentityFacts,
  guaranteedIncomeOwnerId,
  selectedLogicalAccounts,
  selectedLogicalBalanceAccounts,
} from './accountIdentity.ts';
import { accountSchema } from './accounts.ts';
import { pensionSchema } from './guaranteedIncome.ts';

const common = {
  id: 'a',
  name: 'Row',
  ownerPersonId: null,
  annualReturnPct: null,
  balance: 100,
  annualContribution: 0,
};
const cash = { ...common, type: 'cash' };
const hsa = { ...common, type: 'hsa' };
const traditional = { ...common, type: 'traditional', kind: 'ira' };
const roth = { ...common, type: 'roth', kind: 'ira' };
const equityComp = { ...common, type: 'equityComp', costBasis: 0, vestingMode: 'cliff' };
/**
 * The owner stays null from `common`. The row schema accepts that, so this pension can serve both
 * as a row without an investable balance and as the broken case in the last test.
 */
const pension = {
  ...common,
  type: 'pension',
  startAge: 65,
  monthlyAmount: 1,
  colaPct: 0,
  survivorPct: 0,
};

/**
 * Parsing comes first because the facts are read from parsed accounts. `parse` throws on a refused
 * row, so a mistake in a change fails the test instead of comparing two bad rows.
 */
const identity = (row: object) => duplicateAccountIdentityFacts(accountSchema.parse(row));

describe('rows of one account', () => {
  it.each<[row: object, change: object]>([
    [cash, { name: 'Other', balance: 300, annualReturnPct: 1, annualContribution: 5 }],
    [traditional, { spouseSoleBeneficiary: false, nondeductibleBasis: 5 }],
    [traditional, { estateBeneficiary: { destination: 'nonSpouse' } }],
    [hsa, { beneficiary: 'nonSpouse', estateBeneficiary: { destination: 'spouse' } }],
    [hsa, { reimburseLater: false }],
    [cash, { estateBeneficiary: { destination: 'spouse', charityPct: 50 } }],
  ])('may differ: %j with %j', (row, change) => {
    // Equality here comes about in two ways. Name, balance, return and contribution are not in the
    // list at all, while `false` for `spouseSoleBeneficiary` or `reimburseLater` equals the value
    // that a missing member gets. A stated estate beneficiary is resolved first, so one that
    // repeats the default of a traditional account, `nonSpouse`, changes nothing, and a charity
    // share counts only for a charity.
    expect(identity({ ...row, ...change })).toEqual(identity(row));
  });

  it.each<[row: object, change: object]>([
    [cash, { ownerPersonId: 'ann' }],
    [cash, { estateBeneficiary: { destination: 'charity' } }],
    [traditional, { kind: 'employer' }],
    [roth, { kind: 'employer' }],
    [traditional, { spouseSoleBeneficiary: true }],
    [traditional, { sepp: { startAge: 55, method: 'rmd' } }],
    [traditional, { inherited: { ownerDeathYear: 2022, decedentHadStartedRmds: false } }],
    [{ ...equityComp, vestDate: null }, { vestDate: '2027-12-31' }],
    [hsa, { beneficiary: 'nonSpouse' }],
    [hsa, { withdrawalTreatment: 'assumeAllQualified' }],
  ])('may not differ: %j with %j', (row, change) => {
    // Each change must alter at least one fact. A cash row goes to the spouse by default, so
    // naming a charity changes its destination even though the charity's share stays 0.
    expect(identity({ ...row, ...change })).not.toEqual(identity(row));
  });

  it('tell their identity in one order for all kinds', () => {
    const beneficiary = {
      beneficiaryClass: 'designated-individual',
      edbCategory: 'surviving-spouse',
      beneficiaryBirthYear: 1952,
      soleBeneficiary: true,
      election: 'treat-as-own',
      treatAsOwnElectionYear: 2024,
      spouseUnlimitedWithdrawalRight: true,
      ownerBirthYear: 1950,
      ownerBirthMonth: 6,
      ownerBirthDay: 30,
      ownerYearOfDeathRmdSatisfied: true,
      roth5YearStartYear: 2010,
      provenance: { source: 'Custodian', asOf: '2024-01-31' },
    };
    // Every inheritance fact is set here to something other than its fallback, so a fact in the
    // wrong place shows up. The `provenance` of the beneficiary is set too, but must not appear in
    // the result.
    const inherited = {
      decedentId: 'bob',
      ownerDeathYear: 2023,
      decedentHadStartedRmds: true,
      beneficiary,
    };
    const sepp = { startAge: 55, method: 'rmd' };
    const estateBeneficiary = { destination: 'charity', charityPct: 40 };
    expect(identity({ ...traditional, inherited, sepp, estateBeneficiary })).toEqual(
      // biome-ignore format: each line is one group of facts
      [
        'traditional', 'ira', null,
        null, false, 55, 'rmd',
        true, 'bob', 2023, true,
        true, 'designated-individual', 'surviving-spouse', 1952, true, 'treat-as-own', 2024, true,
        1950, 6, 30, true, 2010,
        null, null, null, null,
        'charity', 40,
      ],
    );
    // The slice drops type, kind, owner and the four distribution facts, so the list starts at the
    // inheritance facts. They must show their fallbacks, which keeps the later facts in the same
    // places as in the traditional row.
    expect(identity({ ...hsa, reimburseLater: true }).slice(7)).toEqual(
      // biome-ignore format: each line is one group of facts
      [
        false, null, null, null,
        false, null, 'none', null, false, 'none', null, false,
        null, null, null, false, null,
        null, null, null, true,
        'spouse', 0,
      ],
    );
  });

  it('stand for one account, the last as its record, in the place of the first', () => {
    const rows = [
      { ...cash, id: 'a' },
      { ...pension, id: 'p' },
      { ...cash, id: 'b' },
      { ...cash, id: 'a', balance: 300 },
    ].map((row) => accountSchema.parse(row));
    // The row with balance 300 comes last in the input but takes the first place, where id `a` was
    // first seen.
    expect(selectedLogicalAccounts(rows)).toEqual([rows[3], rows[1], rows[2]]);
    expect(selectedLogicalBalanceAccounts(rows)).toEqual([rows[3], rows[2]]);
  });
});

test('a pension without an owner is a broken plan', () => {
  const owned = pensionSchema.parse({ ...pension, ownerPersonId: 'ann' });
  expect(guaranteedIncomeOwnerId(owned)).toBe('ann');
  // The null owner is put in after parsing, so the error comes from the function and not from the
  // schema.
  expect(() => guaranteedIncomeOwnerId({ ...owned, ownerPersonId: null })).toThrow(
    'pension "a" names no owner; a parsed plan names one on every pension and annuity',
  );
});
