export interface CapitalLossNetting {
  readonly ordinaryAfter: number;
  /** Negative: the loss that is deducted from ordinary income. */
  readonly netCapitalGain: number;
  readonly usedAgainstGains: number;
  readonly usedAgainstOrdinary: number;
  readonly remaining: number;
}

/**
 * Nets the year's capital result with the losses carried from earlier years (IRC §§ 1211(b) and
 * 1212(b)). The deducted loss reaches the tax as a negative gain; ordinary income stays whole.
 */
export function applyCapitalLossCarryforward(
  carryforward: number,
  ordinaryIncome: number,
  capitalGains: number,
  ordinaryOffsetLimit: number,
): CapitalLossNetting {
  const carriedLoss = Math.max(0, carryforward);
  const gain = Math.max(0, capitalGains);
  const loss = Math.max(0, -capitalGains);
  const usedAgainstGains = Math.min(carriedLoss, gain);
  const leftOver = carriedLoss - usedAgainstGains + loss;
  // By law, a year without income uses up less of the loss (IRC § 1212(b)(2)). Here it uses up the
  // whole deduction.
  const usedAgainstOrdinary = Math.min(leftOver, Math.max(0, ordinaryOffsetLimit));
  return {
    ordinaryAfter: Math.max(0, ordinaryIncome),
    netCapitalGain: gain - usedAgainstGains - usedAgainstOrdinary,
    usedAgainstGains,
    usedAgainstOrdinary,
    remaining: leftOver - usedAgainstOrdinary,
  };
}
