import type { BalanceAccount } from '#engine/model/balanceAccounts.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { simulatePlan } from '#engine/projection/simulate/simulatePlan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';

/** Returns the projected years of a plan or a variant of it. Empty if it cannot be projected. */
export type ProjectedYears = (plan: Plan) => readonly YearResult[];

/** Projects each plan once. */
export function createProjectedYears(startYear: number): ProjectedYears {
  const known = new Map<Plan, readonly YearResult[]>();
  return (plan) =>
    known.getOrInsertComputed(plan, () => {
      try {
        return simulatePlan(plan, { startYear, taxCalculator: taxCalculatorFor(plan) }).years;
      } catch {
        // The projection can fail on entries that are too large. Without any years, a comparison of
        // two projections finds no difference.
        return [];
      }
    });
}

const TOLERANCE = 1e-8;

export const isPositive = (amount: number): boolean => amount > TOLERANCE;

export const differs = (a: number, b: number): boolean => Math.abs(a - b) > TOLERANCE;

/** Whether `figure` differs in some year that both projections have. */
export function differsInSomeYear(
  years: readonly YearResult[],
  others: readonly YearResult[],
  figure: (year: YearResult) => number,
): boolean {
  return years.some((year, index) => {
    const other = others[index];
    return other !== undefined && differs(figure(year), figure(other));
  });
}

/** Whether an account has money in it, now or in some projected year. */
export function holdsProjectedAssets(
  { id, balance }: BalanceAccount,
  plan: Plan,
  yearsOf: ProjectedYears,
): boolean {
  return balance > 0 || yearsOf(plan).some(({ balances }) => isPositive(balances[id] ?? 0));
}
