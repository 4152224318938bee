import type { Plan } from '#engine/model/plan.ts';
import { uniqueScenarioName } from './scenarioNames.ts';

export type NewScenario = Omit<Plan['scenarios'][number], 'id'>;

/**
 * Changes `plan` itself, so `plan` must be the draft that `update` passes to its callback. Returns
 * the new scenario's id.
 */
export function addScenario(plan: Plan, { name, patch }: NewScenario): string {
  const taken = plan.scenarios.map((scenario) => scenario.name);
  const id = makeScenarioId();
  plan.scenarios.push({ id, name: uniqueScenarioName(name, taken), patch });
  return id;
}

export const makeScenarioId = (): string => `scenario-${crypto.randomUUID()}`;
