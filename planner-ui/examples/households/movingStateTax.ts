/*
 * One plan contains a move between states, and two scenarios change only that move. The years are
 * offsets from the fixed example year, so the plan and its scenarios shift together. Calling the
 * entry's build member passes the literal, scenarios included, to buildExamplePlan.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'moving-state-tax';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const avery = id('p1');

export const movingStateTax: ExampleEntry = {
  id: exampleId,
  title: 'Moving to a state with an income tax',
  teaches:
    'Avery earns $100,000 a year as a consultant and lives in Florida, which has no income tax. ' +
    'In three years Avery moves to Kentucky, which has one. The move is in July, so that year is ' +
    'split between the two states.',
  learnSlug: 'example-moving-state-tax',
  lookFor:
    'Compare the state tax before, in and after the year of the move, then open Scenarios to see ' +
    'it without the move or with an earlier one.',
  build: buildMovingStateTax,
};

function buildMovingStateTax(): Plan {
  // The move starts in month 7, so six months of that year belong to each state; spread evenly,
  // 100,000 of income would be 50,000 for each. The consulting income has no end year and is not
  // tied to the retirement age of 62, which keeps income flowing after the move so that there is
  // something to tax. Both scenarios give the complete stateMoves list: an empty one stands for no
  // move, and the other brings the move forward from year +3 to +1. The starting state stays
  // Florida in both.
  return buildExamplePlan({
    exampleId,
    failureLabel: 'moving state tax',
    name: 'Moving in retirement (state tax)',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [{ fromYear: EXAMPLE_FIXED_YEAR + 3, fromMonth: 7, state: 'KY' }],
      capitalLossCarryforward: 0,
      people: [
        {
          id: avery,
          name: 'Avery',
          dob: '1966-01-01',
          sex: 'average',
          retirementAge: 62,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Cash',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 150_000,
        annualContribution: 0,
      },
      {
        id: id('brokerage'),
        name: 'Brokerage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 600_000,
        costBasis: 400_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'recurring',
        id: id('consulting'),
        label: 'Consulting',
        annualAmount: 100_000,
        startYear: EXAMPLE_FIXED_YEAR,
        endYear: null,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      },
    ],
    expenses: {
      baseAnnual: 65_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 700,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 0,
      },
    },
    assumptions: {
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5,
      recentAnnualMagi: 95_000,
      heirTaxRatePct: 22,
    },
    scenarios: [
      {
        id: id('stay-fl'),
        name: 'Stay in Florida',
        patch: { household: { stateMoves: [] } },
      },
      {
        id: id('move-ky'),
        name: 'Move to Kentucky sooner',
        patch: {
          household: {
            stateMoves: [{ fromYear: EXAMPLE_FIXED_YEAR + 1, fromMonth: 7, state: 'KY' }],
          },
        },
      },
    ],
  });
}
