/*
 * One plan combines a large traditional IRA with Social Security and yearly gifts to charity, so
 * that several sources of income add up in the same years. The accounts and the income refer to
 * one person through a shared id constant. The plan is built when the entry's build member is
 * called.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'rmd-irmaa';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const dana = id('p1');

export const rmdIrmaa: ExampleEntry = {
  id: exampleId,
  title: 'Large IRA, large required withdrawals',
  teaches:
    'Dana is 73, the age from which the law requires yearly withdrawals from a traditional IRA. ' +
    'With $1,850,000 in it, they can raise income so far that Medicare costs more, through a ' +
    'surcharge called IRMAA. Gifts to charity straight from the IRA keep that income lower.',
  learnSlug: 'example-rmd-irmaa',
  lookFor:
    'Compare the Medicare costs of a year with the income of two years before, which decides the ' +
    'surcharge.',
  build: buildRmdIrmaa,
};

function buildRmdIrmaa(): Plan {
  // Under the federal table, the divisor at 73 is 26.5, so a balance of 1,850,000 requires about
  // 69,800 in the first year. Gifts of 15,000 from the IRA count towards that and leave about
  // 54,800 as income. The Social Security amount is the one due at full retirement age, 66 for
  // this birth year; waiting until 70 adds 32 percent, from 3,200 to 4,224 a month. The premium
  // before 65 is zero and the credit is off because Dana is already past that age.
  return buildExamplePlan({
    exampleId,
    failureLabel: 'rmd irmaa',
    name: 'High balances: RMDs & IRMAA',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: dana,
          name: 'Dana',
          dob: '1953-01-01',
          sex: 'female',
          retirementAge: 65,
          longevity: { planningAge: 95, source: 'manual' },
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
        balance: 50_000,
        annualContribution: 0,
      },
      {
        id: id('ira'),
        name: 'Traditional IRA',
        ownerPersonId: dana,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 1_850_000,
        annualContribution: 0,
      },
      {
        id: id('brokerage'),
        name: 'Brokerage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 400_000,
        costBasis: 280_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: dana,
        piaMonthly: 3_200,
        earnings: null,
        claimAge: { years: 70, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 110_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 0,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 350,
      },
    },
    strategies: { qcdAnnual: 15_000 },
    assumptions: { healthcareExtraInflationPct: 3, defaultReturnPct: 5, heirTaxRatePct: 28 },
  });
}
