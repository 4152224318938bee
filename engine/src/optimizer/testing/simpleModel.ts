/*
 * Supplies optimizer inputs that are small enough to solve by hand. The law is the real pack of
 * 2026 with its brackets, deductions and Medicare tiers replaced by round figures. A test builds
 * its years first, wraps them in an input, and names only the members that matter to it.
 */
import { packForYear } from '../../params/packForYear.ts';
import type { OptimizerInput, OptimizerYear } from '../types/input.ts';

const { pack } = packForYear(2026);
/**
 * Gives both filing statuses the same figure, so changing the status does not change the brackets
 * or the deduction.
 */
const both = <Figure>(figure: Figure) => ({ single: figure, marriedFilingJointly: figure });

/**
 * 10 % from 0, 20 % from 10,000, 30 % from 50,000, after a deduction of 10,000. No Medicare tiers.
 */
const SIMPLE_LAW: OptimizerYear['pack'] = {
  ...pack,
  federalTax: {
    ...pack.federalTax,
    brackets: both([
      { lowerBound: 0, ratePct: 10 },
      { lowerBound: 10_000, ratePct: 20 },
      { lowerBound: 50_000, ratePct: 30 },
    ]),
    standardDeduction: both(10_000),
    age65Addition: both(0),
  },
  medicare: { ...pack.medicare, irmaaTiers: [] },
};

/** A year that earns, needs and grows nothing. */
export function simpleYear(members: Partial<OptimizerYear> = {}): OptimizerYear {
  // `members` is spread last and wins over the defaults. State brackets, taxable benefits and a
  // marketplace limit are absent unless given.
  return {
    year: 2026,
    pack: SIMPLE_LAW,
    filingStatus: 'single',
    ordinaryIncomeBase: 0,
    committedOrdinaryIncome: 0,
    forcedDistributionOrdinaryIncomeExclusion: 0,
    forcedDistributionCashDiversion: 0,
    spendingNeed: 0,
    exogenousCash: 0,
    unbucketedAssetCash: 0,
    rmdDivisor: null,
    baselineRmd: 0,
    traditionalWithdrawalTaxableFraction: 1,
    rothConversionTaxableFraction: 1,
    inheritedDistribution: 0,
    inheritedDistributionDivisor: null,
    peopleAged65Plus: 0,
    inflationScale: 1,
    growth: 0,
    stateRate: 0,
    tradInflow: 0,
    otherInflow: 0,
    taxableInflow: 0,
    capitalGainsBase: 0,
    magiTaxExemptInterest: 0,
    ssa44Redetermination: false,
    ...members,
  };
}

/** 100,000 in traditional accounts, 20,000 that are taxed already, and heirs who pay 25 %. */
export function simpleInput(
  years: readonly OptimizerYear[],
  members: Partial<OptimizerInput> = {},
): OptimizerInput {
  // The spread is shallow: an `options` in `members` replaces the empty one whole. A basis ratio
  // of 1 means that taxable withdrawals realize no gain.
  return {
    years,
    openingTrad: 100_000,
    openingInheritedTrad: 0,
    openingOther: 20_000,
    openingTaxable: 0,
    taxableBasisRatio: 1,
    ltcgRate: 0,
    irmaaLookback: true,
    seniorDeduction: true,
    liquidationRate: 0.25,
    realDollarFactor: 1,
    options: {},
    ...members,
  };
}
