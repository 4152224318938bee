/**
 * The part of a traditional account's balance that is taxed as income of its heirs: the balance
 * less its share of the after-tax money in owned IRAs. All traditional accounts share this money in
 * proportion to their balances, even employer plans and inherited accounts.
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
