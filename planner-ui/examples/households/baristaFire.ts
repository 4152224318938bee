/*
 * Defines one library example about a change from a main career to part-time work.
 * `buildBaristaFire` describes the change with two separate incomes: wages that end at an age, and
 * a recurring income that runs between calendar years. The texts sit in the entry, and each call
 * of its `build` hands a newly written household to `buildExamplePlan`.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'barista-fire';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * Shared by the person, the owned accounts, the wages and Social Security. The part-time income
 * names no person, so nothing links it to Robin's age.
 */
const robin = id('p1');

export const baristaFire: ExampleEntry = {
  id: exampleId,
  title: 'Part-time work from 40',
  teaches:
    'Robin leaves the main career at 40 and earns $35,000 a year in part-time work until 65, so ' +
    'the savings only have to pay for the rest. This is known as Barista FIRE, after the job in ' +
    'a café; FIRE is short for financial independence, retire early.',
  learnSlug: 'example-barista-fire',
  lookFor:
    'Compare what comes out of the savings in the years before 65 and after, when the part-time ' +
    'pay has ended.',
  build: buildBaristaFire,
};

/**
 * The part-time years are offsets that count on Robin being 30 at the start: `EXAMPLE_FIXED_YEAR +
 * 10` is age 40, when the wages end, and `+ 35` is age 65. A new birth date or retirement age
 * means moving them as well. In between, pay of 35,000 leaves 10,000 of the 45,000 base spending
 * to the savings, before tax. After 65 the savings carry it alone until Social Security starts at
 * 67 with 2,300 × 12 = 27,600 a year.
 */
function buildBaristaFire(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Barista FIRE',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'OR',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: robin,
          name: 'Robin',
          dob: '1996-01-01',
          sex: 'average',
          retirementAge: 40,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('pretax-401k'),
        name: 'Pre-tax 401(k)',
        ownerPersonId: robin,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'employer',
        balance: 120_000,
        annualContribution: 18_000,
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: robin,
        annualReturnPct: 7.5,
        type: 'roth',
        kind: 'ira',
        balance: 30_000,
        annualContribution: 5_000,
      },
      {
        id: id('taxable-brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 7.5,
        type: 'taxable',
        balance: 100_000,
        costBasis: 80_000,
        annualContribution: 10_000,
        contributionSchedule: [{ annualAmount: 10_000, fromAge: 30, toAge: 40, escalationPct: 0 }],
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('primary-wages'),
        personId: robin,
        annualGross: 95_000,
        endAge: 40,
        realGrowthPct: 3,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: robin,
        piaMonthly: 2_300,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
      {
        type: 'recurring',
        id: id('barista-job'),
        label: 'Barista part-time work',
        annualAmount: 35_000,
        startYear: EXAMPLE_FIXED_YEAR + 10,
        endYear: EXAMPLE_FIXED_YEAR + 35,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      },
    ],
    expenses: {
      baseAnnual: 45_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 550,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { recentAnnualMagi: 95_000 },
  });
}
