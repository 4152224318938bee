/**
 * The part of a traditional account's balance on which heirs pay income tax: the balance less its
 * share of the after-tax money in all traditional accounts.
 */
export function estateTraditionalTaxableBase(
  grossBalance: number,
  endingTraditionalBalance: number,
  endingNondeductibleIraBasis: number,
): number {
  if (endingTraditionalBalance <= 0) return Math.max(0, grossBalance);
  const basis = Math.min(endingNondeductibleIraBasis, endingTraditionalBalance);
  return Math.max(0, grossBalance - basis * (grossBalance / endingTraditionalBalance));
}
