import { createEmptyPlan } from '../../model/emptyPlan.ts';
import { parsePlan } from '../../model/parsePlan.ts';
import type { Plan } from '../../model/planSchema.ts';

interface RetiredPerson {
  readonly id: string;
  readonly dob: string;
  readonly sex: 'female' | 'male';
  readonly planningAge: number;
  readonly ira: number;
  readonly piaMonthly: number;
  readonly claimAge: number;
}

interface RetiredHousehold {
  readonly state: string;
  readonly people: readonly RetiredPerson[];
  readonly brokerage: { readonly balance: number; readonly costBasis: number };
  readonly spending: number;
  readonly pastIncome: number;
}

/**
 * Households who live on their savings from 2026 on and could convert much of them: each person has
 * a Roth IRA, and a traditional IRA whose subtype the plan states.
 */
export const RETIRED_HOUSEHOLDS = {
  /** Has six years to convert before Social Security begins. */
  single: retired({
    state: 'TX',
    people: [
      {
        id: 'ann',
        dob: '1963-03-10',
        sex: 'female',
        planningAge: 91,
        ira: 800_000,
        piaMonthly: 2_400,
        claimAge: 69,
      },
    ],
    brokerage: { balance: 250_000, costBasis: 180_000 },
    spending: 55_000,
    pastIncome: 40_000,
  }),
  /** One of the two outlives the other by years. */
  couple: retired({
    state: 'FL',
    people: [
      {
        id: 'ben',
        dob: '1962-06-20',
        sex: 'male',
        planningAge: 87,
        ira: 1_100_000,
        piaMonthly: 2_900,
        claimAge: 69,
      },
      {
        id: 'cleo',
        dob: '1964-09-05',
        sex: 'female',
        planningAge: 92,
        ira: 500_000,
        piaMonthly: 1_600,
        claimAge: 67,
      },
    ],
    brokerage: { balance: 450_000, costBasis: 300_000 },
    spending: 90_000,
    pastIncome: 90_000,
  }),
  /** Pays Medicare's surcharges in most years, even without conversions. */
  wealthy: retired({
    state: 'FL',
    people: [
      {
        id: 'dan',
        dob: '1957-04-12',
        sex: 'male',
        planningAge: 93,
        ira: 2_400_000,
        piaMonthly: 3_500,
        claimAge: 70,
      },
    ],
    brokerage: { balance: 700_000, costBasis: 500_000 },
    spending: 100_000,
    pastIncome: 120_000,
  }),
};

function retired({ state, people, brokerage, spending, pastIncome }: RetiredHousehold): Plan {
  const blank = createEmptyPlan({
    name: 'Retired',
    newId: () => 'retired',
    now: () => new Date(0),
  });
  const parse = parsePlan({
    ...blank,
    household: {
      ...blank.household,
      state,
      filingStatus: people.length > 1 ? 'marriedFilingJointly' : 'single',
      people: people.map(({ id, dob, sex, planningAge }) => ({
        id,
        name: id,
        dob,
        sex,
        retirementAge: 60,
        longevity: { planningAge, source: 'manual' },
      })),
    },
    accounts: [
      {
        ...accountOf('brokerage', people.length > 1 ? null : (people[0]?.id ?? null)),
        type: 'taxable',
        ...brokerage,
      },
      ...people.flatMap(({ id, ira }) => [
        { ...accountOf(`${id}-ira`, id), type: 'traditional', kind: 'ira', balance: ira },
        { ...accountOf(`${id}-roth`, id), type: 'roth', kind: 'ira', balance: 20_000 },
      ]),
    ],
    incomes: people.map(({ id, piaMonthly, claimAge }) => ({
      type: 'socialSecurity',
      id: `${id}-benefit`,
      personId: id,
      piaMonthly,
      earnings: null,
      claimAge: { years: claimAge, months: 0 },
    })),
    expenses: { ...blank.expenses, baseAnnual: spending, survivorSpendingPct: 80 },
    assumptions: {
      ...blank.assumptions,
      healthcareExtraInflationPct: 0,
      historicalAnnualMagiByYear: { '2024': pastIncome, '2025': pastIncome },
    },
    retirementActionEligibilityFacts: {
      iraClassifications: people.map(({ id }) => ({
        evidenceId: `${id}-classification`,
        provenance: { source: 'manual' },
        sourceAccountId: `${id}-ira`,
        subtype: 'traditional',
      })),
      sepSimpleActivities: [],
      deductibleIraContributions: [],
    },
  });
  if (!parse.ok) throw new Error(parse.issues.join('\n'));
  return parse.plan;
}

function accountOf(id: string, ownerPersonId: string | null) {
  return { id, name: id, ownerPersonId, annualReturnPct: null, annualContribution: 0 };
}
