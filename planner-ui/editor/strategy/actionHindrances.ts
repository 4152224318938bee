import type { Plan } from '#engine/model/plan.ts';
import { projectionOf } from '../../workspace/useProjection.ts';

/**
 * The reasons why the projection does not carry out an action as recorded, by the action's id.
 * Leaves out yearly totals of an older plan: `RetirementActionsEditor` says what they lack.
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
