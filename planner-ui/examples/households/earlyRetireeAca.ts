/*
 * Supplies a household of one early retiree who buys Marketplace insurance and converts IRA money
 * in small steps. The exported entry pairs the texts with the builder, and build passes the data
 * to buildExamplePlan. The plan depends on a balance: conversions add to the income that decides
 * the premium tax credit, so the conversion target, the other income and the premium have to be
 * judged together.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'early-retiree-aca';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const casey = id('p1');

export const earlyRetireeAca: ExampleEntry = {
  id: exampleId,
  title: 'Health insurance before Medicare',
  teaches:
    'Casey is 62 and buys health insurance on the Marketplace, where a tax credit pays part of ' +
    'the premium. The credit ends at once when income passes four times the federal poverty ' +
    'line, so Casey moves money from the traditional IRA to the Roth IRA in small steps.',
  learnSlug: 'example-early-retiree-aca',
  lookFor:
    'Raise the target of the Roth conversions from the 10% to the 12% tax bracket and see the ' +
    'credit disappear.',
  build: buildEarlyRetireeAca,
};

/**
 * Retirement at 58 is already past for someone of 62, and the only income listed is consulting at
 * 18,000 a year, with no end year. Against spending of 40,000 that leaves 22,000 a year to come
 * from savings, before taxes and premiums. The premium is 1,000 a month, or 12,000 a year before
 * the credit, and matters until Medicare at 65. Conversions fill only the 10% bracket; a
 * targetValue of 12 is the change that the lookFor text invites, so 10 has to stay the starting
 * point.
 */
function buildEarlyRetireeAca(): Plan {
  return buildExamplePlan({
    exampleId,
    failureLabel: 'early retiree ACA',
    name: 'Early retiree & the ACA cliff',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: casey,
          name: 'Casey',
          dob: '1964-01-01',
          sex: 'female',
          retirementAge: 58,
          longevity: { planningAge: 92, source: 'manual' },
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
        balance: 200_000,
        annualContribution: 0,
      },
      {
        id: id('ira'),
        name: 'Traditional IRA',
        ownerPersonId: casey,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 450_000,
        annualContribution: 0,
      },
      {
        id: id('roth'),
        name: 'Roth IRA',
        ownerPersonId: casey,
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 120_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'recurring',
        id: id('consulting'),
        label: 'Consulting',
        annualAmount: 18_000,
        startYear: EXAMPLE_FIXED_YEAR,
        endYear: null,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      },
    ],
    expenses: {
      baseAnnual: 40_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 1_000,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 0,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 10,
        startYear: EXAMPLE_FIXED_YEAR,
        endYear: EXAMPLE_FIXED_YEAR + 4,
      },
    },
    assumptions: {
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5,
      recentAnnualMagi: 50_000,
      heirTaxRatePct: 22,
    },
  });
}
