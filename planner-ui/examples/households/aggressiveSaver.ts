/*
 * Defines one library example, a single saver who stops work at 45. The entry holds the texts and
 * passes on `buildAggressiveSaver`, which writes out the household anew on each call and leaves it
 * to `buildExamplePlan` to make a plan from it. The id constants tie the parts together: accounts
 * and incomes point to Taylor through the same string.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'aggressive-saver';
/**
 * Gives each record an id that starts with the example's own, which the tests require. A suffix
 * belongs to one record only.
 */
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const taylor = id('p1');

export const aggressiveSaver: ExampleEntry = {
  id: exampleId,
  title: 'Saving hard to retire at 45',
  teaches:
    'Taylor is 30, earns $120,000 a year and lives on $45,000. Most of the rest is saved, and ' +
    'the plan shows whether 15 years of that can pay for 50 years of retirement.',
  learnSlug: 'example-aggressive-saver',
  lookFor:
    'Find the year in which 3.5% of the savings would cover a year of spending: by that rule of ' +
    'thumb, work is a choice from then on.',
  build: buildAggressiveSaver,
};

/**
 * The figures have to agree with the texts above, which repeat 30, 45, $120,000 and $45,000 in
 * plain words. Taylor first puts away 23,000 + 7,000 + 30,000 = 60,000 a year; the brokerage's
 * share comes from its schedule, while its `annualContribution` is 0. At 3.5%, spending of 45,000
 * needs about 1,286,000 in savings before inflation, which is the point that `lookFor` asks
 * readers to find.
 */
function buildAggressiveSaver(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Aggressive saver to early retirement',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'WA',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: taylor,
          name: 'Taylor',
          dob: '1996-01-01',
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
        ownerPersonId: taylor,
        annualReturnPct: 8,
        type: 'traditional',
        kind: 'employer',
        balance: 100_000,
        annualContribution: 23_000,
        employerMatch: { matchPct: 100, capPctOfPay: 5 },
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: taylor,
        annualReturnPct: 8,
        type: 'roth',
        kind: 'ira',
        balance: 50_000,
        annualContribution: 7_000,
      },
      {
        id: id('taxable-brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 8,
        type: 'taxable',
        balance: 150_000,
        costBasis: 120_000,
        annualContribution: 0,
        contributionSchedule: [{ annualAmount: 30_000, fromAge: 30, toAge: 45, escalationPct: 5 }],
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: taylor,
        annualGross: 120_000,
        endAge: null,
        realGrowthPct: 5,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: taylor,
        piaMonthly: 3_000,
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
    assumptions: { recentAnnualMagi: 120_000, safeWithdrawalRatePct: 3.5 },
  });
}
