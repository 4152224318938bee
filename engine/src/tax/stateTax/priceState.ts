/*
 * Turns a state's record and a year's input into tax. Taxable income comes first, then the tax
 * from the brackets or the state's own step, then credits and any surtax, and last the local tax,
 * which credits cannot reduce. Warnings gather along the way and decide the status at the end.
 * Basis pools are reported beside the tax and affect it only through a warning.
 */
import { hsaBasisPools, njIraBasisPools, pensionBasisPools } from './basisPools.ts';
import { bracketTax, scheduleOf } from './bracketTax.ts';
import { resolvedDistributions } from './callOptions.ts';
import { withLikelyFacts } from './likelyFacts.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { stateLawOf } from './stateLaws.ts';
import { computeStateTaxableIncomeResult } from './stateTaxableIncome.ts';
import type {
  PricedCredit,
  PricedTax,
  StatePricing,
  StateTaxableIncomeResult,
  StateTaxInput,
  StateTaxOptions,
  StateTaxWarning,
  StateTaxYearResult,
} from './stateTaxTypes.ts';

/** The steps that `priceState` leaves to its caller. */
export interface PricingDeferrals {
  /**
   * If true, the state's own credit is skipped, and the caller must compute it; credits that come
   * with the income still count.
   */
  readonly credit?: boolean;
}

/** A year's tax under one state's record: its income, the tax on it, credits, and the local tax. */
export function priceState(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
  deferrals: PricingDeferrals = {},
): { readonly result: StateTaxYearResult; readonly income: StateTaxableIncomeResult } {
  const income = computeStateTaxableIncomeResult(record, input, options);
  const { taxableIncome } = income;
  // A copy, because more warnings are pushed below and the income is returned as well.
  const warnings = [...income.warnings];
  let { taxCredit } = income;
  let beforeCredits = 0;
  let localTax = 0;
  // Without an income tax, the local tax stays 0 too, but warnings and basis pools are still
  // reported.
  if (record.hasIncomeTax) {
    const law = stateLawOf(record.code);
    const pricing: StatePricing = {
      record,
      input,
      options,
      taxableIncome,
      tax: bracketTax(scheduleOf(record, input, options), taxableIncome),
    };
    // The state's own step replaces the bracket tax altogether; it receives that tax in `pricing`
    // and may build on it.
    const priced = ownStep(pricing, law.tax) ?? { tax: pricing.tax, warnings: [] };
    // The credit must come after the tax step, since it is given the tax that step arrived at.
    const credit =
      (deferrals.credit ? null : ownStep({ ...pricing, tax: priced.tax }, law.credit)) ?? NO_CREDIT;
    warnings.push(...priced.warnings, ...credit.warnings);
    taxCredit += credit.taxCredit;
    // The surtax is handed `pricing`, whose `tax` is still the bracket tax, even where the state's
    // own step has replaced it.
    beforeCredits = priced.tax + (law.surtax?.(pricing) ?? 0);
    // The rate is in percent, so 42,000 at 2 gives 840. A missing or negative rate counts as 0.
    localTax = (taxableIncome * Math.max(0, options.localRatePct ?? 0)) / 100;
  }
  // Cut off at 0 before the local tax is added, so unused credit is lost instead of reducing the
  // local tax.
  const stateTax = Math.max(0, beforeCredits - taxCredit);
  const totalTax = Math.max(0, stateTax + localTax);

  const pools = basisPools(record.code, options);
  // Must come before the result is built, because the status is read from the number of warnings.
  if (isTransitionIncomplete(pools)) warnings.push(BASIS_TRANSITION_INCOMPLETE);
  return {
    result: {
      amount: totalTax,
      taxableIncome,
      stateTax,
      localTax,
      totalTax,
      taxCredit,
      status: warnings.length === 0 ? 'complete' : 'incomplete',
      warnings,
      ...pools,
    },
    income,
  };
}

/**
 * One shared object, frozen together with its list of warnings so that no user can alter it for
 * the others.
 */
export const NO_TAX: StateTaxYearResult = Object.freeze({
  amount: 0,
  taxableIncome: 0,
  stateTax: 0,
  localTax: 0,
  totalTax: 0,
  taxCredit: 0,
  status: 'complete',
  warnings: Object.freeze([]),
});

/** Like `priceState`, but without the income behind the result. */
export function computeStateTaxDetailResult(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxYearResult {
  return priceState(record, input, options).result;
}

/** Null where the state has no such step of its own. */
function ownStep<Step extends PricedTax | PricedCredit>(
  pricing: StatePricing,
  step: ((pricing: StatePricing) => Step) | undefined,
): Step | null {
  // Callers use the null to fall back on the bracket tax or on no credit.
  if (step === undefined) return null;
  const { record, input, options } = pricing;
  return withLikelyFacts(record, input, options, (known) => step({ ...pricing, options: known }));
}

const NO_CREDIT: PricedCredit = { taxCredit: 0, warnings: [] };

export type BasisPools = Pick<
  StateTaxYearResult,
  'hsaBasisPools' | 'njIraBasisPools' | 'pensionBasisPools'
>;

/**
 * A kind without pools is left out as a key rather than set to undefined, which
 * `isTransitionIncomplete` relies on when it walks the values.
 */
function basisPools(code: string, options: StateTaxOptions): BasisPools {
  const ofHsas = hsaBasisPools(code, options.hsaAccounts);
  const ofNjIras = njIraBasisPools(code, options.njIraOwnerPools);
  const ofPensions = pensionBasisPools(code, resolvedDistributions(options));
  return {
    ...(ofHsas && { hsaBasisPools: ofHsas }),
    ...(ofNjIras && { njIraBasisPools: ofNjIras }),
    ...(ofPensions && { pensionBasisPools: ofPensions }),
  };
}

/**
 * One incomplete pool of any kind is enough; without pools the answer is false.
 */
export function isTransitionIncomplete(pools: BasisPools): boolean {
  return Object.values(pools).some((ofKind) =>
    ofKind.some(({ status }) => status === 'incomplete'),
  );
}

export const BASIS_TRANSITION_INCOMPLETE: StateTaxWarning = {
  code: 'state-basis-transition-incomplete',
  message:
    'The annual state basis transition requires complete account, contribution and distribution facts.',
  missingFacts: ['stateBasisPoolFacts'],
};
