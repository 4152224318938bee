/*
 * Two entries build plans for the same retiree and differ in the accounts. The shared retiree
 * function supplies the person, an IRA, a house, cash, care, income and strategies. Each build
 * function spreads that data and then replaces the accounts member with a longer list that
 * includes the shared accounts again. Ids come from the example id plus a suffix, so a builder and
 * retiree must be given the same example id for their references to agree.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, type ExampleHousehold, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

// The examples in this file show one retiree in two plans: with the money for medical costs in a
// health savings account (HSA), or in a brokerage account.

export const brokerageNoHsa: ExampleEntry = {
  id: 'brokerage-no-hsa',
  title: 'Saving for medical costs without an HSA',
  teaches:
    'Harper is 62 and keeps the money for medical costs in an ordinary brokerage account, where ' +
    'gains are taxed. The plan sells the house in seven years and expects two years of care from ' +
    '82.',
  learnSlug: 'example-brokerage-no-hsa',
  lookFor:
    'Compare the taxes with "Saving for medical costs in an HSA", which also starts with a Roth ' +
    'IRA of $20,000.',
  build: buildBrokerageNoHsa,
};

/**
 * This plan also starts with 20,000 more than the other one, in a Roth IRA, and gives its HSA a
 * return of its own. A difference between the two results is therefore not due to the tax
 * treatment of the HSA alone.
 */
export const hsaPropertyDepth: ExampleEntry = {
  id: 'hsa-property-depth',
  title: 'Saving for medical costs in an HSA',
  teaches:
    'Harper is 62 and keeps the money for medical costs in a health savings account (HSA), which ' +
    'pays them tax-free. Two other things in the plan are taxed only in part: the sale of the ' +
    'house, and withdrawals from an IRA that holds some money taxed before.',
  learnSlug: 'example-hsa-property-depth',
  lookFor: 'Find the sale of the house in seven years and see how little of the gain is taxed.',
  build: buildHsaPropertyDepth,
};

function buildBrokerageNoHsa(): Plan {
  const exampleId = brokerageNoHsa.id;
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const household = retiree(exampleId, 'Brokerage instead of HSA');
  // Setting accounts after the spread replaces the shared list, so household.accounts must be
  // spread inside it or the IRA, house and cash would vanish. The cost basis equals the balance of
  // 48,000, so the account starts with no gain to tax. Balance, yearly amount and age range mirror
  // the HSA in the other plan; change them together to keep the comparison fair.
  return buildExamplePlan({
    ...household,
    accounts: [
      {
        id: id('brokerage'),
        name: 'Taxable brokerage (HSA-equivalent money)',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 48_000,
        costBasis: 48_000,
        annualContribution: 4_150,
        contributionSchedule: [{ annualAmount: 4_150, fromAge: 61, toAge: 65, escalationPct: 0 }],
      },
      ...household.accounts,
    ],
  });
}

function buildHsaPropertyDepth(): Plan {
  const exampleId = hsaPropertyDepth.id;
  // The suffix 'p1' is used here and in retiree to name the same person. If one of them changed,
  // the HSA and the Roth IRA would point to an owner who is not in the household.
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const household = retiree(exampleId, 'HSA medical + home sale depth');
  // The HSA needs a person as its owner, as does the Roth IRA, whereas the brokerage account in
  // the other plan has none. The schedule runs from 61 to 65 and Harper is 62, so the
  // contributions are already under way when the plan starts.
  return buildExamplePlan({
    ...household,
    accounts: [
      {
        id: id('hsa'),
        name: 'HSA (cap + reimburse)',
        ownerPersonId: id('p1'),
        annualReturnPct: 5.5,
        type: 'hsa',
        balance: 48_000,
        annualContribution: 4_150,
        contributionSchedule: [{ annualAmount: 4_150, fromAge: 61, toAge: 65, escalationPct: 0 }],
        withdrawalTreatment: 'capByMedicalExpenses',
        reimburseLater: true,
      },
      ...household.accounts,
      {
        id: id('roth'),
        name: 'Roth IRA',
        ownerPersonId: id('p1'),
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 20_000,
        annualContribution: 0,
      },
    ],
  });
}

function retiree(exampleId: string, name: string): ExampleHousehold {
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  // One constant serves the person, the IRA owner, the care event and the Social Security income,
  // so these references cannot drift apart.
  const harper = id('p1');
  // At today's value the house sells for 385,000 less 6 percent, or 361,900. Less the basis of
  // 172,000, that is a gain of 189,900, below the 250,000 that federal law lets a single owner
  // exclude on a main home; gain from depreciation is not covered by that exclusion. In the IRA,
  // 68,000 of 310,000 was taxed before, about 22 percent. The sale in year +7 falls within the
  // Roth conversion years, +3 to +11, so moving either changes how the incomes overlap.
  return {
    exampleId,
    name,
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'TX',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: harper,
          name: 'Harper',
          dob: '1964-02-28',
          sex: 'female',
          retirementAge: 61,
          longevity: { planningAge: 89, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('tira'),
        name: 'Traditional IRA (mixed basis)',
        ownerPersonId: harper,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 310_000,
        annualContribution: 0,
        nondeductibleBasis: 68_000,
      },
      {
        id: id('home'),
        name: 'Primary residence',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'property',
        value: 385_000,
        plannedSaleYear: EXAMPLE_FIXED_YEAR + 7,
        expectedNetProceeds: null,
        costBasis: 172_000,
        sellingCostPct: 6,
        primaryResidence: true,
        depreciationRecapture: 12_000,
        propertyTaxAnnual: 4_800,
        insuranceAnnual: 2_100,
      },
      {
        id: id('cash'),
        name: 'Cash',
        ownerPersonId: null,
        annualReturnPct: 1.8,
        type: 'cash',
        balance: 62_000,
        annualContribution: 0,
      },
    ],
    careEvents: [
      {
        id: id('care'),
        personId: harper,
        startAge: 82,
        durationYears: 2,
        annualCost: 72_000,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: harper,
        piaMonthly: 1_720,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 51_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 690,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 165,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 24,
        startYear: EXAMPLE_FIXED_YEAR + 3,
        endYear: EXAMPLE_FIXED_YEAR + 11,
      },
    },
    assumptions: {
      inflationPct: 2.6,
      healthcareExtraInflationPct: 3.4,
      defaultReturnPct: 4.9,
      recentAnnualMagi: 42_000,
      heirTaxRatePct: 22,
      safeWithdrawalRatePct: 3.6,
    },
  };
}
