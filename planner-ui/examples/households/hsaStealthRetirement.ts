/*
 * One entry and one build function describe a saver who stops working at 50 and has an HSA beside
 * a 401(k) and a brokerage account. The example id, the id helper and the person's id are module
 * constants shared by both. The plan is a single literal handed to buildExamplePlan when build is
 * called.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'hsa-stealth-retirement';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * This runs while the module loads, so it must stay below id and exampleId: a const cannot be read
 * before its own line has run.
 */
const chris = id('p1');

export const hsaStealthRetirement: ExampleEntry = {
  id: exampleId,
  title: 'A health savings account kept for retirement',
  teaches:
    'Chris pays into a health savings account (HSA) every year until 50 and leaves the money ' +
    'invested. No federal income tax is due on what goes in, on what it earns, or on what later ' +
    'pays for medical care, so the account works like one more retirement plan.',
  learnSlug: 'example-hsa-stealth-retirement',
  lookFor:
    'Follow the balance of the HSA through the years, then raise the yearly spending until the ' +
    'plan has to draw on it.',
  build: buildHsaStealthRetirement,
};

function buildHsaStealthRetirement(): Plan {
  // The age 50 appears as the retirement age, the last age of the HSA schedule and the end of the
  // wages, and the three have to move together. With an escalation of 2 percent, a contribution of
  // 4,400 is followed by one of 4,488. Social Security starts at 67, so the savings have to bridge
  // 17 years without wages. The recent income of 110,000 repeats the gross wage and should follow
  // it.
  return buildExamplePlan({
    exampleId,
    name: 'HSA stealth retirement',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'CA',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: chris,
          name: 'Chris',
          dob: '1986-01-01',
          sex: 'average',
          retirementAge: 50,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('hsa'),
        name: 'Stealth HSA',
        ownerPersonId: chris,
        annualReturnPct: 7.5,
        type: 'hsa',
        balance: 25_000,
        annualContribution: 4_400,
        contributionSchedule: [{ annualAmount: 4_400, fromAge: null, toAge: 50, escalationPct: 2 }],
      },
      {
        id: id('traditional-401k'),
        name: 'Employer 401(k)',
        ownerPersonId: chris,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'employer',
        balance: 180_000,
        annualContribution: 23_000,
      },
      {
        id: id('brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 7,
        type: 'taxable',
        balance: 100_000,
        costBasis: 75_000,
        annualContribution: 5_000,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: chris,
        annualGross: 110_000,
        endAge: 50,
        realGrowthPct: 3,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: chris,
        piaMonthly: 2_700,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 50_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 450,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 180,
      },
    },
    assumptions: { recentAnnualMagi: 110_000 },
  });
}
