import type { SpendingSolveAnswer, SpendingSolveRequest } from '#workers/planner/spendingSolve.ts';
import { askPlanner } from './askPlanner.ts';

/** Searches for the most that a household may spend a year. */
export function runSpendingSolve(
  request: SpendingSolveRequest,
  signal?: AbortSignal,
): Promise<SpendingSolveAnswer> {
  return askPlanner('spendingSolve', request, {
    signal,
    errorLabel: 'Spending solver worker failed',
  });
}
