import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'salary-growth-escalation';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const dana = id('p1');

export const salaryGrowthEscalation: ExampleEntry = {
  id: exampleId,
  title: 'Saving more with every raise',
  teaches:
    'Dana is 30 and gets raises of 3% a year on top of inflation. The savings rise at the same ' +
    'pace, so that the same share of every paycheck goes toward retiring at 55.',
  learnSlug: 'example-salary-growth-escalation',
  lookFor:
    'Set the yearly increase of the contributions to 0% and see how much less there is at 55.',
  build: buildSalaryGrowthEscalation,
};

function buildSalaryGrowthEscalation(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Salary growth & escalation',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'TX',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: dana,
          name: 'Dana',
          dob: '1996-01-01',
          sex: 'average',
          retirementAge: 55,
          longevity: { planningAge: 95, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('pretax-401k'),
        name: 'Pre-tax 401(k)',
        ownerPersonId: dana,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'employer',
        balance: 40_000,
        annualContribution: 10_000,
        contributionSchedule: [
          { annualAmount: 10_000, fromAge: null, toAge: 55, escalationPct: 3 },
        ],
      },
      {
        id: id('taxable-brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 7,
        type: 'taxable',
        balance: 30_000,
        costBasis: 25_000,
        annualContribution: 5_000,
        contributionSchedule: [{ annualAmount: 5_000, fromAge: null, toAge: 55, escalationPct: 3 }],
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: dana,
        annualGross: 80_000,
        endAge: null,
        realGrowthPct: 3,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: dana,
        piaMonthly: 2_400,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 45_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 400,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 150,
      },
    },
    assumptions: { recentAnnualMagi: 80_000 },
  });
}
