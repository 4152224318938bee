import { agedCount } from './age65EligibleCount.ts';
import { stateTaxableSocialSecurity } from './federalFacts.ts';
import { legacyHsaToAccountFacts } from './incomeComponents.ts';
import { personalExemptions } from './personalExemptions.ts';
import { eventOfSingleGift, stateDirectQcdCollectionAdjustment } from './qcdAdjustment.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { retirementRelief } from './retirementRelief.ts';
import { emptyLeafAdjustment, refusal, subtraction } from './stateAdjustment.ts';
import { recordDeduction } from './stateDeduction.ts';
import type { StateLaw } from './stateLaw.ts';
import { stateLawOf } from './stateLaws.ts';
import { stateReturnOf } from './stateReturn.ts';
import type {
  StateAdjustment,
  StateReturn,
  StateTaxableIncomeResult,
  StateTaxInput,
  StateTaxOptions,
  StateTaxWarning,
} from './stateTaxTypes.ts';
import { taxablePctOfGains } from './taxablePctOfGains.ts';

/** Calculates a household's taxable income in one state. */
export function computeStateTaxableIncomeResult(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxableIncomeResult {
  if (!record.hasIncomeTax) return { taxableIncome: 0, taxCredit: 0, warnings: [] };

  const law = stateLawOf(record.code);
  const stateReturn = stateReturnOf(record, input, options);
  const warnings: StateTaxWarning[] = [];
  let taxCredit = 0;
  const changeBy = (adjustment: StateAdjustment): number => {
    taxCredit += adjustment.taxCredit;
    if (adjustment.warnings.length > 0) warnings.push(...adjustment.warnings);
    return adjustment.taxableIncomeDelta;
  };

  const socialSecurity = includedSocialSecurity(stateReturn, law);
  let income = incomeWithoutGains(input) + capitalResult(stateReturn) + socialSecurity;
  income += changeBy(retirementRelief(stateReturn));
  const charitableChange = changeBy(charitableDistributions(stateReturn, law));
  income += charitableChange;
  income += changeBy(healthSavings(stateReturn, law));
  const grossIncome = Math.max(0, income);

  const soFar = { socialSecurity, charitableChange, grossIncome };
  if (law.relief !== undefined) income += changeBy(law.relief(stateReturn, soFar));
  income -= subtractionFromAge65(stateReturn);
  const stateIncome = Math.max(0, income);

  income += changeBy(deduction(stateReturn, law, stateIncome));
  income += changeBy(personalExemptions(stateReturn, stateIncome));

  return {
    taxableIncome: Math.max(0, income),
    stateIncome,
    grossIncome,
    taxCredit,
    warnings,
  };
}

export function computeStateTaxableIncome(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): number {
  return computeStateTaxableIncomeResult(record, input, options).taxableIncome;
}

/** Interest on U.S. obligations is exempt from every state's income tax: 31 U.S.C. § 3124. */
export function incomeWithoutGains({
  ordinaryIncome,
  usGovernmentInterest = 0,
  qualifiedDividends = 0,
}: StateTaxInput): number {
  return (
    Math.max(0, ordinaryIncome - Math.max(0, usGovernmentInterest)) +
    Math.max(0, qualifiedDividends)
  );
}

/**
 * The capital result that enters the state's income. A state may tax only a part of a gain, but a
 * loss counts in full, unless it may only offset gains.
 */
function capitalResult({ record, input }: StateReturn): number {
  const realized =
    record.capitalLossCarryforwardConformity === 'currentYearOnly'
      ? input.realizedCapitalGainsBeforeCarryforward
      : undefined;
  const result = realized ?? input.capitalGains;
  if (result <= 0) return record.lossesOnlyAgainstGains ? 0 : result;
  return (result * taxablePctOfGains(record)) / 100;
}

function includedSocialSecurity(
  { record, input, options }: StateReturn,
  { subtractsSocialSecurity }: StateLaw,
): number {
  return record.taxesSocialSecurity || subtractsSocialSecurity
    ? stateTaxableSocialSecurity(input, options)
    : 0;
}

function charitableDistributions(
  { record, options }: StateReturn,
  { charitableGifts: own, creditedGift }: StateLaw,
): StateAdjustment {
  const { qcdEventsWithheld, qcdEvents, qcdFacts, njIraOwnerPools } = options;
  if (qcdEventsWithheld) return refusal(CHARITABLE_DISTRIBUTIONS_WITHHELD);
  if (qcdEvents === undefined && qcdFacts !== undefined && own !== undefined) {
    return own.ofSingleGift(qcdFacts);
  }
  const events = qcdEvents ?? (qcdFacts === undefined ? [] : [eventOfSingleGift(qcdFacts)]);
  return (
    own?.ofYear(events, njIraOwnerPools) ??
    stateDirectQcdCollectionAdjustment({
      events,
      packPolicy: record.directQcdPolicy,
      creditedGift,
    })
  );
}

const CHARITABLE_DISTRIBUTIONS_WITHHELD: StateTaxWarning = {
  code: 'state-qcd-events-withheld',
  ruleId: 'state-direct-qcd-conformity',
  message:
    "The year's charitable distributions are not established; no state adjustment is made for them.",
  missingFacts: ['stateQcdEventFacts'],
};

/**
 * The accounts' facts are those of the whole year. For a part-year resident, the share of the
 * resident months applies.
 */
function healthSavings(
  { options, slice }: StateReturn,
  { healthSavings: own }: StateLaw,
): StateAdjustment {
  if (own === undefined) return emptyLeafAdjustment();
  const accounts =
    options.hsaAccounts ?? (options.hsaFacts && [legacyHsaToAccountFacts(options.hsaFacts)]);
  const adjustment = own.adjustment(accounts);
  return { ...adjustment, taxableIncomeDelta: adjustment.taxableIncomeDelta * slice.undated };
}

function subtractionFromAge65({ record, input, options, slice }: StateReturn): number {
  const { subtractionFromAge65: each = 0 } = record;
  return each === 0 ? 0 : each * agedCount(input, options) * slice.exemption;
}

function deduction(
  stateReturn: StateReturn,
  { deduction: own }: StateLaw,
  stateIncome: number,
): StateAdjustment {
  const { standardDeductionAllowedOverride: allowed } = stateReturn.options;
  if (allowed !== undefined) return subtraction(allowed);
  return (own ?? recordDeduction)(stateReturn, stateIncome);
}
