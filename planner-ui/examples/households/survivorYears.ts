import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'survivor-years';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const lee = id('p1');
const chris = id('p2');

export const survivorYears: ExampleEntry = {
  id: exampleId,
  title: 'After the death of a spouse',
  teaches:
    'In this plan Chris dies at 78 and Lee lives to 95. Lee keeps half of the pension and the ' +
    'larger of the two Social Security benefits, but then pays tax as a single person, which ' +
    "takes more of the same income. This is known as the widow's penalty.",
  learnSlug: 'example-survivor-years',
  lookFor: "Compare Lee's income and taxes in the last year with Chris and in the years after it.",
  build: buildSurvivorYears,
};

function buildSurvivorYears(): Plan {
  return buildExamplePlan({
    exampleId,
    failureLabel: 'survivor years',
    name: "Survivor years (widow's penalty)",
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: lee,
          name: 'Lee',
          dob: '1962-06-15',
          sex: 'female',
          retirementAge: 65,
          longevity: { planningAge: 95, source: 'manual' },
        },
        {
          id: chris,
          name: 'Chris',
          dob: '1960-06-15',
          sex: 'male',
          retirementAge: 65,
          longevity: { planningAge: 78, source: 'manual' },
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
        balance: 100_000,
        annualContribution: 0,
      },
      {
        id: id('pension'),
        name: 'Chris pension',
        ownerPersonId: chris,
        annualReturnPct: 0,
        type: 'pension',
        startAge: 65,
        monthlyAmount: 4_000,
        colaPct: 0,
        survivorPct: 50,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss-lee'),
        personId: lee,
        piaMonthly: 1_000,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
      {
        type: 'socialSecurity',
        id: id('ss-chris'),
        personId: chris,
        piaMonthly: 3_000,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 72_000,
      phases: [{ fromAge: 80, multiplier: 0.9 }],
      phasesAgeOf: lee,
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 0,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { healthcareExtraInflationPct: 3, defaultReturnPct: 4.5, heirTaxRatePct: 22 },
  });
}
