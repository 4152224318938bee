/** A year's lifestyle spending, from what no guardrail cuts to what is funded last. */
export interface LifestyleLayers {
  readonly requiredLifestyle: number;
  readonly targetLifestyle: number;
  readonly idealLifestyle: number;
  readonly excessLifestyle: number;
}

export interface SpendingLayers extends LifestyleLayers {
  /** The same amount as `targetLifestyle`: target spending above the required part. */
  readonly discretionaryLifestyle: number;
}

interface AnnualSpending {
  readonly baseAnnualNominal: number;
  /** A part of `baseAnnualNominal`. */
  readonly requiredAnnualNominal: number;
  readonly idealAnnualNominal?: number | undefined;
  readonly excessAnnualNominal?: number | undefined;
}

export function splitAnnualSpendingLayers({
  baseAnnualNominal,
  requiredAnnualNominal,
  idealAnnualNominal = 0,
  excessAnnualNominal = 0,
}: AnnualSpending): SpendingLayers {
  const discretionary = Math.max(0, baseAnnualNominal - requiredAnnualNominal);
  return {
    requiredLifestyle: requiredAnnualNominal,
    discretionaryLifestyle: discretionary,
    targetLifestyle: discretionary,
    idealLifestyle: Math.max(0, idealAnnualNominal),
    excessLifestyle: Math.max(0, excessAnnualNominal),
  };
}

export interface LayeredShortfall {
  readonly requiredShortfall: number;
  /** Includes `requiredShortfall`. */
  readonly targetShortfall: number;
  readonly idealShortfall: number;
  readonly excessShortfall: number;
}

interface FundedYear {
  readonly requiredSpending: number;
  /** Includes `requiredSpending`. */
  readonly targetSpending: number;
  readonly idealSpending?: number | undefined;
  readonly excessSpending?: number | undefined;
  /**
   * The year's expenses without taxes, including the part that `withdrawalShortfall` leaves unpaid.
   */
  readonly fundedSpending: number;
  /**
   * The money that the year lacks in all. It counts against spending, even if a part of it was
   * needed for taxes or contributions.
   */
  readonly withdrawalShortfall: number;
}

/**
 * Divides a shortfall among the layers. The lower layers are paid first, so the highest ones lack
 * money first.
 */
export function attributeShortfall({
  requiredSpending,
  targetSpending,
  idealSpending = 0,
  excessSpending = 0,
  fundedSpending,
  withdrawalShortfall,
}: FundedYear): LayeredShortfall {
  const required = Math.max(0, requiredSpending);
  const target = Math.max(required, targetSpending);
  const ideal = Math.max(0, idealSpending);
  const excess = Math.max(0, excessSpending);
  const paid = Math.max(0, fundedSpending - Math.max(0, withdrawalShortfall));
  const missing = (layer: number, paidForIt: number) => Math.max(0, layer - Math.max(0, paidForIt));
  return {
    requiredShortfall: missing(required, paid),
    targetShortfall: missing(target, paid),
    idealShortfall: missing(ideal, paid - target),
    excessShortfall: missing(excess, paid - target - ideal),
  };
}
