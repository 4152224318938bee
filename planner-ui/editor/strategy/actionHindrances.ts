import type { Plan } from '#engine/model/plan.ts';
import { projectionOf } from '../../workspace/useProjection.ts';

/**
 * By action, why the projection does not carry it out as it was recorded. A total of an older plan is not
 * in it: what that waits for is asked for in a place of its own.
 */
export function actionHindrances(
  plan: Plan,
  startYear: number,
): ReadonlyMap<string, readonly string[]> {
  if (plan.strategies.retirementActions.length === 0) return new Map();
  const years = projectionOf(plan, startYear)?.result.years ?? [];
  return new Map(
    years
      .flatMap((year) => year.retirementActionPublication?.records ?? [])
      .filter(({ kind, outcome }) => outcome !== 'executed' && !kind.startsWith('legacyAggregate'))
      .map(({ actionId, reasons }) => [
        actionId,
        [...new Set(reasons.map(({ message }) => message))],
      ]),
  );
}
