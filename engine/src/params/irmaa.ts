import type { PackFilingStatus, ParameterPack } from './lawPack.ts';

/** The year for which Medicare premiums are charged, and the inflation up to it. */
export interface IrmaaThresholdYear {
  readonly premiumYear: number;
  /** The inflation factor from the pack's year to a year. */
  readonly inflationFactorToYear: (year: number) => number;
  readonly inflationFactorBetween?: (fromYear: number, toYear: number) => number;
}

/** A pack, or only those of its fields from which surcharges are read. */
export type MedicarePack = Pick<ParameterPack, 'year' | 'medicare'>;

/** The top tier's threshold is frozen through 2027: 42 USC 1395r(i)(5)(C). */
export const IRMAA_TOP_TIER_FROZEN_THROUGH_YEAR = 2027;

/** After the freeze, the top tier's threshold grows with prices since August 2026. */
export const IRMAA_TOP_TIER_RESUMED_BASE_YEAR = 2026;

/**
 * The tier of Medicare's income-related surcharge that an income falls into, 0 for none. The top
 * tier begins at its threshold, the others above theirs.
 */
export function irmaaTierForMagi(
  pack: MedicarePack,
  magiTwoYearsPrior: number,
  filingStatus: PackFilingStatus,
  at?: IrmaaThresholdYear,
): number {
  const topTier = pack.medicare.irmaaTiers.length;
  let reached = 0;
  for (let tier = 1; tier <= topTier; tier += 1) {
    const threshold = irmaaTierThreshold(pack, tier - 1, filingStatus, at);
    if (tier === topTier ? magiTwoYearsPrior >= threshold : magiTwoYearsPrior > threshold) {
      reached = tier;
    }
  }
  return reached;
}

/**
 * The income at which a tier, counted from 0, begins: as published or, with `at`, as projected for
 * its premium year.
 */
export function irmaaTierThreshold(
  pack: MedicarePack,
  tierIndex: number,
  filingStatus: PackFilingStatus,
  at?: IrmaaThresholdYear,
): number {
  const { irmaaTiers } = pack.medicare;
  const published = irmaaTiers[tierIndex]?.magiOver[filingStatus];
  if (published === undefined) {
    throw new RangeError(`the ${pack.year} pack has no IRMAA tier of index ${tierIndex}`);
  }
  if (at === undefined) return published;
  if (tierIndex === irmaaTiers.length - 1) return topTierThreshold(pack.year, published, at);
  return published * at.inflationFactorToYear(at.premiumYear);
}

function topTierThreshold(packYear: number, published: number, at: IrmaaThresholdYear): number {
  const { premiumYear, inflationFactorToYear } = at;
  if (packYear > IRMAA_TOP_TIER_FROZEN_THROUGH_YEAR) {
    return roundToNearestThousand(published * inflationFactorToYear(premiumYear));
  }
  if (premiumYear <= IRMAA_TOP_TIER_FROZEN_THROUGH_YEAR) return published;
  return roundToNearestThousand(published * factorSinceIndexingResumed(packYear, at));
}

function factorSinceIndexingResumed(packYear: number, at: IrmaaThresholdYear): number {
  const priceYear = at.premiumYear - 1;
  if (at.inflationFactorBetween !== undefined) {
    return at.inflationFactorBetween(IRMAA_TOP_TIER_RESUMED_BASE_YEAR, priceYear);
  }
  if (packYear !== IRMAA_TOP_TIER_RESUMED_BASE_YEAR) {
    throw new RangeError(
      `IRMAA top-tier indexing resumes from August 2026 under 42 USC 1395r(i)(5)(C)(ii), a base a ${packYear} pack cannot measure from through inflationFactorToYear; pass IrmaaThresholdYear.inflationFactorBetween`,
    );
  }
  return at.inflationFactorToYear(priceYear);
}

/** Halves go up. */
export function roundToNearestThousand(amount: number): number {
  return Math.round(amount / 1_000) * 1_000;
}
