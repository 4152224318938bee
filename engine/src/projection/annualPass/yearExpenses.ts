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

export const NO_EXPENSES: Readonly<YearExpenses> = {
  baseSpending: 0,
  oneTimeGoals: 0,
  debtService: 0,
  propertyCosts: 0,
  healthcare: 0,
  insurancePremiums: 0,
  careCost: 0,
  ltcBenefit: 0,
  requiredSpending: 0,
  targetSpending: 0,
  idealSpending: 0,
  excessSpending: 0,
  intendedSpending: 0,
  guardrailFactor: 1,
  total: 0,
};
