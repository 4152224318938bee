/*
 * Turns a projection of the plan into the yearly figures that the conversion model needs.
 * `simulatePlan` runs once and hands over a probe for each year, and `optimizerYear` joins each
 * probe with that year's indexed tax law, the state's brackets and the movements between buckets.
 * Opening balances and the common growth rate come from the plan itself, not from the projection.
 * The probes must be complete before the years are built, because the last of them also sets the
 * dollar factor.
 */
import { expectedAccountReturnPct } from '../../markets/assetClasses.ts';
import { selectedLogicalBalanceAccounts } from '../../model/accountIdentity.ts';
import type { Plan } from '../../model/planSchema.ts';
import { componentScale, flatInflationPath, indexFederalTaxPack } from '../../params/indexing.ts';
import { packForYear } from '../../params/packForYear.ts';
import { planDollarBasis } from '../../projection/dollarBasis.ts';
import type { OptimizerProbe } from '../../projection/optimizerProbe.ts';
import { simulatePlan } from '../../projection/simulate/simulatePlan.ts';
import type { OptimizerInputOptions } from '../types/answer.ts';
import type { OptimizerInput, OptimizerYear } from '../types/input.ts';
import {
  committedActionMovementForYear,
  exogenousStrategyMovementForYear,
} from './bucketMovement.ts';
import { type OpeningBuckets, optimizerOpeningBuckets } from './openingBuckets.ts';
import { stateBracketSegmentsFor } from './stateBracketSegments.ts';
import { pack65Deduction } from './yearLaw.ts';

/** One rate for long-term gains instead of the three rates of 0, 15 and 20 %. */
const LP_LTCG_RATE = 0.15;

/**
 * Reads from a projection what each year brings apart from the optimizer's choices. By default,
 * this projection makes no conversions but those that the plan names.
 */
export function buildOptimizerInput(
  plan: Plan,
  { startYear, taxCalculator, liquidationRatePct, solver = {} }: OptimizerInputOptions,
  probeSource: Plan = withoutAggregateConversions(plan),
): OptimizerInput {
  // Filled by the callback while `simulatePlan` runs, in the order in which the projection reports
  // the years.
  const probes: OptimizerProbe[] = [];
  // The projection uses `probeSource`, while balances, growth and assumptions are read from
  // `plan`. A caller may therefore probe with other conversions without changing what the model
  // starts from.
  simulatePlan(probeSource, {
    startYear,
    taxCalculator,
    captureOptimizerInputs: (probe) => probes.push(probe),
  });
  const buckets = optimizerOpeningBuckets(plan);
  const growth = blendedGrowth(plan, startYear);
  // The account map is needed to build the years but is no part of the input, so it is taken out
  // before the rest is spread.
  const { bucketByAccountId: _, ...openings } = buckets;
  const { inflationPct, heirTaxRatePct } = plan.assumptions;
  // Counts one probe per year. Without probes, the maximum keeps the last year at the start year.
  const lastYear = startYear + Math.max(0, probes.length - 1);
  const lastFactor = planDollarBasis(inflationPct, startYear, lastYear).factors.at(-1) ?? 1;
  // The liquidation rate falls back to the heirs' tax rate only if none is given: a rate of 0 is
  // kept. The dollar factor turns the last year's dollars into those of the basis, so a price
  // factor of 1.25 gives 0.8.
  return {
    years: probes.map((probe) => optimizerYear(plan, probe, buckets, growth)),
    ...openings,
    ltcgRate: openings.openingTaxable > 0 ? LP_LTCG_RATE : 0,
    irmaaLookback: true,
    seniorDeduction: true,
    liquidationRate: (liquidationRatePct ?? heirTaxRatePct) / 100,
    realDollarFactor: 1 / lastFactor,
    options: solver,
  };
}

/** Removes the plan's conversion strategy. Conversions that the plan names stay. */
export function withoutAggregateConversions(plan: Plan): Plan {
  // Copies the plan and its strategies, so the caller's plan keeps its own conversion strategy.
  return { ...plan, strategies: { ...plan.strategies, rothConversion: { mode: 'none' } } };
}

/** What the household's accounts are expected to return together, as a fraction. */
export function blendedGrowth({ accounts, assumptions }: Plan, startYear: number): number {
  let total = 0;
  let grown = 0;
  for (const account of selectedLogicalBalanceAccounts(accounts)) {
    total += account.balance;
    // Weighted by balance and still in percent: 400,000 at 5 % and 100,000 at 0 % make 4, returned
    // as 0.04. Without any balance the plan's default return is used, which avoids dividing by
    // zero.
    grown += account.balance * expectedAccountReturnPct(account, assumptions, startYear);
  }
  return (total > 0 ? grown / total : assumptions.defaultReturnPct) / 100;
}

function optimizerYear(
  { household, assumptions }: Plan,
  probe: OptimizerProbe,
  { bucketByAccountId, taxableBasisRatio }: OpeningBuckets,
  growth: number,
): OptimizerYear {
  const { year, peopleAged65Plus } = probe;
  const { filingStatus } = household;
  const { stateEffectiveTaxPct, localIncomeTaxPct, inflationPct } = assumptions;
  const inflation = inflationPct / 100;
  const inflationPath = flatInflationPath(inflation);
  const lookup = packForYear(year);
  // The pack is indexed first, because the federal deduction that is passed to the state brackets
  // below is computed from it.
  const pack = indexFederalTaxPack(
    lookup.pack,
    componentScale(lookup, 'irsIncomeTax', year, inflationPath),
  );
  // A flat rate takes the place of the state's brackets. It goes into `stateRate` and the brackets
  // stay undefined, so state tax is not counted twice. With a rate of 0 the brackets apply, and
  // `stateRate` holds the local tax alone.
  const hasFlatRate = stateEffectiveTaxPct > 0;
  // The divisors are derived backwards from the projection: a balance of 400,000 with a
  // distribution of 20,000 gives 20. Where either is 0 the divisor is null, which tells a year
  // without a distribution from one with a divisor.
  return {
    year,
    pack,
    filingStatus,
    stateBrackets: hasFlatRate
      ? undefined
      : stateBracketSegmentsFor(household.state, year, filingStatus, {
          federalDeduction: pack65Deduction({ pack, filingStatus, peopleAged65Plus }),
          inflation,
        }),
    ordinaryIncomeBase: probe.ordinaryIncomeBase,
    committedOrdinaryIncome: probe.committedConversionOrdinaryIncome,
    forcedDistributionOrdinaryIncomeExclusion: probe.forcedDistributionOrdinaryIncomeExclusion,
    forcedDistributionCashDiversion: probe.forcedDistributionCashDiversion,
    spendingNeed: probe.spendingNeed,
    exogenousCash: probe.exogenousCash,
    unbucketedAssetCash: probe.unbucketedAssetCash,
    rmdDivisor: divisor(probe.startTraditional, probe.rmd),
    baselineRmd: probe.rmdTaxable,
    traditionalWithdrawalTaxableFraction: probe.traditionalWithdrawalTaxableFraction,
    rothConversionTaxableFraction: probe.rothConversionTaxableFraction,
    inheritedDistribution: probe.inheritedDistribution,
    inheritedDistributionDivisor: divisor(
      probe.startInheritedTraditional,
      probe.inheritedDistribution,
    ),
    peopleAged65Plus,
    inflationScale: componentScale(lookup, 'cmsMedicare', year, inflationPath),
    growth,
    stateRate: ((hasFlatRate ? stateEffectiveTaxPct : 0) + localIncomeTaxPct) / 100,
    tradInflow: probe.traditionalInflow,
    otherInflow: probe.otherInflow,
    taxableInflow: probe.taxableInflow,
    ssTaxability:
      probe.ssBenefits > 0
        ? {
            ssBenefits: probe.ssBenefits,
            taxableSsBase: probe.taxableSsBase,
            provisionalIncomeAddbacks: probe.ssProvisionalIncomeAddbacks,
          }
        : undefined,
    capitalGainsBase: probe.capitalGainsBase,
    magiTaxExemptInterest: probe.magiTaxExemptInterest,
    acaMagiMax: acaMagiMax(probe, 1 - taxableBasisRatio),
    ssa44Redetermination: probe.ssa44IrmaaRedetermination,
    committedActionMovement: committedActionMovementForYear(bucketByAccountId, probe),
    exogenousStrategyMovement: exogenousStrategyMovementForYear(bucketByAccountId, probe),
  };
}

/** The number by which a balance was divided to get its required distribution. */
const divisor = (balance: number, distribution: number): number | null =>
  balance > 0 && distribution > 0 ? balance / distribution : null;

/** The highest income at which the year keeps its premium tax credit. Undefined without one. */
function acaMagiMax(probe: OptimizerProbe, gainFraction: number): number | undefined {
  const { acaConversionMagiHeadroom: headroom, acaCliffState } = probe;
  const isWithinCliff = acaCliffState === 'below-cliff' || acaCliffState === 'at-cliff';
  // A limit is given only if the room is known, the income lies below or at the cliff, and the
  // credit is above 0. An unknown credit counts as 0.
  if (headroom === null || !isWithinCliff || (probe.acaModeledAllowablePtc ?? 0) <= 0) {
    return undefined;
  }
  // Only the gain in a taxable withdrawal is income, and its share is what the opening cost basis
  // leaves over.
  const gains = gainFraction * probe.incumbentTaxableWithdrawal;
  // Adds the room to the income that the projection already has. An income of 25,000, withdrawals
  // of 30,000 at a gain of one third and a room of 27,600 give a limit of 62,600.
  return probe.incumbentModeledMagiBeforeTaxableWithdrawalGains + gains + headroom;
}
