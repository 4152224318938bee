import { ASSET_CLASS_IDS, type Plan } from '#engine/model/plan.ts';
import { boundsKey } from '../planFields/fieldBounds.ts';

/** In percent points and dollars, as plans keep them. */
export const WARNING_THRESHOLDS = {
  ratePct: 30,
  growthPctMin: 0,
  growthPctMax: 50,
  sharePctMax: 100,
  amountDollars: 100_000_000,
  deductionDollars: 1_000_000,
  phaseMultiplier: 0,
} as const;

export interface WarningContext {
  /** The plan's first year. Null outside a plan: then no year is past. */
  readonly startYear: number | null;
  /** Of conversions that fill up to a target. */
  readonly rothWindowEndYear: number | null;
}

export function warningContextFor(plan: Plan | null, startYear: number | null): WarningContext {
  const conversion = plan?.strategies.rothConversion;
  return {
    startYear,
    rothWindowEndYear: conversion?.mode === 'fillToTarget' ? conversion.endYear : null,
  };
}

/** Advises on a value that the plan takes, but that is almost never meant. */
export function warningFor(
  path: string | undefined,
  value: number | null | undefined,
  context: WarningContext,
): string | null {
  if (!path || !Number.isFinite(value)) return null;
  const warning = WARNING_BY_PATH.get(boundsKey(path))?.(value ?? 0, context) ?? null;
  return warning && `${warning} Kept as entered.`;
}

type Warning = (value: number, context: WarningContext) => string | null;

const T = WARNING_THRESHOLDS;

const rate: Warning = (value) =>
  Math.abs(value) > T.ratePct
    ? `Outside the −${T.ratePct}% to ${T.ratePct}% range most plans use.`
    : null;

const growth: Warning = (value) =>
  value > T.growthPctMax || value < T.growthPctMin
    ? `Outside the ${T.growthPctMin}% to ${T.growthPctMax}% range most plans use.`
    : null;

const share: Warning = (value) =>
  value > T.sharePctMax ? `Above ${T.sharePctMax}%, which is unusual here.` : null;

const amount: Warning = (value) =>
  value >= T.amountDollars ? 'At or above $100 million, which is unusual.' : null;

const deduction: Warning = (value) =>
  value > T.deductionDollars ? 'Above $1 million, which is unusual for a deduction.' : null;

const phase: Warning = (value) =>
  value === T.phaseMultiplier ? 'A multiplier of 0 means this phase spends nothing.' : null;

/** For a year before the plan's first: what the projection does with it. */
const past =
  (consequence: (startYear: number, context: WarningContext) => string): Warning =>
  (year, context) => {
    const { startYear } = context;
    if (startYear === null || year >= startYear) return null;
    return `Before this plan's first year (${startYear})${consequence(startYear, context)}`;
  };

const ofAssetClasses = (...members: string[]): string[] =>
  ASSET_CLASS_IDS.flatMap((id) =>
    members.map((name) => `assumptions.assetClassParams.${id}.${name}`),
  );

const WARNING_BY_PATH: ReadonlyMap<string, Warning> = new Map(
  (
    [
      [
        rate,
        [
          'assumptions.inflationPct',
          'assumptions.healthcareExtraInflationPct',
          'assumptions.defaultReturnPct',
          'assumptions.ssCola.annualPct',
          'accounts.N.colaPct',
          'accounts.N.annualReturnPct',
          'incomes.N.realGrowthPct',
          ...ofAssetClasses('returnPct'),
        ],
      ],
      [growth, ['accounts.N.interestPct', 'insurance.N.cashValueGrowthPct']],
      [
        share,
        [
          'accounts.N.interestYieldPct',
          'accounts.N.dividendYieldPct',
          ...ofAssetClasses('volatilityPct', 'interestYieldPct', 'dividendYieldPct'),
        ],
      ],
      [
        amount,
        [
          'accounts.N.balance',
          'accounts.N.value',
          'accounts.N.costBasis',
          'accounts.N.annualContribution',
          'accounts.N.monthlyAmount',
          'accounts.N.monthlyPayment',
          'assumptions.recentAnnualMagi',
          'careEvents.N.annualCost',
          'expenses.baseAnnual',
          'expenses.requiredAnnual',
          'expenses.oneTimeGoals.N.amount',
          'expenses.healthcare.pre65MonthlyPremiumPerPerson',
          'expenses.healthcare.medicareExtrasMonthlyPerPerson',
          'household.capitalLossCarryforward',
          'incomeFloor.ladders.N.annualRealAmount',
          'incomes.N.amount',
          'incomes.N.annualAmount',
          'incomes.N.annualGross',
          'incomes.N.piaMonthly',
          'insurance.N.annualPremium',
          'insurance.N.cashValue',
          'insurance.N.cashValueSchedule.N.value',
          'insurance.N.deathBenefit',
          'strategies.qcdAnnual',
          'strategies.rothConversion.conversions.N.amount',
          'strategies.survivorReserveTarget',
          'strategies.taxableSafetyNetFloor',
        ],
      ],
      [
        deduction,
        [
          'strategies.itemizedDeductions.stateAndLocalTaxes',
          'strategies.itemizedDeductions.mortgageInterest',
          'strategies.itemizedDeductions.charitable',
        ],
      ],
      [phase, ['expenses.phases.N.multiplier']],
      [
        past(() => '.'),
        [
          'expenses.oneTimeGoals.N.year',
          'expenses.oneTimeGoals.N.earliestYear',
          'expenses.oneTimeGoals.N.latestYear',
          'household.stateMoves.N.fromYear',
          'incomes.N.year',
          'incomes.N.startYear',
          'incomes.N.endYear',
          'accounts.N.lumpSumOffer.electionYear',
        ],
      ],
      [
        past(
          () =>
            ', so the purchase is treated as already paid: its cost is not taken from the funding account. If that balance still includes it, lower the balance.',
        ),
        ['accounts.N.purchase.year', 'incomeFloor.ladders.N.purchase.year'],
      ],
      [
        past((startYear, { rothWindowEndYear }) =>
          rothWindowEndYear !== null && rothWindowEndYear < startYear
            ? `, and the window ends in ${rothWindowEndYear}, so no conversion runs.`
            : `, so conversions run from ${startYear}.`,
        ),
        ['strategies.rothConversion.startYear'],
      ],
      [
        past(() => ', so no conversion runs in this window.'),
        ['strategies.rothConversion.endYear'],
      ],
      [
        past(() => ', so this conversion is not modeled.'),
        ['strategies.rothConversion.conversions.N.year'],
      ],
      [
        past(
          (startYear) =>
            `, so its property tax and insurance stop from ${startYear}, and the plan sells it then if it has a value. If it has already been sold, remove the property and add any proceeds to an account.`,
        ),
        ['accounts.N.plannedSaleYear'],
      ],
      [
        past(
          (startYear) =>
            `, so the plan pays it off in ${startYear}. If it was paid, set its balance to $0.`,
        ),
        ['accounts.N.payoffYear'],
      ],
      [
        past((startYear) => `, so the line is modeled as opening in ${startYear}.`),
        ['accounts.N.hecm.openYear'],
      ],
    ] satisfies [Warning, string[]][]
  ).flatMap(([warning, paths]) => paths.map((path) => [path, warning] as const)),
);
