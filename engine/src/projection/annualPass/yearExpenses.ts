/** What a year costs, in the order in which it is published. */
export interface YearExpenses {
  baseSpending: number;
  oneTimeGoals: number;
  debtService: number;
  propertyCosts: number;
  healthcare: number;
  insurancePremiums: number;
  careCost: number;
  /** What policies pay towards care. It lowers the total. */
  ltcBenefit: number;
  requiredSpending: number;
  targetSpending: number;
  idealSpending: number;
  excessSpending: number;
  /** With what the guardrails held back and the goals that were given up. */
  intendedSpending: number;
  /** The part of the discretionary spending that the guardrails let through; above 1 for a raise. */
  guardrailFactor: number;
  total: number;
}
