/*
 * Checks which combinations of facts about an inherited account are accepted and where the others
 * are refused. The samples `child`, `spouse` and `estate` are valid beneficiaries, and `death`
 * holds the least that an account must state. Rows add or change a few facts, and `refusedAt`
 * turns the result into a list of paths. An empty list means that the account was accepted. The
 * groups follow the rules: the beneficiary alone, the beneficiary against the death, and what was
 * recorded afterwards.
 */
import { describe, expect, it } from 'vitest';
import { inheritedAccountSchema } from './inheritedAccount.ts';

/**
 * Shared by the samples, since a beneficiary and each observed record must say where their facts
 * come from.
 */
const provenance = { source: 'Custodian', asOf: '2023-01-31' };

/**
 * Holds the three facts that a designated individual must have. Without them, each row built on it
 * would report further issues beside the one it is about.
 */
const child = {
  beneficiaryClass: 'designated-individual',
  edbCategory: 'none',
  beneficiaryBirthYear: 1980,
  soleBeneficiary: true,
  provenance,
};
/**
 * Remains the sole beneficiary through `child`, which the election to treat the account as one's
 * own requires.
 */
const spouse = { ...child, edbCategory: 'surviving-spouse', beneficiaryBirthYear: 1952 };
/**
 * An estate needs neither a birth year, a category nor a statement on being the sole beneficiary.
 */
const estate = { beneficiaryClass: 'estate', provenance };

/**
 * The required distributions had not started, so rows about the opposite case must override that.
 */
const death = { ownerDeathYear: 2022, decedentHadStartedRmds: false };

/** The members at which an inherited account is refused, in the order of the issues. */
function refusedAt(inherited: object): string[] {
  // The row is spread last and can replace the facts of the death.
  const { error } = inheritedAccountSchema.safeParse({ ...death, ...inherited });
  // Dropping the `beneficiary.` prefix keeps the rows short. A successful parse has no error and
  // gives an empty list. The order of the issues is kept, so these tests also fix the order in
  // which the rules run.
  return (error?.issues ?? []).map(({ path }) => path.join('.').replace('beneficiary.', ''));
}

it('may be known by the death alone', () => {
  // The unknown member `stray` is dropped without an issue: unlike the state tax facts, this
  // record is not strict.
  expect(inheritedAccountSchema.parse({ ...death, stray: 1 })).toEqual(death);
});

it('keeps all that is known of it, in its order', () => {
  // Besides filling in many members, this account must satisfy the rules between them: the
  // distributions had started, so the year-of-death fact is allowed; the spouse elects in 2024,
  // after the death in 2022; and the owner's birthday, December 31, 1948, is a real date.
  const inherited = {
    decedentId: 'pat',
    ownerDeathYear: 2022,
    decedentHadStartedRmds: true,
    beneficiary: {
      beneficiaryClass: 'designated-individual',
      edbCategory: 'surviving-spouse',
      beneficiaryBirthYear: 1952,
      soleBeneficiary: true,
      election: 'treat-as-own',
      treatAsOwnElectionYear: 2024,
      spouseUnlimitedWithdrawalRight: true,
      ownerBirthYear: 1948,
      ownerBirthMonth: 12,
      ownerBirthDay: 31,
      ownerYearOfDeathRmdSatisfied: false,
      roth5YearStartYear: 2010,
      provenance,
      spousalElectionFacts: { provenance },
    },
    ownerDeathDate: '2022-05-01',
    annualDistributionHistory: [
      {
        taxYear: 2022,
        requiredAmount: 900,
        distributedAmount: 900,
        remainingBenefitAtYearEnd: 20_000,
        observedAsOfDate: '2023-01-31',
        legalDistributionDeadline: '2022-12-31',
        provenance,
      },
    ],
    completedDeadlineObservation: {
      taxYear: 2022,
      openingBenefit: 20_900,
      distributedByDeadline: 900,
      legalDistributionDeadline: '2022-12-31',
      observedAsOfDate: '2023-01-31',
      provenance,
    },
  };
  // Only the outermost members change places; the beneficiary and the history rows stay as
  // written.
  const shuffled = Object.fromEntries(Object.entries(inherited).reverse());
  // Text is compared because equality of objects ignores the order of members.
  expect(JSON.stringify(inheritedAccountSchema.parse(shuffled))).toBe(JSON.stringify(inherited));
});

// Some rows come in pairs around a limit. February 29 exists in 1948 but not in 1950. A
// beneficiary born in 1980 passes as not more than 10 years younger than an owner born in 1970,
// but not than one born in 1969. The estate that treats the account as its own breaks two rules at
// once, as it is neither a spouse nor stated to be the sole beneficiary.
describe('the facts of a beneficiary', () => {
  it.each<[given: object, refused: string[]]>([
    [child, []],
    [
      { beneficiaryClass: 'designated-individual', provenance },
      ['beneficiaryBirthYear', 'edbCategory', 'soleBeneficiary'],
    ],
    [{ ...estate, edbCategory: 'none' }, []],
    [{ ...estate, edbCategory: 'disabled' }, ['edbCategory']],

    [{ ...child, ownerBirthMonth: 7 }, []],
    [{ ...child, ownerBirthYear: 1950, ownerBirthDay: 1 }, ['ownerBirthMonth']],
    [{ ...child, ownerBirthMonth: 7, ownerBirthDay: 1 }, ['ownerBirthYear']],
    [{ ...child, ownerBirthYear: 1948, ownerBirthMonth: 2, ownerBirthDay: 29 }, []],
    [{ ...child, ownerBirthYear: 1950, ownerBirthMonth: 2, ownerBirthDay: 29 }, ['ownerBirthDay']],

    [{ ...spouse, election: 'treat-as-own' }, []],
    [{ ...child, election: 'remain-beneficiary' }, ['election']],
    [{ ...estate, election: 'treat-as-own' }, ['election', 'soleBeneficiary']],
    [
      { ...spouse, election: 'treat-as-own', spouseUnlimitedWithdrawalRight: false },
      ['spouseUnlimitedWithdrawalRight'],
    ],
    [{ ...child, election: 'ten-year-election' }, ['election']],
    [{ ...estate, election: 'ten-year-election' }, []],

    [{ ...spouse, spousalElectionFacts: { provenance } }, []],
    [
      {
        ...child,
        spousalElectionFacts: { provenance, nonRolloverContributionYears: [2023, 2023] },
      },
      ['spousalElectionFacts', 'spousalElectionFacts.nonRolloverContributionYears'],
    ],

    [{ ...child, edbCategory: 'not-more-than-10-years-younger', ownerBirthYear: 1970 }, []],
    [
      { ...child, edbCategory: 'not-more-than-10-years-younger', ownerBirthYear: 1969 },
      ['edbCategory'],
    ],
  ])('%j: refused at %j', (beneficiary, refused) => {
    expect(refusedAt({ beneficiary })).toEqual(refused);
  });

  // With a death in 2022, a minor child may be born in 2001 but not in 2000, and an election in
  // 2022 passes while 2021 does not. The estate with a birth year of 2023 is accepted because that
  // rule looks only at designated individuals. `ownerYearOfDeathRmdSatisfied: false` is refused
  // since giving the fact at all presumes that distributions had started.
  it.each<[given: object, refused: string[]]>([
    [{ beneficiary: { ...spouse, election: 'treat-as-own', treatAsOwnElectionYear: 2022 } }, []],
    [
      { beneficiary: { ...spouse, election: 'treat-as-own', treatAsOwnElectionYear: 2021 } },
      ['treatAsOwnElectionYear'],
    ],
    [{ beneficiary: { ...spouse, treatAsOwnElectionYear: 2023 } }, ['treatAsOwnElectionYear']],
    [{ beneficiary: { ...child, ownerBirthYear: 2023 } }, ['ownerBirthYear']],
    [{ beneficiary: { ...child, beneficiaryBirthYear: 2022 } }, []],
    [{ beneficiary: { ...child, beneficiaryBirthYear: 2023 } }, ['beneficiaryBirthYear']],
    [{ beneficiary: { ...estate, beneficiaryBirthYear: 2023 } }, []],
    [{ beneficiary: { ...child, edbCategory: 'minor-child', beneficiaryBirthYear: 2001 } }, []],
    [
      { beneficiary: { ...child, edbCategory: 'minor-child', beneficiaryBirthYear: 2000 } },
      ['edbCategory'],
    ],
    [
      { beneficiary: { ...child, ownerYearOfDeathRmdSatisfied: false } },
      ['ownerYearOfDeathRmdSatisfied'],
    ],
    [
      {
        decedentHadStartedRmds: true,
        beneficiary: {
          ...spouse,
          ownerYearOfDeathRmdSatisfied: true,
          election: 'ten-year-election',
        },
      },
      ['election'],
    ],
  ])('must fit the death: %j is refused at %j', (inherited, refused) => {
    expect(refusedAt(inherited)).toEqual(refused);
  });
});

describe('what was observed after the death', () => {
  // Makes one row for each year, in the order given, so a row of the table can state repeats and
  // wrong orders as plain numbers. The amounts are zero as they play no part in these rules.
  const history = (...years: number[]) => ({
    annualDistributionHistory: years.map((taxYear) => ({
      taxYear,
      requiredAmount: 0,
      distributedAmount: 0,
      provenance,
    })),
  });
  // Valid in itself; what it requires of the account around it is what the rows vary.
  const regime = {
    verifiedNonDesignatedRegime: {
      classification: 'non-designated-beneficiary',
      schedule: 'five-year',
      provenance,
    },
  };

  // The years 2021, 2023, 2022, 2022 break three rules in turn: 2022 is repeated, the third row
  // falls below the second, and the first precedes the death. The last row gets three issues at
  // one path: no beneficiary is given, distributions had started, and the date of death is
  // missing. A gap between years, as from 2022 to 2024, is fine.
  it.each<[given: object, refused: string[]]>([
    [{ ownerDeathDate: '2022-13-40' }, []],
    [{ ownerDeathDate: '2021-12-31' }, ['ownerDeathDate']],
    [history(2022, 2024), []],
    [
      history(2021, 2023, 2022, 2022),
      [
        'annualDistributionHistory',
        'annualDistributionHistory.2.taxYear',
        'annualDistributionHistory.0.taxYear',
      ],
    ],
    [{ ...regime, ownerDeathDate: '2022-05-01', beneficiary: estate }, []],
    [
      { ...regime, decedentHadStartedRmds: true },
      ['verifiedNonDesignatedRegime', 'verifiedNonDesignatedRegime', 'verifiedNonDesignatedRegime'],
    ],
  ])('%j: refused at %j', (inherited, refused) => {
    expect(refusedAt(inherited)).toEqual(refused);
  });
});
