/*
 * Supplies a household that saves hard for about ten years and then lets the money grow untouched
 * until retirement. The exported entry pairs the texts with the builder, and build passes the
 * whole data set to buildExamplePlan. The ages 30, 40 and 60 appear both in the texts and in the
 * data, so they have to be changed together.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'coast-fire';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const morgan = id('p1');

export const coastFire: ExampleEntry = {
  id: exampleId,
  title: 'Save early, then coast',
  teaches:
    'Morgan is 30 and saves for retirement only until 40. After that, the job pays for daily ' +
    'life and the savings are left alone to grow until 60. This is known as Coast FIRE; FIRE is ' +
    'short for financial independence, retire early.',
  learnSlug: 'example-coast-fire',
  lookFor:
    'See how much the two accounts still grow between 40 and 60, when no new money goes into them.',
  build: buildCoastFire,
};

/**
 * The saving phase sits in contributionSchedule, 25,000 a year from 30 to 40 with no escalation,
 * and the plain annualContribution stays 0 so that nothing is added outside that window. Wages run
 * on past 40 with a null endAge, which is what makes coasting possible: pay covers the spending of
 * 50,000. At 7.5% a year, a dollar in the accounts at 40 grows to about 4.25 dollars by 60.
 * Savings must then carry the seven years until Social Security starts at 67.
 */
function buildCoastFire(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Coast FIRE',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'CO',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: morgan,
          name: 'Morgan',
          dob: '1996-01-01',
          sex: 'average',
          retirementAge: 60,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('ira'),
        name: 'Traditional IRA',
        ownerPersonId: morgan,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'ira',
        balance: 150_000,
        annualContribution: 0,
        contributionSchedule: [{ annualAmount: 25_000, fromAge: 30, toAge: 40, escalationPct: 0 }],
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: morgan,
        annualReturnPct: 7.5,
        type: 'roth',
        kind: 'ira',
        balance: 50_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: morgan,
        annualGross: 90_000,
        endAge: null,
        realGrowthPct: 2,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: morgan,
        piaMonthly: 2_500,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 50_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 400,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 150,
      },
    },
    assumptions: { recentAnnualMagi: 90_000 },
  });
}
