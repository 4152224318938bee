import type { StateRecord } from '../../params/state/stateRecord.ts';
import { stateTaxableSocialSecurity } from './federalFacts.ts';
import {
  californiaHsaCollectionAdjustment,
  newJerseyHsaCollectionAdjustment,
} from './hsaAdjustment.ts';
import { legacyHsaToAccountFacts } from './incomeComponents.ts';
import { stateOwnRelief } from './ownRelief.ts';
import { personalExemptions } from './personalExemptions.ts';
import { stateDirectQcdAdjustment, stateDirectQcdCollectionAdjustment } from './qcdAdjustment.ts';
import { retirementRelief } from './retirementRelief.ts';
import { emptyLeafAdjustment, refusal } from './stateAdjustment.ts';
import { coloradoAddback, stateDeduction } from './stateDeduction.ts';
import { type StateReturn, stateReturnOf } from './stateReturn.ts';
import type {
  StateAdjustment,
  StateTaxableIncomeResult,
  StateTaxInput,
  StateTaxOptions,
  StateTaxWarning,
} from './stateTaxTypes.ts';

/** Goes from a household's income to the income that a state taxes, as the state's form does. */
export function computeStateTaxableIncomeResult(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxableIncomeResult {
  if (!record.hasIncomeTax) return { taxableIncome: 0, taxCredit: 0, warnings: [] };

  const stateReturn = stateReturnOf(record, input, options);
  const warnings: StateTaxWarning[] = [];
  let taxCredit = 0;
  const changeBy = (adjustment: StateAdjustment): number => {
    taxCredit += adjustment.taxCredit;
    if (adjustment.warnings.length > 0) warnings.push(...adjustment.warnings);
    return adjustment.taxableIncomeDelta;
  };

  const socialSecurity = includedSocialSecurity(stateReturn);
  let income = incomeWithoutGains(input) + capitalResult(stateReturn) + socialSecurity;
  income += changeBy(retirementRelief(stateReturn));
  const charitableChange = changeBy(charitableDistributions(stateReturn));
  income += charitableChange;
  income += changeBy(hsaIncome(stateReturn));
  const grossIncome = Math.max(0, income);

  income += changeBy(
    stateOwnRelief(stateReturn, { socialSecurity, charitableChange, grossIncome }),
  );
  const stateIncome = Math.max(0, income);

  const deduction = stateDeduction(stateReturn, stateIncome);
  income += changeBy(deduction);
  income += changeBy(coloradoAddback(stateReturn, -deduction.taxableIncomeDelta));
  income += changeBy(personalExemptions(stateReturn, stateIncome));

  return {
    taxableIncome: Math.max(0, income),
    stateIncome,
    ...(record.code === 'NJ' && { newJerseyGrossIncome: grossIncome }),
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

/** Where a loss on property counts against gains only: N.J.S.A. 54A:5-2, 72 P.S. § 7303(a). */
const LOSSES_ONLY_AGAINST_GAINS: readonly string[] = ['NJ', 'PA'];

/** The share that a state taxes is of gains. A loss counts whole. */
function capitalResult({ record, input }: StateReturn): number {
  const realized =
    record.capitalLossCarryforwardConformity === 'currentYearOnly'
      ? input.realizedCapitalGainsBeforeCarryforward
      : undefined;
  const result = realized ?? input.capitalGains;
  if (result <= 0) return LOSSES_ONLY_AGAINST_GAINS.includes(record.code) ? 0 : result;
  return (result * taxablePctOfGains(record)) / 100;
}

export function taxablePctOfGains({
  capitalGainsTaxablePct,
  capitalGainsAsOrdinary,
}: StateRecord): number {
  return capitalGainsTaxablePct ?? (capitalGainsAsOrdinary ? 100 : 0);
}

/** West Virginia's form has the benefits in its income before it subtracts them. */
function includedSocialSecurity({ record, input, options }: StateReturn): number {
  return record.taxesSocialSecurity || record.code === 'WV'
    ? stateTaxableSocialSecurity(input, options)
    : 0;
}

function charitableDistributions({ record, options }: StateReturn): StateAdjustment {
  const { qcdEventsWithheld, qcdEvents, qcdFacts, njIraOwnerPools } = options;
  const packPolicy = record.directQcdPolicy;
  if (qcdEventsWithheld) return refusal(CHARITABLE_DISTRIBUTIONS_WITHHELD);
  if (qcdEvents !== undefined) {
    return stateDirectQcdCollectionAdjustment({
      events: qcdEvents,
      packPolicy,
      njPools: njIraOwnerPools,
    });
  }
  return qcdFacts === undefined
    ? emptyLeafAdjustment()
    : stateDirectQcdAdjustment(qcdFacts, packPolicy);
}

const CHARITABLE_DISTRIBUTIONS_WITHHELD: StateTaxWarning = {
  code: 'state-qcd-events-withheld',
  ruleId: 'state-direct-qcd-conformity',
  message:
    "The year's charitable distributions are not established; no state adjustment is made for them.",
  missingFacts: ['stateQcdEventFacts'],
};

/** The accounts' facts are the whole year's, of which a part-year resident has the months. */
function hsaIncome({ record, options, slice }: StateReturn): StateAdjustment {
  if (record.hsaConformity === undefined) return emptyLeafAdjustment();
  const accounts =
    options.hsaAccounts ?? (options.hsaFacts && [legacyHsaToAccountFacts(options.hsaFacts)]);
  const ofYear =
    record.hsaConformity === 'nonconformingCalifornia'
      ? californiaHsaCollectionAdjustment(accounts)
      : newJerseyHsaCollectionAdjustment(accounts);
  return { ...ofYear, taxableIncomeDelta: ofYear.taxableIncomeDelta * slice.undated };
}
