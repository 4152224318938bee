/*
 * Checks the basis split of an owner's IRA year, from the facts to the ratio and from the ratio to
 * the taxed and untaxed cents of a distribution. Most tests start from one valid year, `tenth`,
 * whose round ratio makes the expected cents easy to work out by hand. The refusals change one
 * thing in that year and expect the message of one particular check, so they also hold the order
 * in which the checks run. The last one needs a year of its own, because its fault appears only
 * after rounding.
 */
import { describe, expect, test } from 'vitest';
import { asPersonId } from '../../model/fieldKinds.ts';
import {
  classifyOwnedNonRothIraAnnualWithdrawals,
  type OwnedNonRothIraYearInput,
} from './ownedIraYear.ts';
import { ownedIraYearInput } from './testing/ownedIraYearInput.ts';

// 10,600 of 106,000 dollars were taxed before: a tenth of each line comes back untaxed.
const tenth = ownedIraYearInput({
  balances: { sep: 2_000_000, Ira: 7_000_000 },
  facts: {
    openingBasisAmount: 1_000_000,
    taxYearNondeductibleContributionAmount: 100_000,
    postYearNondeductibleContributionExcludedAmount: 40_000,
    outstandingRolloverAmount: 50_000,
    rolloverRepaymentAdjustmentAmount: 50_000,
  },
  line7: [{ grossAmount: 1_000_000 }],
  line8: [{ grossAmount: 600_000, sourceAccountId: 'Ira' }],
});

test('each distribution is a return of basis and income in the proportion of the whole pool', () => {
  const year = classifyOwnedNonRothIraAnnualWithdrawals(tenth);
  const { annualBasisEvidence: basis, line7AllocationEvidence: line7 } = year;
  expect(basis).toMatchObject({
    basisNumeratorAmount: 1_060_000,
    line6AdjustedYearEndAndRolloverAmount: 9_000_000,
    annualBasisDenominatorAmount: 10_600_000,
  });
  // By code units, capitals come first.
  expect(basis.poolMembers.map(({ sourceAccountId }) => sourceAccountId)).toEqual(['Ira', 'sep']);
  // The evidence of the pool has to list its accounts in the same order as the members, since both
  // go into the hashed id.
  expect(basis.completePoolEvidence.accountIds).toEqual(['Ira', 'sep']);
  expect(year.line8AllocationEvidence.annualNontaxableBasisAmount).toBe(60_000);

  // The distribution names no account in `tenth`; the input builder charges it to `sep`, under
  // these ids.
  const source = { actionId: 'action-1', allocationId: 'whole', sourceAccountId: 'sep' };
  const segment = (kind: string, amount: number) => ({
    ...source,
    sourceClass: 'ownedNonRothIra',
    kind,
    amount,
    characterEvidence: {
      rule: 'ownerWideAnnualIraBasisAllocation',
      allocationId: 'whole',
      basisEvidenceId: basis.basisEvidenceId,
      allocationEvidenceId: line7.allocationEvidenceId,
      segmentAmount: amount,
    },
  });
  expect(year.withdrawals).toEqual([
    {
      ...source,
      subtype: 'traditional',
      executedAmount: 1_000_000,
      basisRecoveredAmount: 100_000,
      ordinaryIncomeAmount: 900_000,
      taxCharacter: [segment('basisReturn', 100_000), segment('ordinaryIncome', 900_000)],
    },
  ]);
});

// With a basis of 900, the denominator is 300 + 100 = 400 and the ratio is capped at 400/400, so
// the whole 100 is a return of basis. With a basis of 0, the whole 100 is income.
test.each([
  ['no basis', 0, ['ordinaryIncome']],
  ['more basis than money', 900, ['basisReturn']],
])('a pool with %s pays in one kind', (_, openingBasisAmount, kinds) => {
  const { withdrawals } = classifyOwnedNonRothIraAnnualWithdrawals(
    ownedIraYearInput({
      balances: { ira: 300 },
      facts: { openingBasisAmount },
      line7: [{ grossAmount: 100 }],
    }),
  );
  // A part of zero cents must be absent from the list, not present with an amount of 0.
  expect(withdrawals[0]?.taxCharacter.map(({ kind }) => kind)).toEqual(kinds);
});

// The basis of 5 does not help here: with a denominator of 0 there is nothing to divide by, and
// the ratio has a form of its own instead of a number.
test('a pool that held and paid nothing has no ratio', () => {
  const { annualBasisEvidence, withdrawals } = classifyOwnedNonRothIraAnnualWithdrawals(
    ownedIraYearInput({ balances: { ira: 0 }, facts: { openingBasisAmount: 5 } }),
  );
  expect(annualBasisEvidence.annualBasisRatio.representation).toBe('notApplicableZeroDenominator');
  expect(withdrawals).toEqual([]);
});

// The id is a hash that depends on the order of object members in the code. Reordering them would
// change all ids.
test('the same facts have the same id for good, in whatever order they are given', () => {
  const { annualBasisEvidence } = classifyOwnedNonRothIraAnnualWithdrawals(tenth);
  expect(annualBasisEvidence.basisEvidenceId).toBe(
    'owned-non-roth-ira-annual-basis:62419a719975330550ff57d835833d42d5b45777f97a997cf309bf7889bb7ede',
  );
  // Only the members are turned round. They are sorted before the hash is taken, so the evidence
  // and its id must come out equal.
  const reversed = { ...tenth, poolMembers: tenth.poolMembers.toReversed() };
  expect(classifyOwnedNonRothIraAnnualWithdrawals(reversed).annualBasisEvidence).toEqual(
    annualBasisEvidence,
  );
});

describe('refuses', () => {
  // Changes the first member only, which is `sep`. Giving it an id of `Ira` therefore makes a
  // duplicate.
  const withMember = (change: object): Partial<OwnedNonRothIraYearInput> => ({
    poolMembers: tenth.poolMembers.map((member, index) =>
      index === 0 ? { ...member, ...change } : member,
    ),
  });
  // Leaves the members alone, so that the evidence of the pool disagrees with them or with the
  // rest of the input.
  const withPool = (change: object): Partial<OwnedNonRothIraYearInput> => ({
    completePoolEvidence: { ...tenth.completePoolEvidence, ...change },
  });
  // The amounts used with this are often one cent past the limit: 100,001 against contributions of
  // 100,000, and 9,050,001 against 9,000,000 + 50,000.
  const withFacts = (change: object): Partial<OwnedNonRothIraYearInput> => ({
    annualFacts: { ...tenth.annualFacts, ...change },
  });
  // Changes the entries but not the annual facts. A changed gross amount thus no longer adds up to
  // its line, while a changed id or position passes the sums and reaches the later checks.
  const withActivity = (line7: object, line8: object = {}): Partial<OwnedNonRothIraYearInput> => ({
    line7Distributions: tenth.line7Distributions.map((entry) => ({ ...entry, ...line7 })),
    line8Conversions: tenth.line8Conversions.map((entry) => ({ ...entry, ...line8 })),
  });
  const twice = (change: object): Partial<OwnedNonRothIraYearInput> => ({
    line7Distributions: tenth.line7Distributions.flatMap((entry) => [
      { ...entry, grossAmount: 500_000 },
      { ...entry, grossAmount: 500_000, ...change },
    ]),
  });

  test.each<[string, Partial<OwnedNonRothIraYearInput>]>([
    ['Owner-wide non-Roth IRA pool ID must not be blank', { ownerWideNonRothIraPoolId: ' ' }],
    ['Annual IRA basis-record evidence ID must not be blank', { annualBasisRecordEvidenceId: '' }],
    ['Owned non-Roth IRA tax year must be a four-digit year', { taxYear: 0 }],
    ['An owned non-Roth IRA pool requires at least one account', { poolMembers: [] }],
    [
      'Every owned non-Roth IRA pool member must share its owner',
      withMember({ ownerPersonId: asPersonId('ben') }),
    ],
    [
      'Owned non-Roth IRA pool members must be owned traditional, SEP, or SIMPLE IRAs',
      withMember({ inheritanceStatus: 'inherited' }),
    ],
    ['Owned non-Roth IRA pool account IDs must be unique', withMember({ sourceAccountId: 'Ira' })],
    [
      'IRA-classification evidence IDs must be unique',
      withMember({ iraClassificationEvidenceId: 'Ira-classification' }),
    ],
    [
      'Account-ownership evidence IDs must be unique',
      withMember({ accountOwnershipEvidenceId: 'Ira-ownership' }),
    ],
    [
      'Complete IRA pool evidence must bind the classifier owner, pool, and tax year',
      withPool({ taxYear: 2029 }),
    ],
    [
      'Complete IRA pool evidence account set must exactly match the classified members',
      withPool({ accountIds: ['Ira'] }),
    ],
    [
      'Complete IRA pool member balances must equal its authoritative aggregate',
      withMember({ yearEndApplicableBalanceAmount: 1 }),
    ],
    [
      'Post-year excluded IRA contributions cannot exceed tax-year nondeductible contributions',
      withFacts({ postYearNondeductibleContributionExcludedAmount: 100_001 }),
    ],
    [
      'Annual IRA basis facts must match the complete pool year-end aggregate',
      withFacts({ yearEndApplicablePoolBalanceAmount: 1 }),
    ],
    [
      'IRA rollover repayment adjustment cannot exceed year-end value plus rollovers',
      withFacts({ rolloverRepaymentAdjustmentAmount: 9_050_001 }),
    ],
    [
      'Complete line-7 activity must equal the Form 8606 line-7 amount',
      withActivity({ grossAmount: 1 }),
    ],
    [
      'Complete line-8 activity must equal the Form 8606 line-8 amount',
      withActivity({}, { grossAmount: 1 }),
    ],
    [
      'Every annual IRA activity source must belong to the owner-wide pool',
      withActivity({ sourceAccountId: 'roth' }),
    ],
    ['An IRA action allocation cannot appear in both annual line ledgers', twice({})],
    [
      'One IRA action cannot allocate the same source account more than once',
      twice({ allocationId: 'rest' }),
    ],
    [
      'One IRA action cannot appear in both annual line scopes',
      withActivity({}, { actionId: 'action-1', allocationId: 'rest' }),
    ],
    [
      'Every allocation from one IRA action must share its schedule position',
      twice({ allocationId: 'rest', sourceAccountId: 'Ira', scheduledSequence: 9 }),
    ],
    [
      'Different IRA actions cannot occupy the same annual schedule position',
      withActivity({}, { scheduledSequence: 1 }),
    ],
  ])('%s', (message, changes) => {
    // Given an error object, `toThrow` compares the whole message, where a string would be
    // satisfied by a part of it.
    expect(() => classifyOwnedNonRothIraAnnualWithdrawals({ ...tenth, ...changes })).toThrow(
      new RangeError(message),
    );
  });

  // The basis is 1 and the denominator 0 + 1 + 1 = 2, so each line recovers half a cent. Both
  // halves are rounded up to 1, and together they would return 2 cents out of a basis of 1.
  test('to give back a cent that two roundings made', () => {
    const cent = { grossAmount: 1 };
    const input = ownedIraYearInput({
      balances: { ira: 0 },
      facts: { openingBasisAmount: 1 },
      line7: [cent],
      line8: [cent],
    });
    expect(() => classifyOwnedNonRothIraAnnualWithdrawals(input)).toThrow(
      'Independent Form 8606 line rounding cannot recover more than annual IRA basis',
    );
  });
});
