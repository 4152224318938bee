/*
 * Supplies a household at the start of its working life, with small balances, a matched 401(k) and
 * decades to grow. The exported entry pairs the texts with the builder, and build passes the data
 * to buildExamplePlan. The texts describe the match, the starting age and the retirement age in
 * words, so the figures in the builder must stay in line with them.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'early-career-match';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const alex = id('p1');

export const earlyCareerMatch: ExampleEntry = {
  id: exampleId,
  title: 'Starting to save at 25',
  teaches:
    'Alex is 25 and has little saved so far. Part of each paycheck goes into a 401(k), the ' +
    'retirement plan at work, and the employer adds a dollar for every dollar, up to 4% of pay. ' +
    'With 35 years to grow, even small amounts count.',
  learnSlug: 'example-early-career-match',
  lookFor: "Take the employer's match away and see how much less there is at 60.",
  build: buildEarlyCareerMatch,
};

/**
 * The employer matches 100% up to 4% of pay: 4% of 65,000 is 2,600, and the contribution of 6,000
 * is well above it, so the first year brings the full match. A contribution of 6,000 covers the
 * cap until pay passes 150,000. With 3,000 for the Roth IRA, the first year adds 11,600 in all.
 * The recent MAGI of 65,000 repeats the gross wage and should move with it. Work ends at 60 and
 * Social Security starts at 67, so savings alone carry the seven years between.
 */
function buildEarlyCareerMatch(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Just getting started',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'CA',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: alex,
          name: 'Alex',
          dob: '2001-01-01',
          sex: 'average',
          retirementAge: 60,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('savings'),
        name: 'Emergency Fund',
        ownerPersonId: null,
        annualReturnPct: 3,
        type: 'cash',
        balance: 10_000,
        annualContribution: 0,
      },
      {
        id: id('traditional-401k'),
        name: 'Employer 401(k)',
        ownerPersonId: alex,
        annualReturnPct: 7,
        type: 'traditional',
        kind: 'employer',
        balance: 5_000,
        annualContribution: 6_000,
        employerMatch: { matchPct: 100, capPctOfPay: 4 },
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: alex,
        annualReturnPct: 7,
        type: 'roth',
        kind: 'ira',
        balance: 2_000,
        annualContribution: 3_000,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: alex,
        annualGross: 65_000,
        endAge: null,
        realGrowthPct: 3,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: alex,
        piaMonthly: 2_000,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 45_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 350,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 150,
      },
    },
    assumptions: { recentAnnualMagi: 65_000 },
  });
}
