import type { PackFilingStatus, ParameterPack } from '../params/lawPack.ts';

/**
 * IRC § 1(h)(1): the tax rates of gains above the two breakpoints. Below the first, the rate is 0.
 */
const RATE_15 = 0.15;
const RATE_20 = 0.2;

/** The tax on long-term gains and qualified dividends, which lie on top of the ordinary income. */
export function capitalGainsTaxStacked(
  pack: ParameterPack,
  taxStatus: PackFilingStatus,
  ordinaryTaxable: number,
  preferentialIncome: number,
): number {
  if (preferentialIncome <= 0) return 0;
  const start15 = pack.capitalGains.rate15StartsAbove[taxStatus];
  const start20 = pack.capitalGains.rate20StartsAbove[taxStatus];
  const top = ordinaryTaxable + preferentialIncome;
  const at15 = Math.max(0, Math.min(top, start20) - Math.max(ordinaryTaxable, start15));
  const at20 = Math.max(0, top - Math.max(ordinaryTaxable, start20));
  return at15 * RATE_15 + at20 * RATE_20;
}

/** The part of the minimum tax's income that stays free, less for high incomes (IRC § 55(d)). */
export function amtExemptionAfterPhaseOut(
  pack: ParameterPack,
  taxStatus: PackFilingStatus,
  alternativeMinimumTaxableIncome: number,
): number {
  const { exemption, exemptionPhaseOutStart, exemptionPhaseOutRatePct } = pack.federalTax.amt;
  const excess = Math.max(0, alternativeMinimumTaxableIncome - exemptionPhaseOutStart[taxStatus]);
  return Math.max(0, exemption[taxStatus] - (excess * exemptionPhaseOutRatePct) / 100);
}

/**
 * The minimum tax on the income above the exemption. Gains are taxed as in the regular tax, on top
 * of the ordinary income there: IRC § 55(b)(3).
 */
export function tentativeMinimumTax(
  pack: ParameterPack,
  taxStatus: PackFilingStatus,
  taxableExcess: number,
  preferentialIncome: number,
  ordinaryTaxable: number,
): number {
  if (taxableExcess <= 0) return 0;
  const preferential = Math.min(Math.max(0, preferentialIncome), taxableExcess);
  return (
    amtOrdinaryRateTax(pack, taxableExcess - preferential) +
    capitalGainsTaxStacked(pack, taxStatus, ordinaryTaxable, preferential)
  );
}

export function amtOrdinaryRateTax(pack: ParameterPack, taxableExcess: number): number {
  if (taxableExcess <= 0) return 0;
  const { rate26Pct, rate28Pct, rate28StartsAbove } = pack.federalTax.amt;
  const at26 = Math.min(taxableExcess, rate28StartsAbove);
  return (at26 * rate26Pct + (taxableExcess - at26) * rate28Pct) / 100;
}
