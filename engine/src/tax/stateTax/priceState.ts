import type { StateRecord } from '../../params/state/stateRecord.ts';
import { taxParameterFilingStatus } from '../filingStatus.ts';
import { hsaBasisPools, njIraBasisPools, pensionBasisPools } from './basisPools.ts';
import { bracketTax } from './bracketTax.ts';
import { resolvedDistributions } from './callOptions.ts';
import { federalFactsFor } from './federalFacts.ts';
import { withLikelyFacts } from './likelyFacts.ts';
import { hawaiiTaxForStatus } from './states/hawaii.ts';
import { iowaAlternateOrMinimumTax } from './states/iowa.ts';
import { marylandCapitalGainSurtax } from './states/maryland.ts';
import { massachusettsTaxOnTaxableIncome } from './states/massachusetts.ts';
import { montanaTaxWithLtcg } from './states/montana.ts';
import { oregonRetirementCredit } from './states/oregon.ts';
import { utahNonrefundableCredit } from './states/utah.ts';
import { vermontTaxBeforeCredits } from './states/vermont.ts';
import { wisconsinBrackets } from './states/wisconsin.ts';
import { computeStateTaxableIncomeResult, taxablePctOfGains } from './stateTaxableIncome.ts';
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

/** What a caller applies itself after this pricing. */
export interface PricingDeferrals {
  readonly oregonRetirementCredit?: boolean;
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
  const warnings = [...income.warnings];
  let { taxCredit } = income;
  let beforeCredits = 0;
  let localTax = 0;
  if (record.hasIncomeTax) {
    const pricing: StatePricing = { record, input, options, taxableIncome, tax: 0 };
    const priced = withLikelyFacts(input, options, (known) =>
      taxBeforeCredits({ ...pricing, options: known }),
    );
    const credit = withLikelyFacts(input, options, (known) =>
      ownCredit({ ...pricing, options: known, tax: priced.tax }, deferrals),
    );
    warnings.push(...priced.warnings, ...credit.warnings);
    taxCredit += credit.taxCredit;
    beforeCredits = priced.tax + capitalGainSurtax(pricing);
    localTax = (taxableIncome * Math.max(0, options.localRatePct ?? 0)) / 100;
  }
  const stateTax = Math.max(0, beforeCredits - taxCredit);
  const totalTax = Math.max(0, stateTax + localTax);

  const pools = basisPools(record.code, options);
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

/** The tax of a year that a household spent wholly in one state. */
export function computeStateTaxDetailResult(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxYearResult {
  return priceState(record, input, options).result;
}

function taxBeforeCredits(pricing: StatePricing): PricedTax {
  const { record, input, options, taxableIncome } = pricing;
  const { householdFacts } = options;
  const filingStatus = householdFacts?.stateFilingStatus;
  const taxStatus = taxParameterFilingStatus(input.filingStatus);
  const ofSchedule = () => bracketTax(record.brackets[taxStatus], taxableIncome);
  switch (record.code) {
    case 'HI': {
      if (filingStatus !== 'headOfHousehold') return exactly(ofSchedule());
      const { single, marriedFilingJointly } = record.brackets;
      return exactly(
        hawaiiTaxForStatus(
          taxableIncome,
          single,
          marriedFilingJointly,
          record.bracketsHeadOfHousehold,
        ),
      );
    }
    case 'IA':
      return iowaAlternateOrMinimumTax({
        ordinaryTax: ofSchedule(),
        filingStatus: filingStatus ?? taxStatus,
        testNetIncome: householdFacts?.iowaTestNetIncome,
        seniorForThreshold: householdFacts?.iowaSeniorForThreshold === true,
        config: record.iowaAlternateTax,
        householdFacts,
        taxableIncome,
      });
    case 'MA':
      return exactly(massachusettsTaxOnTaxableIncome(taxableIncome, record.massachusettsRates));
    case 'MT':
      return record.montanaLtcg === undefined
        ? exactly(ofSchedule())
        : montanaTaxWithLtcg({ ...pricing, tax: ofSchedule() });
    case 'VT':
      return vermontTaxBeforeCredits(pricing);
    case 'WI':
      return exactly(
        filingStatus === undefined
          ? ofSchedule()
          : bracketTax(wisconsinBrackets(record, filingStatus), taxableIncome),
      );
    default:
      return exactly(ofSchedule());
  }
}

function exactly(tax: number): PricedTax {
  return { tax, warnings: [] };
}

function ownCredit(pricing: StatePricing, deferrals: PricingDeferrals): PricedCredit {
  const { record, options, tax } = pricing;
  if (record.code === 'OR' && !deferrals.oregonRetirementCredit) {
    return oregonRetirementCredit(record, options, tax);
  }
  return record.code === 'UT' ? utahNonrefundableCredit(pricing) : { taxCredit: 0, warnings: [] };
}

/** Maryland's, on top of the tax that credits were measured against. */
function capitalGainSurtax({ record, input, options }: StatePricing): number {
  const config = record.marylandCapitalGainSurtax;
  if (config === undefined || input.capitalGains <= 0) return 0;
  return marylandCapitalGainSurtax({
    config,
    federalAgi: federalFactsFor(input, options)().agi,
    netCapitalGain: (input.capitalGains * taxablePctOfGains(record)) / 100,
  });
}

export type BasisPools = Pick<
  StateTaxYearResult,
  'hsaBasisPools' | 'njIraBasisPools' | 'pensionBasisPools'
>;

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
