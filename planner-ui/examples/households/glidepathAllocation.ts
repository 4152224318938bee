/*
 * Builds two plans for the same retiree: one gives every account a flat 5% return, the other gives
 * each account a mix of investments. The function retiree supplies what both share except the
 * accounts, and each builder adds its own list with equal opening balances. The second builder
 * also derives a scenario from its accounts by removing the mixes and setting the flat return,
 * which recreates the first plan's approach inside the second. Balances, owners and the 5%
 * therefore have to agree in both builders.
 */
import type {
  AllocationWeights,
  Plan,
  RothAccount,
  TaxableAccount,
  TraditionalAccount,
} from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, type ExampleHousehold, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

// The examples in this file show one retiree in two plans: with one return for every account, or
// with a mix of investments in each.

const AGGRESSIVE: AllocationWeights = { usStocks: 55, intlStocks: 15, bonds: 25, cash: 5 };
/**
 * The four weights are percentages that add up to 100, as they do in the other two mixes; keep
 * that sum when changing one. Stocks make up 50 here, against 70 in the aggressive mix.
 */
const BALANCED: AllocationWeights = { usStocks: 40, intlStocks: 10, bonds: 40, cash: 10 };
/**
 * Stocks are down to 30 and bonds up to 55. This is the end point of the brokerage account's
 * glide.
 */
const CONSERVATIVE: AllocationWeights = { usStocks: 25, intlStocks: 5, bonds: 55, cash: 15 };

export const staticAllocationControl: ExampleEntry = {
  id: 'static-allocation-control',
  title: 'One expected return for all savings',
  teaches:
    'Morgan has retired and plans simply: every account earns 5% a year, whatever it is invested ' +
    'in. That is quick to set up, but it says nothing about risk.',
  learnSlug: 'example-static-allocation-control',
  lookFor:
    'Compare the result with "Investments that grow more cautious", which starts with the same ' +
    'savings.',
  build: buildStaticAllocationControl,
};

/**
 * The phrase about two of the three accounts refers to the brokerage account and the 401(k); the
 * Roth IRA keeps a fixed mix. Giving it a glide, or fixing one of the others, would make the text
 * untrue.
 */
export const glidepathAllocation: ExampleEntry = {
  id: 'glidepath-allocation',
  title: 'Investments that grow more cautious',
  teaches:
    'Morgan has retired, and the plan knows how each account is split between stocks, bonds and ' +
    'cash. In two of the three accounts, bonds take the place of stocks as the years pass. This ' +
    'is known as a glidepath.',
  learnSlug: 'example-glidepath-allocation',
  lookFor: 'In Scenarios, compare the plan with the one that expects 5% a year from every account.',
  build: buildGlidepathAllocation,
};

/**
 * The accounts total 1,465,000, the same as in the glidepath plan, so differences in the results
 * come from how returns are modelled. Each account states its 5% itself and has no allocation.
 */
function buildStaticAllocationControl(): Plan {
  const exampleId = staticAllocationControl.id;
  // Must yield the same id for 'p1' as the helper inside retiree, since the account owners here
  // refer to the person created there. Both pass the same exampleId and suffix for that reason.
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  return buildExamplePlan({
    ...retiree(exampleId, 'Static allocation control'),
    accounts: [
      {
        id: id('broker'),
        name: 'Taxable brokerage',
        ownerPersonId: null,
        annualReturnPct: 5,
        type: 'taxable',
        balance: 380_000,
        costBasis: 195_000,
        annualContribution: 0,
      },
      {
        id: id('t401k'),
        name: 'Traditional 401(k)',
        ownerPersonId: id('p1'),
        annualReturnPct: 5,
        type: 'traditional',
        kind: 'employer',
        balance: 920_000,
        annualContribution: 0,
      },
      {
        id: id('roth'),
        name: 'Roth IRA',
        ownerPersonId: id('p1'),
        annualReturnPct: 5,
        type: 'roth',
        kind: 'ira',
        balance: 165_000,
        annualContribution: 0,
      },
    ],
  });
}

/**
 * Shows three ways to set a mix. The brokerage account moves in a straight line over twelve years:
 * at year 6 US stocks are halfway between 55 and 25, at 40, and the other classes also land
 * exactly on the balanced mix. The 401(k) holds the aggressive mix and switches to the balanced
 * one in a single step at year 8. The Roth IRA stays balanced throughout.
 */
function buildGlidepathAllocation(): Plan {
  const exampleId = glidepathAllocation.id;
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  // Kept in a variable because it is needed twice below: once for the spread, and once to extend
  // its assumptions.
  const household = retiree(exampleId, 'Glidepath allocation retiree');
  // The type names just the three kinds of account used here. That lets the scenario take
  // allocation out of each entry, which would not type-check if some member of the union had no
  // such property. Every annualReturnPct is null, so no fixed return competes with the mixes.
  const accounts: (TaxableAccount | TraditionalAccount | RothAccount)[] = [
    {
      id: id('broker'),
      name: 'Taxable brokerage (gliding)',
      ownerPersonId: null,
      annualReturnPct: null,
      type: 'taxable',
      balance: 380_000,
      costBasis: 195_000,
      allocation: {
        mode: 'linear',
        rebalancing: 'annual',
        from: AGGRESSIVE,
        to: CONSERVATIVE,
        startYear: EXAMPLE_FIXED_YEAR,
        endYear: EXAMPLE_FIXED_YEAR + 12,
      },
      annualContribution: 0,
    },
    {
      id: id('t401k'),
      name: 'Traditional 401(k)',
      ownerPersonId: id('p1'),
      annualReturnPct: null,
      type: 'traditional',
      kind: 'employer',
      balance: 920_000,
      annualContribution: 0,
      allocation: {
        mode: 'staged',
        rebalancing: 'annual',
        stages: [
          { fromYear: EXAMPLE_FIXED_YEAR, weights: AGGRESSIVE },
          { fromYear: EXAMPLE_FIXED_YEAR + 8, weights: BALANCED },
        ],
      },
    },
    {
      id: id('roth'),
      name: 'Roth IRA',
      ownerPersonId: id('p1'),
      annualReturnPct: null,
      type: 'roth',
      kind: 'ira',
      balance: 165_000,
      annualContribution: 0,
      allocation: { mode: 'static', rebalancing: 'annual', weights: BALANCED },
    },
  ];
  // The assumptions are spread again because the new key replaces the whole object; without that,
  // the default return, recent MAGI and the other shared values would be lost. The scenario takes
  // allocation out of each account and keeps the rest, ids included, then sets the return to 5.
  // The map creates new objects, so the accounts of the base plan keep their mixes.
  return buildExamplePlan({
    ...household,
    accounts,
    assumptions: {
      ...household.assumptions,
      assetClassParams: {
        usStocks: { returnPct: 7.2, volatilityPct: 16 },
        bonds: { returnPct: 4.1, volatilityPct: 6 },
      },
    },
    scenarios: [
      {
        id: id('single-return'),
        name: 'Single return (no allocation)',
        patch: {
          accounts: accounts.map(({ allocation, ...account }) => ({
            ...account,
            annualReturnPct: 5,
          })),
        },
      },
    ],
  });
}

/**
 * The return type leaves out accounts, so a caller that forgets to add them fails to type-check
 * where a full household is required. Social Security starts at 70, three years after full
 * retirement age for someone born in 1962, which lifts 2,100 a month by 24% to 2,604. Until then
 * the plan lists no income, which leaves room for conversions up to the top of the 22% bracket.
 * They run from one to nine years after the fixed year.
 */
function retiree(exampleId: string, name: string): Omit<ExampleHousehold, 'accounts'> {
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const morgan = id('p1');
  return {
    exampleId,
    name,
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'CA',
      stateMoves: [],
      capitalLossCarryforward: 12_000,
      people: [
        {
          id: morgan,
          name: 'Morgan',
          dob: '1962-09-05',
          sex: 'male',
          retirementAge: 63,
          longevity: { planningAge: 91, source: 'manual' },
        },
      ],
    },
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: morgan,
        piaMonthly: 2_100,
        earnings: null,
        claimAge: { years: 70, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 62_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 810,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 175,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 22,
        startYear: EXAMPLE_FIXED_YEAR + 1,
        endYear: EXAMPLE_FIXED_YEAR + 9,
      },
      qcdAnnual: 3_000,
    },
    assumptions: {
      healthcareExtraInflationPct: 3.1,
      defaultReturnPct: 5,
      recentAnnualMagi: 95_000,
      heirTaxRatePct: 26,
      safeWithdrawalRatePct: 3.7,
    },
  };
}
