import type { Plan } from '../../model/planSchema.ts';
import type { MagiReading } from '../annualPass/healthcare/healthcareExpenses.ts';

/**
 * A year's income as Medicare reads it: the projected one if there is one, otherwise the entered
 * one, otherwise the plan's assumption.
 */
export function resolveMagiFor(
  { assumptions }: Pick<Plan, 'assumptions'>,
  magiHistory: ReadonlyMap<number, number>,
  year: number,
): MagiReading {
  const projected = magiHistory.get(year);
  if (projected !== undefined) return { magi: projected, source: 'projected', year };
  const { historicalAnnualMagiByYear: history, recentAnnualMagi } = assumptions;
  const key = String(year);
  return history !== undefined && Object.hasOwn(history, key)
    ? { magi: history[key] ?? 0, source: 'historicalInput', year }
    : { magi: recentAnnualMagi, source: 'planFallback', year };
}
