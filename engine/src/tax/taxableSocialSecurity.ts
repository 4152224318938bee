import type { PackFilingStatus, ParameterPack } from '../params/lawPack.ts';

/**
 * IRC § 86(a): each dollar of income above a tier's start makes this much of the benefits taxable,
 * up to the same share of all benefits.
 */
export const TIER_50_SHARE = 0.5;
export const TIER_85_SHARE = 0.85;

/** The part of the year's Social Security benefits that counts as income. */
export function taxableSocialSecurity(
  pack: ParameterPack,
  returnStatus: PackFilingStatus,
  agiExcludingSs: number,
  ssBenefits: number,
  taxExemptInterest = 0,
  foreignExclusionAddback = 0,
): number {
  if (ssBenefits <= 0) return 0;
  const tier50Start = pack.ssBenefitTaxation.tier50Start[returnStatus];
  const tier85Start = pack.ssBenefitTaxation.tier85Start[returnStatus];
  const halfOfBenefits = ssBenefits / 2;
  const provisionalIncome =
    agiExcludingSs +
    Math.max(0, taxExemptInterest) +
    Math.max(0, foreignExclusionAddback) +
    halfOfBenefits;
  if (provisionalIncome <= tier50Start) return 0;
  if (provisionalIncome <= tier85Start) {
    return Math.min(halfOfBenefits, TIER_50_SHARE * (provisionalIncome - tier50Start));
  }
  return Math.min(
    TIER_85_SHARE * ssBenefits,
    TIER_85_SHARE * (provisionalIncome - tier85Start) +
      Math.min(halfOfBenefits, TIER_50_SHARE * (tier85Start - tier50Start)),
  );
}
