/**
 * What heirs pay income tax on of one traditional account: its balance less its share of the money
 * in all of them that was taxed before.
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
