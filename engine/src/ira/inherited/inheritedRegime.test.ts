/*
 * Pins down which row of the regime matrix an inherited account falls into, given its type, the
 * beneficiary and the facts about the owner. The cases lay a few facts over the defaults of
 * inheritedIra, then compare the row, regime, certainty, deadline and disclosures of an answer, or
 * the code and reason of a refusal. A last group covers entities such as trusts, which get a
 * regime when their five-year rule has been verified.
 */
import { describe, expect, test } from 'vitest';
import { classifyInheritedRegime } from './inheritedRegime.ts';
import { CITATIONS, inheritedIraRefusalCode } from './inheritedRegimeMatrix.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

type Beneficiary = Parameters<typeof inheritedIra>[0];
type Account = Parameters<typeof inheritedIra>[1];
type AccountType = 'traditional' | 'roth';

const spouse: Beneficiary = { edbCategory: 'surviving-spouse', beneficiaryBirthYear: 1955 };
/**
 * Electing to become the owner needs both the unlimited right of withdrawal and the election year.
 * Cases further down take away one at a time and expect a refusal.
 */
const treatAsOwn: Beneficiary = {
  ...spouse,
  election: 'treat-as-own',
  spouseUnlimitedWithdrawalRight: true,
  treatAsOwnElectionYear: 2023,
};
const minor: Beneficiary = { edbCategory: 'minor-child', beneficiaryBirthYear: 2005 };
/**
 * For a beneficiary who has the ten-year rule anyway, this election changes nothing. For a
 * disabled person, a minor child or a spouse it replaces the life expectancy schedule, and the
 * answer is unsettled. If the owner died after required distributions had to begin, it is refused
 * for a disabled person.
 */
const tenYears = { election: 'ten-year-election' } as const;
/** The owner had begun required distributions, as somebody born in 1945 had to by April 2017. */
const afterRbd: Account = { decedentHadStartedRmds: true };
const bornIn1945 = { ownerBirthYear: 1945 };

/**
 * SUCCESSOR is expected where a life expectancy schedule applies, DEEMED where a spouse stays
 * beneficiary without having stated that choice, and ROTH where a Roth account comes without
 * roth5YearStartYear.
 */
const SUCCESSOR = 'successor-clock-out-of-scope';
const DEEMED = 'deemed-election-risk';
const PROPOSED = 'prop-reg-spouse-as-employee';
const AGREEMENT = 'ira-agreement-election';
const ROTH = 'roth-taxability-needs-review';

const classify = (accountType: AccountType, beneficiary: Beneficiary, account: Account = {}) =>
  classifyInheritedRegime({
    accountType,
    accountKind: 'ira',
    inherited: inheritedIra(beneficiary, account),
  });

describe('the regime of an account whose owner, born in 1952, died in 2022', () => {
  // The ten-year rows end in 2032, which is 2022 plus 10. A beneficiary born in 1962 is ten years
  // younger than the owner by birth year, and years alone cannot tell whether the gap is more than
  // ten, hence the disclosure. For a spouse of an owner who died before distributions had to
  // begin, an applicable age reached in 2024 or 2025 leaves the answer unsettled, while 2022, for
  // an owner born in 1950, settles it.
  test.each<[AccountType, Beneficiary, Account, regime: string, disclosures: string[]]>([
    ['traditional', {}, {}, 'R2 ten-year-no-annual settled 2032', []],
    ['traditional', tenYears, {}, 'R2 ten-year-no-annual settled 2032', []],
    ['traditional', bornIn1945, afterRbd, 'R1 ten-year-with-annual-rmds settled 2032', []],
    ['roth', {}, {}, 'K1 roth-ten-year-no-annual settled 2032', [ROTH]],
    ['roth', { roth5YearStartYear: 2010 }, {}, 'K1 roth-ten-year-no-annual settled 2032', []],
    [
      'traditional',
      { beneficiaryBirthYear: 1962 },
      {},
      'R2 ten-year-no-annual settled 2032',
      ['edb-category-year-precision-unverified'],
    ],

    [
      'traditional',
      { edbCategory: 'disabled' },
      {},
      'R3 edb-life-expectancy settled -',
      [SUCCESSOR],
    ],
    [
      'traditional',
      { edbCategory: 'disabled', ...tenYears },
      {},
      'R3a edb-ten-year-elected unsettled 2032',
      [AGREEMENT],
    ],
    ['traditional', minor, {}, 'R3 edb-life-expectancy settled 2036', [SUCCESSOR]],
    [
      'traditional',
      { ...minor, ...tenYears },
      {},
      'R3a edb-ten-year-elected unsettled 2032',
      [AGREEMENT],
    ],
    ['roth', minor, {}, 'K2 roth-edb-life-expectancy settled 2036', [SUCCESSOR, ROTH]],

    // The owner would have reached the applicable age in 2025 or, born in 1951, in 2024.
    [
      'traditional',
      spouse,
      {},
      'S0 spouse-remain-beneficiary unsettled -',
      [SUCCESSOR, DEEMED, PROPOSED],
    ],
    [
      'traditional',
      { ...spouse, election: 'remain-beneficiary', ownerBirthYear: 1951 },
      {},
      'S1 spouse-remain-beneficiary unsettled -',
      [SUCCESSOR, PROPOSED],
    ],
    [
      'traditional',
      { ...spouse, ownerBirthYear: 1950 },
      { ownerDeathYear: 2021 },
      'S0 spouse-remain-beneficiary settled -',
      [SUCCESSOR, DEEMED],
    ],
    [
      'traditional',
      { ...spouse, ...bornIn1945 },
      afterRbd,
      'S0 spouse-remain-beneficiary settled -',
      [SUCCESSOR, DEEMED],
    ],
    [
      'traditional',
      treatAsOwn,
      {},
      'S2 spouse-treat-as-own-transition settled -',
      ['treat-as-own-timing-gate-unverified'],
    ],
    [
      'traditional',
      { ...spouse, ...tenYears },
      {},
      'S3 spouse-ten-year-elected unsettled 2032',
      [AGREEMENT],
    ],
    [
      'roth',
      { ...spouse, ownerBirthYear: 1959 },
      { ownerDeathYear: 2034 },
      'K2 roth-edb-life-expectancy unsettled -',
      [SUCCESSOR, DEEMED, PROPOSED, ROTH],
    ],
  ])('%s, %j, %j: %s', (accountType, beneficiary, account, regime, disclosures) => {
    const answer = classify(accountType, beneficiary, account);
    if (answer.kind === 'refusal') throw new Error(answer.reason);
    const { row, classification, finalDeadlineYear = '-' } = answer;
    expect(`${row} ${answer.regime} ${classification} ${finalDeadlineYear}`).toBe(regime);
    expect(answer.disclosures).toEqual(disclosures);
    expect(answer.citations).toEqual(CITATIONS[row]);
    // This compares identity, not content. A row in which the owner had begun distributions must
    // pass afterRbd itself, since a copy with the same facts would be expected to lie before the
    // date.
    expect(answer.rbdComparison).toBe(account === afterRbd ? 'on-or-after-rbd' : 'before-rbd');
  });

  test("a child's schedule ends ten years after the 21st birthday", () => {
    // Born in 2005, the child turns 21 in 2026, and ten more years give 2036. Counting from the
    // death would give 2032.
    expect(classify('traditional', minor)).toMatchObject({
      minorMajorityYear: 2026,
      finalDeadlineYear: 2036,
    });
  });
});

describe('facts that settle no regime', () => {
  // An override of undefined takes a fact away, and a missing fact is told apart from a negative
  // one: soleBeneficiary false gives X4, undefined gives X5. A beneficiary born in 1955 is only
  // three years younger than the owner, which contradicts the category none. For an owner born in
  // 1959, the ages 73 and 75 lead to 2032 and 2034, and that doubt refuses a death in 2025, though
  // a death in 2034 is classified above.
  test.each<[AccountType, Beneficiary, Account, code: string, reason: string]>([
    [
      'traditional',
      {},
      { ownerDeathYear: 2019 },
      'X1 undefined',
      'ownerDeathYear 2019 is before 2020',
    ],
    ['traditional', {}, { beneficiary: undefined }, 'X1 undefined', 'beneficiary block is missing'],
    ['roth', {}, { beneficiary: undefined }, 'X5 needs-review', 'beneficiary block is required'],
    [
      'traditional',
      { beneficiaryClass: 'successor-beneficiary' },
      {},
      'X2 successor-beneficiary',
      'successor',
    ],
    [
      'roth',
      { beneficiaryClass: 'trust' },
      {},
      'X3 entity-beneficiary',
      "beneficiaryClass 'trust'",
    ],
    ['traditional', { soleBeneficiary: false }, {}, 'X4 multiple-beneficiaries', 'is false'],
    [
      'traditional',
      { soleBeneficiary: undefined },
      {},
      'X5 needs-review',
      'soleBeneficiary is required',
    ],
    [
      'traditional',
      { beneficiaryBirthYear: undefined },
      {},
      'X5 needs-review',
      'beneficiaryBirthYear is required',
    ],
    [
      'traditional',
      { beneficiaryBirthYear: 1955 },
      {},
      'X5 needs-review',
      "edbCategory 'none' is contradicted",
    ],
    ['roth', {}, afterRbd, 'X5 needs-review', 'contradictory for an inherited Roth account'],
    ['traditional', {}, afterRbd, 'X5 needs-review', 'decedentHadStartedRmds is true but every'],
    [
      'traditional',
      { ...bornIn1945, edbCategory: 'disabled', ...tenYears },
      afterRbd,
      'S3x needs-review',
      'applies only when death is before the RBD',
    ],
    [
      'traditional',
      { ...spouse, ownerBirthYear: undefined },
      {},
      'X5 needs-review',
      'ownerBirthYear is required for a spouse',
    ],
    [
      'roth',
      { ...spouse, ownerBirthYear: 1959 },
      { ownerDeathYear: 2025 },
      'X5 needs-review',
      '(2032 vs 2034)',
    ],
    [
      'traditional',
      { ...treatAsOwn, spouseUnlimitedWithdrawalRight: undefined },
      {},
      'X5 needs-review',
      'requires spouseUnlimitedWithdrawalRight true',
    ],
    [
      'traditional',
      { ...treatAsOwn, treatAsOwnElectionYear: undefined },
      {},
      'X5 needs-review',
      'requires treatAsOwnElectionYear',
    ],
    [
      'traditional',
      { edbCategory: undefined },
      {},
      'X5 needs-review',
      "edbCategory 'undefined', election 'undefined'",
    ],
  ])('%s, %j, %j: %s', (accountType, beneficiary, account, code, reason) => {
    const answer = classify(accountType, beneficiary, account);
    if (answer.kind === 'regime') throw new Error(answer.regime);
    // Row X1 has no refusal code, so the word undefined is part of the expected text.
    expect(`${answer.row} ${inheritedIraRefusalCode(answer)}`).toBe(code);
    expect(answer.reason).toContain(reason);
  });

  test('the plan of an employer is refused whatever else is known', () => {
    // A death in 2019 puts a traditional IRA in row X1. The X5 expected here shows that the kind
    // of account is judged before the year of death.
    const inherited = inheritedIra({}, { ownerDeathYear: 2019 });
    expect(
      classifyInheritedRegime({ accountType: 'roth', accountKind: 'employer', inherited }),
    ).toMatchObject({ refusal: 'unsupported', row: 'X5' });
  });
});

describe('an account that an estate or a trust inherited', () => {
  const trust: Beneficiary = { beneficiaryClass: 'trust' };
  const verified: Account = {
    ownerDeathDate: '2022-03-01',
    verifiedNonDesignatedRegime: {
      classification: 'non-designated-beneficiary',
      schedule: 'five-year',
      provenance: { source: 'Attorney letter', asOf: '2026-01-05' },
    },
  };

  test('follows the five-year rule that was verified', () => {
    // Row X3 is a refusal for a trust without verified facts. With them it yields a regime that
    // ends in 2027, five years after the death in 2022.
    expect(classify('traditional', trust, verified)).toEqual({
      kind: 'regime',
      regime: 'non-designated-five-year',
      row: 'X3',
      classification: 'settled',
      rbdComparison: 'before-rbd',
      citations: ['IRC §401(a)(9)(B)(ii)', 'Treas. Reg. §54.4974-1(e)'],
      disclosures: [],
      finalDeadlineYear: 2027,
    });
  });

  // Each change is laid over the verified facts. The first row keeps the death date of 2022 beside
  // the year 2019 and still reports the historical reason, so that check precedes the one for
  // contradictions. The five-year rule also presupposes a death before required distributions had
  // to begin, which afterRbd denies.
  test.each<[Beneficiary, Account, string]>([
    [
      trust,
      { ownerDeathYear: 2019 },
      'Historical five-year suspension facts before 2020 are not modeled',
    ],
    [{}, {}, 'Five-year facts contradict inherited beneficiary, death year, or RBD facts'],
    [trust, afterRbd, 'Five-year facts contradict inherited beneficiary, death year, or RBD facts'],
    [trust, { ownerDeathDate: undefined }, 'invalidOwnerDeathDate'],
  ])('%j, %j: %s', (beneficiary, account, reason) => {
    expect(classify('traditional', beneficiary, { ...verified, ...account })).toMatchObject({
      refusal: 'needs-review',
      row: 'X3',
      reason,
    });
  });
});
