/*
 * Builds three retired households as full plans for tests of the optimizer. Each is given by its
 * finances and one or two members, and a shared builder expands these into people, accounts,
 * benefits and expenses. The ids of accounts and benefits are derived from the member's id, which
 * ties the parts of a plan together.
 */
import type { Plan } from '../../model/planSchema.ts';
import { householdPlan } from '../../projection/simulate/testing/projected.ts';

interface Member {
  /**
   * Must be unique within the household: `ann` yields `ann-ira`, `ann-roth`, `ann-benefit` and
   * `ann-ira-kind`. It serves as the name too.
   */
  readonly id: string;
  readonly dob: string;
  readonly sex: 'male' | 'female';
  readonly planningAge: number;
  /**
   * The balance of the traditional IRA alone. Each member also gets a Roth IRA of 20,000.
   */
  readonly ira: number;
  /** The benefit a month at full retirement age, and the age of the claim. */
  readonly pia: number;
  /**
   * In whole years; the months are set to 0.
   */
  readonly claimAge: number;
}

interface Finances {
  readonly state: string;
  readonly brokerage: number;
  /**
   * What the brokerage holds beyond this is gain not yet taxed: 250,000 - 180,000 = 70,000 for the
   * first household.
   */
  readonly costBasis: number;
  readonly spending: number;
  /**
   * Entered for both 2024 and 2025, since Medicare's surcharge looks two years back: a projection
   * from 2026 needs them for its first two years.
   */
  readonly pastMagi: number;
}

/** Single, with seven years to convert in before Social Security begins. */
export const HOUSEHOLD_A = retired(
  { state: 'TX', brokerage: 250_000, costBasis: 180_000, spending: 55_000, pastMagi: 40_000 },
  {
    id: 'ann',
    dob: '1963-03-10',
    sex: 'female',
    planningAge: 91,
    ira: 800_000,
    pia: 2_400,
    claimAge: 69,
  },
);

/** A couple of whom one is left alone for years. */
export const HOUSEHOLD_B = retired(
  { state: 'FL', brokerage: 450_000, costBasis: 300_000, spending: 90_000, pastMagi: 90_000 },
  {
    id: 'ben',
    dob: '1962-06-20',
    sex: 'male',
    planningAge: 87,
    ira: 1_100_000,
    pia: 2_900,
    claimAge: 69,
  },
  {
    id: 'cleo',
    dob: '1964-09-05',
    sex: 'female',
    planningAge: 92,
    ira: 500_000,
    pia: 1_600,
    claimAge: 67,
  },
);

/** Single, wealthy, and among the tiers of Medicare's surcharge in every year. */
export const HOUSEHOLD_C = retired(
  { state: 'FL', brokerage: 700_000, costBasis: 500_000, spending: 100_000, pastMagi: 120_000 },
  {
    id: 'dan',
    dob: '1957-04-12',
    sex: 'male',
    planningAge: 93,
    ira: 2_400_000,
    pia: 3_500,
    claimAge: 70,
  },
);

/**
 * The constants above call this while the module loads, which works because a function declaration
 * is hoisted. As an arrow function in a `const` it would throw there. The type of `members`
 * demands at least one, so `members[0]` exists. More than one member means a joint return and a
 * brokerage account without a single owner.
 */
function retired(
  { state, brokerage, costBasis, spending, pastMagi }: Finances,
  ...members: readonly [Member, ...Member[]]
): Plan {
  // Spread into every account, and equal to the plan's default return, so all money grows at the
  // same rate.
  const returns = { annualReturnPct: 5.5 };
  // Shared by the classifications at the end. Those name the traditional accounts by id, so their
  // `sourceAccountId` must follow the same pattern as the accounts.
  const provenance = { source: 'manual' };
  return householdPlan({
    household: {
      filingStatus: members.length > 1 ? 'marriedFilingJointly' : 'single',
      state,
      people: members.map(({ id, dob, sex, planningAge }) => ({
        id,
        name: id,
        dob,
        sex,
        retirementAge: 60,
        longevity: { planningAge, source: 'manual' },
      })),
    },
    accounts: [
      ...members.flatMap(({ id, ira }) => [
        {
          ...returns,
          id: `${id}-ira`,
          type: 'traditional',
          kind: 'ira',
          ownerPersonId: id,
          balance: ira,
          annualContribution: 0,
        },
        {
          ...returns,
          id: `${id}-roth`,
          type: 'roth',
          kind: 'ira',
          ownerPersonId: id,
          balance: 20_000,
          annualContribution: 0,
        },
      ]),
      {
        ...returns,
        id: 'brokerage',
        type: 'taxable',
        ownerPersonId: members.length > 1 ? null : members[0].id,
        balance: brokerage,
        costBasis,
        annualContribution: 0,
      },
    ],
    incomes: members.map(({ id, pia, claimAge }) => ({
      type: 'socialSecurity',
      id: `${id}-benefit`,
      personId: id,
      piaMonthly: pia,
      earnings: null,
      claimAge: { years: claimAge, months: 0 },
    })),
    expenses: { baseAnnual: spending, survivorSpendingPct: 80 },
    assumptions: {
      inflationPct: 2.5,
      defaultReturnPct: 5.5,
      historicalAnnualMagiByYear: { 2024: pastMagi, 2025: pastMagi },
    },
    retirementActionEligibilityFacts: {
      iraClassifications: members.map(({ id }) => ({
        evidenceId: `${id}-ira-kind`,
        provenance,
        sourceAccountId: `${id}-ira`,
        subtype: 'traditional',
      })),
      sepSimpleActivities: [],
      deductibleIraContributions: [],
    },
  });
}
