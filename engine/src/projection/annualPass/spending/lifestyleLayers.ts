import type { ExpensePhase, ExpensePlan } from '../../../model/expenses.ts';
import { type SpendingLayers, splitAnnualSpendingLayers } from '../../spendingLayers.ts';
import type { PassState } from '../passState.ts';
import type { YearFacts } from '../yearFacts.ts';
import { abwAnnualPayment } from './abwPayment.ts';

export interface LifestyleYear
  extends Pick<YearFacts, 'year' | 'aliveCount' | 'anyAlive' | 'inflFactor'>,
    Pick<PassState, 'balances'> {
  readonly expenses: ExpensePlan;
  /** Attained this year by the person whose age the spending phases follow. */
  readonly phasesPersonAge: number;
  readonly peopleStateCount: number;
  /** Whether spending follows from the portfolio, and not from the plan's amounts. */
  readonly abwActive: boolean;
  readonly abwRealReturnPct: number;
  readonly abwTiltPct: number;
  readonly abwHorizonYear: number;
  readonly startOfYearBalances: readonly number[];
  /**
   * The portfolio's money outside the accounts: cash without an account, and yields that accounts
   * pay out.
   */
  readonly portfolioCash: number;
}

/** A year's lifestyle spending, in the year's dollars. */
export function annualLifestyleLayers(life: LifestyleYear): SpendingLayers {
  const { expenses, anyAlive, startOfYearBalances } = life;
  if (startOfYearBalances.length !== life.balances.length) {
    throw new Error('ABW opening balances lost positional cardinality');
  }
  if (life.abwActive) {
    const portfolio = startOfYearBalances.reduce(
      (sum, balance) => sum + balance,
      life.portfolioCash,
    );
    const remainingYears = life.abwHorizonYear - life.year + 1;
    const payment = anyAlive
      ? abwAnnualPayment(portfolio, life.abwRealReturnPct, life.abwTiltPct, remainingYears)
      : 0;
    return splitAnnualSpendingLayers({ baseAnnualNominal: payment, requiredAnnualNominal: 0 });
  }
  const { baseAnnual, requiredAnnual = baseAnnual, survivorSpendingPct = 100 } = expenses;
  const isWidowed = life.peopleStateCount > 1 && life.aliveCount === 1;
  const scale = anyAlive
    ? life.inflFactor *
      phaseMultiplier(expenses.phases, life.phasesPersonAge) *
      (isWidowed ? survivorSpendingPct / 100 : 1)
    : 0;
  return splitAnnualSpendingLayers({
    baseAnnualNominal: baseAnnual * scale,
    requiredAnnualNominal: Math.min(requiredAnnual, baseAnnual) * scale,
    idealAnnualNominal: (expenses.idealAnnual ?? 0) * scale,
    excessAnnualNominal: (expenses.excessAnnual ?? 0) * scale,
  });
}

/**
 * The multiplier of the phase that began last. If two began together, the one listed later applies.
 */
function phaseMultiplier(phases: readonly ExpensePhase[], age: number): number {
  let current: Pick<ExpensePhase, 'fromAge' | 'multiplier'> = { fromAge: 0, multiplier: 1 };
  for (const phase of phases) {
    if (phase.fromAge <= age && phase.fromAge >= current.fromAge) current = phase;
  }
  return current.multiplier;
}
