import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'under-saved-single';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const jordan = id('p1');

export const underSavedSingle: ExampleEntry = {
  id: exampleId,
  title: 'Retired on modest savings',
  teaches:
    'Jordan is 64 and spends $72,000 a year. Savings of $625,000, part-time work and, from 67, ' +
    'Social Security have to pay for it until 90. That is a strain, and this plan shows where it ' +
    'starts to hurt.',
  learnSlug: 'example-under-saved-single',
  lookFor:
    'Check how long the savings last, then lower the yearly spending step by step and check ' +
    'again.',
  build: buildUnderSavedSingle,
};

function buildUnderSavedSingle(): Plan {
  return buildExamplePlan({
    exampleId,
    failureLabel: 'under-saved single',
    name: 'Under-saved single retiree',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: jordan,
          name: 'Jordan',
          dob: '1962-01-01',
          sex: 'average',
          retirementAge: 62,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Savings',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 75_000,
        annualContribution: 0,
      },
      {
        id: id('brokerage'),
        name: 'Brokerage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 250_000,
        costBasis: 180_000,
        annualContribution: 0,
      },
      {
        id: id('ira'),
        name: 'Traditional IRA',
        ownerPersonId: jordan,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 300_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'recurring',
        id: id('consulting'),
        label: 'Part-time consulting',
        annualAmount: 20_000,
        startYear: null,
        endYear: null,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: jordan,
        piaMonthly: 2_500,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 72_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 650,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: {
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5,
      recentAnnualMagi: 35_000,
      heirTaxRatePct: 22,
    },
  });
}
