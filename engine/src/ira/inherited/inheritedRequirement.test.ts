/*
 * Runs sample beneficiaries and accounts through the real classifier and then through the
 * requirement of a single year, so both steps must agree for a case to pass. The tables of cases
 * shorten each result to a line of text, and `inWords` checks the amount while it does so. Unless
 * a case overrides them, the owner died in 2022 and the balance is 100,000. The last two tests
 * skip the classifier and call `annualEvidence` directly or pass a hand-made classification.
 */
import { describe, expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import { classifyInheritedRegime } from './inheritedRegime.ts';
import { CITATIONS, type InheritedRegimeClassification } from './inheritedRegimeMatrix.ts';
import {
  annualEvidence,
  type InheritedRequirementEvidence,
  inheritedRequirementForYear,
} from './inheritedRequirement.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

type Beneficiary = Parameters<typeof inheritedIra>[0];
type Account = Parameters<typeof inheritedIra>[1];

const BALANCE = 100_000;

/**
 * Takes overrides of the `inheritedIra` defaults and returns the evidence of one year. The regime
 * is derived rather than stated, so a change in the classification also shows up in these tests.
 */
function requirement(
  beneficiary: Beneficiary,
  account: Account,
  year: number,
  priorYearEndBalance = BALANCE,
  accountType: 'traditional' | 'roth' = 'traditional',
): InheritedRequirementEvidence {
  const inherited = inheritedIra(beneficiary, account);
  const classification = classifyInheritedRegime({
    accountType,
    accountKind: 'ira',
    inherited,
  });
  // A refused case fails with the refusal's own reason, and the type narrows to a classification.
  if (classification.kind === 'refusal') throw new Error(classification.reason);
  // The parameters are those of the tested year, not those of the year of death.
  const { pack } = packForYear(year);
  return inheritedRequirementForYear({
    pack,
    classification,
    inherited,
    year,
    priorYearEndBalance,
  });
}

/**
 * The requirement as a text, such as "none" or "annual-rmd beneficiary-fixed 41.9 waived". Also
 * checks its amount.
 */
function inWords(evidence: InheritedRequirementEvidence): string {
  const { kind, divisorArm, divisor, requiredAmount, limitation, noticeWaived } = evidence;
  // Amounts are checked against `BALANCE`, so evidence for another balance must not be passed in.
  // At a divisor of 20.2 the amount must be about 4,950.50.
  if (divisor !== undefined) expect(requiredAmount).toBeCloseTo(BALANCE / divisor, 6);
  else expect(requiredAmount).toBe(kind === 'final-sweep' ? BALANCE : 0);
  // `noticeWaived && 'waived'` yields undefined or false when nothing is waived, and the filter
  // drops both. Rounding the divisor to one decimal hides the floating-point remainders left by
  // subtracting years.
  return [kind, divisorArm, divisor?.toFixed(1), limitation, noticeWaived && 'waived']
    .filter((word) => word !== undefined && word !== false)
    .join(' ');
}

const disabled: Beneficiary = { edbCategory: 'disabled' };
/**
 * Born in 1955, so 73 in 2028 and 74 in 2029, the ages behind the 16.4 and 15.6 below.
 */
const spouse: Beneficiary = { edbCategory: 'surviving-spouse', beneficiaryBirthYear: 1955 };
const begun: Account = { decedentHadStartedRmds: true };
const TABLES = 'pre-2022-tables-not-carried';

// The Single Life Table gives 42.9 years at 43, 16.4 at 73, 15.6 at 74, 13.3 at 77, 8.1 at 85 and
// 7.1 at 87.
test.each<[why: string, Beneficiary, Account, year: number, answer: string]>([
  ['before the death', {}, {}, 2021, 'none'],
  ['within ten years', {}, {}, 2031, 'none'],
  ['the tenth year', {}, {}, 2032, 'final-sweep'],
  ['later, too', {}, {}, 2035, 'final-sweep'],

  [
    'annual amounts, excused',
    { ownerBirthYear: 1945 },
    begun,
    2024,
    'annual-rmd beneficiary-fixed 41.9 waived',
  ],
  ['annual amounts', { ownerBirthYear: 1945 }, begun, 2025, 'annual-rmd beneficiary-fixed 40.9'],
  ['their end', { ownerBirthYear: 1945 }, begun, 2032, 'final-sweep'],
  [
    'earlier tables',
    { ownerBirthYear: 1945 },
    { ...begun, ownerDeathYear: 2020 },
    2021,
    `annual-rmd ${TABLES} waived`,
  ],

  [
    'the first year of the tables',
    disabled,
    { ownerDeathYear: 2021 },
    2022,
    'annual-rmd beneficiary-fixed 43.8',
  ],
  ['a life', disabled, {}, 2023, 'annual-rmd beneficiary-fixed 42.9'],
  ['a life, ten years on', disabled, {}, 2033, 'annual-rmd beneficiary-fixed 32.9'],
  [
    'an owner with more years',
    { edbCategory: 'disabled', beneficiaryBirthYear: 1936, ownerBirthYear: 1945 },
    begun,
    2023,
    'annual-rmd owner-fixed 12.3',
  ],
  [
    'an owner with more years, who had not begun',
    { edbCategory: 'disabled', beneficiaryBirthYear: 1936, ownerBirthYear: 1955 },
    {},
    2023,
    'annual-rmd beneficiary-fixed 7.1',
  ],
  [
    'an owner with as many',
    { edbCategory: 'disabled', beneficiaryBirthYear: 1936, ownerBirthYear: 1937 },
    begun,
    2023,
    'annual-rmd beneficiary-fixed 7.1',
  ],
  [
    'no year left',
    { edbCategory: 'disabled', beneficiaryBirthYear: 1936, ownerBirthYear: 1937 },
    begun,
    2030,
    'final-sweep',
  ],

  // The owner, born in 1955, would have begun in 2028.
  [
    'a spouse who may wait',
    { ...spouse, ownerBirthYear: 1955 },
    { ownerDeathYear: 2025 },
    2027,
    'none',
  ],
  [
    'a spouse',
    { ...spouse, ownerBirthYear: 1955 },
    { ownerDeathYear: 2025 },
    2028,
    'annual-rmd spouse-redetermined 16.4',
  ],
  [
    'a spouse, a year on',
    { ...spouse, ownerBirthYear: 1955 },
    { ownerDeathYear: 2025 },
    2029,
    'annual-rmd spouse-redetermined 15.6',
  ],
  [
    'a spouse older than the owner',
    { ...spouse, beneficiaryBirthYear: 1936, ownerBirthYear: 1945 },
    begun,
    2023,
    'annual-rmd owner-fixed 12.3',
  ],
  [
    'a spouse about to own it',
    {
      ...spouse,
      election: 'treat-as-own',
      spouseUnlimitedWithdrawalRight: true,
      treatAsOwnElectionYear: 2024,
    },
    {},
    2023,
    'none treat-as-own-election-year-not-carried',
  ],
])('%s: %j, %j, %d: %s', (_, beneficiary, account, year, answer) => {
  // A fixed divisor falls by one a year: 42.9 in 2023 becomes 41.9 in 2024 and 32.9 in 2033. The
  // owner's starts from the age at death, so one born in 1945 has 13.3 at 77 and, less one, 12.3
  // in 2023, which beats the beneficiary's 7.1. For an owner born in 1937, 8.1 less one is also
  // 7.1, and the tie stays with the beneficiary. By 2030 only 0.1 is left, hence the sweep.
  expect(inWords(requirement(beneficiary, account, year))).toBe(answer);
});

// An owner born in 1944 reaches 80 in 2024. A spouse born in 1956 is 12 years younger and gets the
// joint table. One born in 1954 is 10 years younger by birth year, which leaves open whether the
// real gap exceeds ten years, unless the owner was born on 31 December, when it cannot.
describe("the owner's own distribution of the year of death", () => {
  const bornIn1944 = { ownerBirthYear: 1944 };
  const UNRESOLVED = 'joint-life-gap-unresolved-at-year-precision';
  const JOINT_LIFE_RULE = 'Treas. Reg. §1.401(a)(9)-5(c)(2)(i)';

  // At 80, the uniform table gives 20.2 years, and the joint one 21.6 with a spouse of 68.
  test.each<[Beneficiary, ownerDeathYear: number, answer: string, addedCitations: string[]]>([
    [{}, 2024, 'year-of-death-rmd uniform-lifetime 20.2', ['Treas. Reg. §1.408-8(e)(4)(i)']],
    [
      { ...spouse, beneficiaryBirthYear: 1956 },
      2024,
      'year-of-death-rmd joint-life 21.6',
      ['Treas. Reg. §1.408-8(e)(4)(i)', JOINT_LIFE_RULE],
    ],
    [
      { ...spouse, beneficiaryBirthYear: 1954 },
      2024,
      `year-of-death-rmd uniform-lifetime 20.2 ${UNRESOLVED}`,
      ['Treas. Reg. §1.408-8(e)(4)(i)', JOINT_LIFE_RULE],
    ],
    [
      { ...spouse, beneficiaryBirthYear: 1954, ownerBirthMonth: 12, ownerBirthDay: 31 },
      2024,
      'year-of-death-rmd uniform-lifetime 20.2',
      ['Treas. Reg. §1.408-8(e)(4)(i)'],
    ],
    [{ ownerYearOfDeathRmdSatisfied: true }, 2024, 'none', []],
    [{}, 2022, 'year-of-death-rmd uniform-lifetime 22.0', ['Treas. Reg. §1.408-8(e)(4)(i)']],
    [{}, 2021, `year-of-death-rmd ${TABLES}`, ['Treas. Reg. §1.401(a)(9)-9(f)(1)']],
    [{}, 2020, 'none', ['IRC §401(a)(9)(I) (CARES Act §2203)']],
  ])('%j, died %d: %s', (beneficiary, ownerDeathYear, answer, addedCitations) => {
    // The tested year is the death year itself, which is what leads to the year-of-death
    // calculation.
    const evidence = requirement(
      { ...bornIn1944, ...beneficiary },
      { ...begun, ownerDeathYear },
      ownerDeathYear,
    );
    expect(inWords(evidence)).toBe(answer);
    // Citations that come with the regime, ten-year or spouse, are filtered out, so that only
    // those added for the year of death are compared.
    const ofTheRegime = new Set<string>([...CITATIONS.R1, ...CITATIONS.S0]);
    expect(evidence.citations.filter((law) => !ofTheRegime.has(law))).toEqual(addedCitations);
  });

  test('is none where the owner had not begun', () => {
    // Without `begun` the death counts as before the RBD, so the owner leaves no distribution to
    // complete.
    expect(requirement({}, {}, 2022).kind).toBe('none');
  });
});

test.each<[Beneficiary, year: number, answer: string]>([
  [{ ...spouse, ownerBirthYear: 1955 }, 2027, 'none'],
  [{ ...spouse, ownerBirthYear: 1955 }, 2029, 'annual-rmd spouse-redetermined 15.6'],
  [disabled, 2033, 'annual-rmd beneficiary-fixed 32.9'],
])('a Roth account is paid out over the same lives: %j, %d: %s', (beneficiary, year, answer) => {
  // The spouse's wait still runs to 2028, a year that follows from the owner's birth in 1955.
  expect(inWords(requirement(beneficiary, {}, year, BALANCE, 'roth'))).toBe(answer);
});

test('an empty account owes nothing, whatever the divisor', () => {
  // The divisor is reported even for a zero balance, since it depends on the lives and not on the
  // money.
  expect(requirement(disabled, {}, 2023, 0)).toMatchObject({ requiredAmount: 0, divisor: 42.9 });
  // A negative balance is raised to 0 instead of giving a negative amount.
  expect(requirement({}, {}, 2032, -5)).toMatchObject({ kind: 'final-sweep', requiredAmount: 0 });
});

test('the last year of a life expectancy takes everything', () => {
  const last = {
    year: 2040,
    divisorArm: 'owner-fixed',
    priorYearEndBalance: 900,
    citations: [],
  } as const;
  // 900 / 1.5 = 600, so a divisor just above 1 still leaves something in the account.
  expect(annualEvidence({ ...last, divisor: 1.5 })).toMatchObject({
    kind: 'annual-rmd',
    requiredAmount: 600,
  });
  // At a divisor of exactly 1 the sweep carries neither divisor nor arm. A `noticeWaived` of false
  // is dropped as well; `toEqual` would reject it as an extra field.
  expect(annualEvidence({ ...last, divisor: 1, noticeWaived: false })).toEqual({
    year: 2040,
    kind: 'final-sweep',
    requiredAmount: 900,
    citations: ['Treas. Reg. §1.401(a)(9)-5(d)(1)'],
  });
  // A waiver that holds must survive the change from an annual amount to a sweep.
  expect(annualEvidence({ ...last, divisor: 1, noticeWaived: true }).noticeWaived).toBe(true);
});

test('a life expectancy needs a birth year', () => {
  const inherited = inheritedIra({ beneficiaryBirthYear: undefined });
  // The classifier refuses an individual without a birth year, so the classification is cast from
  // the one field that the error message needs. With no deadline and a year after the death, the
  // call reaches the life-expectancy step.
  const classification = { regime: 'edb-life-expectancy' } as InheritedRegimeClassification;
  const { pack } = packForYear(2024);
  expect(() =>
    inheritedRequirementForYear({
      pack,
      classification,
      inherited,
      year: 2024,
      priorYearEndBalance: BALANCE,
    }),
  ).toThrow("beneficiaryBirthYear is missing on a 'edb-life-expectancy' classification");
});
