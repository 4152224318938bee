/*
 * One plan carries the frugal budget, and a scenario stored inside it carries the comfortable one.
 * Everything else, from accounts to wages, is stated once and shared by both. The module constants
 * supply the ids, and the plan is built when the entry's build member is called.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'lean-fat-fire';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * The owner fields and both incomes use this constant, so they refer to the person declared in the
 * household.
 */
const jessie = id('p1');

export const leanFatFire: ExampleEntry = {
  id: exampleId,
  title: 'Retiring at 45, frugally or in comfort',
  teaches:
    'Jessie is 35 and wants to stop working at 45. The plan spends $45,000 a year, a frugal ' +
    'retirement known as Lean FIRE, and a scenario spends $80,000, a comfortable one known as ' +
    'Fat FIRE. FIRE is short for financial independence, retire early.',
  learnSlug: 'example-lean-fat-fire',
  lookFor: 'In Scenarios, compare how long the money lasts at $45,000 and at $80,000 a year.',
  build: buildLeanFatFire,
};

function buildLeanFatFire(): Plan {
  // The age 45 is set as the retirement age, the end of the brokerage contributions and the end of
  // the wages; change all three together. Social Security follows at 67, which leaves 22 years to
  // pay from savings. The brokerage account matters most at first, since withdrawals from
  // retirement accounts before 59 and a half are often penalised. The scenario patch names only
  // baseAnnual, raising it by 35,000 from 45,000 to 80,000. The texts of the entry and the
  // scenario's name repeat these amounts.
  return buildExamplePlan({
    exampleId,
    name: 'Lean vs Fat FIRE',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'TX',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: jessie,
          name: 'Jessie',
          dob: '1991-01-01',
          sex: 'average',
          retirementAge: 45,
          longevity: { planningAge: 95, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('pretax-401k'),
        name: 'Pre-tax 401(k)',
        ownerPersonId: jessie,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'employer',
        balance: 200_000,
        annualContribution: 23_000,
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: jessie,
        annualReturnPct: 7.5,
        type: 'roth',
        kind: 'ira',
        balance: 80_000,
        annualContribution: 7_000,
      },
      {
        id: id('taxable-brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 7,
        type: 'taxable',
        balance: 300_000,
        costBasis: 220_000,
        annualContribution: 20_000,
        contributionSchedule: [
          { annualAmount: 20_000, fromAge: null, toAge: 45, escalationPct: 0 },
        ],
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: jessie,
        annualGross: 135_000,
        endAge: 45,
        realGrowthPct: 3,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: jessie,
        piaMonthly: 2_800,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 45_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 500,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { recentAnnualMagi: 135_000 },
    scenarios: [
      {
        id: id('fat-fire'),
        name: 'Fat FIRE ($80,000 spending)',
        patch: { expenses: { baseAnnual: 80_000 } },
      },
    ],
  });
}
