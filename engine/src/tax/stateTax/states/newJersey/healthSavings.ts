import type { HsaAccountYearFact } from '../../../hsaAndNjIraYearFacts.ts';
import { KnownFacts, type SoldLot } from '../../hsaAdjustment.ts';
import { mergeLeafAdjustments, refusal } from '../../stateAdjustment.ts';
import type { StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';

export function newJerseyHsaCollectionAdjustment(
  accounts: readonly HsaAccountYearFact[] | undefined,
): StateAdjustment {
  if (accounts === undefined) return refusal(NJ_ACTIVITY_UNAVAILABLE);
  return mergeLeafAdjustments(accounts.map(newJerseyHsaAccountAdjustment));
}

/**
 * Adds to taxable income what the account earned, and what an employer paid in without counting it
 * as wages in New Jersey. By law, the owner's own contributions are taxed too. Here they are not.
 */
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

export function newJerseyLots(account: HsaAccountYearFact): readonly SoldLot[] | undefined {
  return account.njAssetDispositions?.map(({ proceeds, njLotBasis }) => ({
    proceeds,
    basis: njLotBasis,
  }));
}

const hsaWarning = (code: string, message: string, ...missingFacts: string[]): StateTaxWarning => ({
  code,
  ruleId: 'nj-hsa-nonconformity',
  message,
  missingFacts,
});

const NJ_ACTIVITY_UNAVAILABLE = hsaWarning(
  'nj-hsa-activity-unavailable',
  'New Jersey HSA activity is unavailable; explicit empty annual activity is required for an exact result.',
  'hsaAccounts',
);
const NJ_ACTIVITY_INCOMPLETE = hsaWarning(
  'nj-hsa-annual-activity-incomplete',
  'New Jersey HSA result is incomplete until annual activity is explicitly complete.',
  'annualActivityComplete',
);
const NJ_GAINS_AMBIGUOUS = hsaWarning(
  'nj-hsa-gain-representation-ambiguous',
  'New Jersey HSA uses either aggregate realized gains or state-basis lots, not both.',
  'realizedGains',
  'njAssetDispositions',
);
const NJ_LOT_INVALID = hsaWarning(
  'nj-hsa-lot-invalid',
  'New Jersey HSA asset disposition rejected: proceeds and lot basis must be finite and nonnegative.',
  'njAssetDispositions',
);
const NJ_CATEGORY_UNKNOWN = hsaWarning(
  'nj-hsa-distribution-category-unknown',
  'New Jersey HSA nonqualified distribution exactness incomplete without NJ category/lot facts; federal inclusion is not copied as NJ cash-distribution income.',
  'njAssetDispositions',
  'interest',
  'dividends',
  'realizedGains',
);
const NJ_DISTRIBUTION_UNKNOWN = hsaWarning(
  'nj-hsa-distribution-category-unknown',
  'New Jersey HSA distribution exactness incomplete: federally included distribution amount is unknown.',
  'nonqualifiedDistributionFederalAmount',
);
