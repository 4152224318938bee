import { isNonNegativeNumber } from '../amounts.ts';
import type { HsaAccountYearFact } from '../hsaAndNjIraYearFacts.ts';
import type { KnownMoney } from '../knownMoney.ts';
import {
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  requireKnown,
} from './stateAdjustment.ts';
import type { StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

/** Absent accounts are unknown and refuse; an empty list is a year without any. */
export function californiaHsaCollectionAdjustment(
  accounts: readonly HsaAccountYearFact[] | undefined,
): StateAdjustment {
  if (accounts === undefined) return refusal(CA_ACTIVITY_UNAVAILABLE);
  return mergeLeafAdjustments(accounts.map(californiaHsaAccountAdjustment));
}

export function newJerseyHsaCollectionAdjustment(
  accounts: readonly HsaAccountYearFact[] | undefined,
): StateAdjustment {
  if (accounts === undefined) return refusal(NJ_ACTIVITY_UNAVAILABLE);
  return mergeLeafAdjustments(accounts.map(newJerseyHsaAccountAdjustment));
}

/** California taxes contributions and earnings as they arise, and so no distribution. */
export function californiaHsaAccountAdjustment(account: HsaAccountYearFact): StateAdjustment {
  if (account.annualActivityComplete !== true) return refusal(CA_ACTIVITY_INCOMPLETE);
  const facts = new KnownFacts();
  const contributions =
    facts.amount('federalHsaDeduction', account.federalHsaDeduction) +
    facts.amount(
      'employerContributionExcludedFederally',
      account.employerContributionExcludedFederally,
    );
  const earnings =
    facts.amount('interest', account.interest) + facts.amount('dividends', account.dividends);
  const federallyIncluded = facts.amount(
    'nonqualifiedDistributionFederalAmount',
    account.nonqualifiedDistributionFederalAmount,
  );
  const lots = californiaLots(account);
  const gains =
    lots === undefined
      ? facts.amount('realizedGains', account.realizedGains)
      : facts.gainOf(lots, CA_LOT_INVALID);
  return facts.change(contributions + earnings + gains - federallyIncluded);
}

/** New Jersey taxes an employer's contributions and the earnings, by its own categories. */
export function newJerseyHsaAccountAdjustment(account: HsaAccountYearFact): StateAdjustment {
  const facts = new KnownFacts();
  const excluded = facts.amount(
    'employerContributionExcludedFederally',
    account.employerContributionExcludedFederally,
  );
  const inWages = facts.amount(
    'employerContributionAlreadyInStateWages',
    account.employerContributionAlreadyInStateWages,
  );
  const contributions = Math.max(0, excluded - inWages);
  const earnings =
    facts.amount('interest', account.interest) + facts.amount('dividends', account.dividends);
  const lots = newJerseyLots(account);
  let gains = 0;
  if (lots === undefined) gains = facts.amount('realizedGains', account.realizedGains);
  else if (account.realizedGains.known) facts.warnings.push(NJ_GAINS_AMBIGUOUS);
  else gains = facts.gainOf(lots, NJ_LOT_INVALID);

  const federallyIncluded = account.nonqualifiedDistributionFederalAmount;
  if (!federallyIncluded.known) facts.warnings.push(NJ_DISTRIBUTION_UNKNOWN);
  else if (federallyIncluded.amount > 0 && (lots ?? []).length === 0) {
    facts.warnings.push(NJ_CATEGORY_UNKNOWN);
  }
  if (account.annualActivityComplete !== true) facts.warnings.push(NJ_ACTIVITY_INCOMPLETE);
  return facts.change(contributions + earnings + gains);
}

/** A part of an account's assets that was sold, with the state's own basis of it. */
interface SoldLot {
  readonly proceeds: number;
  readonly basis: number;
}

export function californiaLots(account: HsaAccountYearFact): readonly SoldLot[] | undefined {
  return account.californiaAssetDispositions?.map(({ proceeds, californiaLotBasis }) => ({
    proceeds,
    basis: californiaLotBasis,
  }));
}

export function newJerseyLots(account: HsaAccountYearFact): readonly SoldLot[] | undefined {
  return account.njAssetDispositions?.map(({ proceeds, njLotBasis }) => ({
    proceeds,
    basis: njLotBasis,
  }));
}

/** Undefined where a figure is no amount. */
export function gainOfLot({ proceeds, basis }: SoldLot): number | undefined {
  const isValid = isNonNegativeNumber(proceeds) && isNonNegativeNumber(basis);
  return isValid ? Math.max(0, proceeds - basis) : undefined;
}

/** Reads an account's facts and remembers which are unknown: one of them voids the whole change. */
class KnownFacts {
  readonly warnings: StateTaxWarning[] = [];

  amount(name: string, money: KnownMoney): number {
    const read = requireKnown(money, name);
    if (read.ok) return read.amount;
    this.warnings.push(read.warning);
    return 0;
  }

  gainOf(lots: readonly SoldLot[], invalid: StateTaxWarning): number {
    let total = 0;
    for (const lot of lots) {
      const gain = gainOfLot(lot);
      if (gain === undefined) this.warnings.push(invalid);
      else total += gain;
    }
    return total;
  }

  change(taxableIncomeDelta: number): StateAdjustment {
    const { warnings } = this;
    return warnings.length > 0
      ? { ...emptyLeafAdjustment(), warnings }
      : { taxableIncomeDelta, taxCredit: 0, warnings };
  }
}

const california = (code: string, message: string, missingFact: string): StateTaxWarning => ({
  code,
  ruleId: 'ca-hsa-nonconformity',
  message,
  missingFacts: [missingFact],
});

const CA_ACTIVITY_UNAVAILABLE = california(
  'ca-hsa-activity-unavailable',
  'California HSA activity is unavailable; explicit empty annual activity is required for an exact result.',
  'hsaAccounts',
);
const CA_ACTIVITY_INCOMPLETE = california(
  'ca-hsa-annual-activity-incomplete',
  'California HSA result is incomplete until annual contribution, gain, and distribution activity is explicitly complete.',
  'annualActivityComplete',
);
const CA_LOT_INVALID = california(
  'ca-hsa-lot-invalid',
  'California HSA disposition requires finite nonnegative proceeds and California basis.',
  'californiaAssetDispositions',
);

const newJersey = (code: string, message: string, ...missingFacts: string[]): StateTaxWarning => ({
  code,
  ruleId: 'nj-hsa-nonconformity',
  message,
  missingFacts,
});

const NJ_ACTIVITY_UNAVAILABLE = newJersey(
  'nj-hsa-activity-unavailable',
  'New Jersey HSA activity is unavailable; explicit empty annual activity is required for an exact result.',
  'hsaAccounts',
);
const NJ_ACTIVITY_INCOMPLETE = newJersey(
  'nj-hsa-annual-activity-incomplete',
  'New Jersey HSA result is incomplete until annual activity is explicitly complete.',
  'annualActivityComplete',
);
const NJ_GAINS_AMBIGUOUS = newJersey(
  'nj-hsa-gain-representation-ambiguous',
  'New Jersey HSA uses either aggregate realized gains or state-basis lots, not both.',
  'realizedGains',
  'njAssetDispositions',
);
const NJ_LOT_INVALID = newJersey(
  'nj-hsa-lot-invalid',
  'New Jersey HSA asset disposition rejected: proceeds and lot basis must be finite and nonnegative.',
  'njAssetDispositions',
);
const NJ_CATEGORY_UNKNOWN = newJersey(
  'nj-hsa-distribution-category-unknown',
  'New Jersey HSA nonqualified distribution exactness incomplete without NJ category/lot facts; federal inclusion is not copied as NJ cash-distribution income.',
  'njAssetDispositions',
  'interest',
  'dividends',
  'realizedGains',
);
const NJ_DISTRIBUTION_UNKNOWN = newJersey(
  'nj-hsa-distribution-category-unknown',
  'New Jersey HSA distribution exactness incomplete: federally included distribution amount is unknown.',
  'nonqualifiedDistributionFederalAmount',
);
