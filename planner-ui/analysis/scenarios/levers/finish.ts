import type { Plan } from '#engine/model/planSchema.ts';
import type { ScenarioPatch } from '#engine/scenarios/contract.ts';
import { createScenarioPatch } from '#engine/scenarios/patch.ts';
import type { ScenarioLeverDefinition } from './definitions.ts';
import type { ScenarioLeverContext } from './leverBuild.ts';

export type ScenarioLeverResult =
  | {
      readonly ok: true;
      readonly definition: ScenarioLeverDefinition;
      readonly name: string;
      readonly patch: ScenarioPatch;
      readonly operationPaths: readonly string[];
      readonly warnings: readonly string[];
    }
  | {
      readonly ok: false;
      /** Null if no lever has the requested id. */
      readonly definition: ScenarioLeverDefinition | null;
      readonly issues: readonly string[];
      readonly warnings: readonly string[];
    };

const DEFAULT_ACTOR: ScenarioPatch['actor'] = { kind: 'user' };

/**
 * Makes a patch from what a lever changed. Fails if the edited plan is invalid or unchanged, or if
 * the lever changed a field that is not among its `declaredPaths`.
 */
export function finish(
  plan: Plan,
  edited: Plan,
  definition: ScenarioLeverDefinition,
  name: string,
  warnings: readonly string[],
  { createdAtIso, actor = DEFAULT_ACTOR }: ScenarioLeverContext,
): ScenarioLeverResult {
  const created = createScenarioPatch(plan, edited, { title: name, createdAtIso, actor });
  if (!created.ok) return unavailable(definition, created.issues, warnings);
  const { patch } = created;
  const operationPaths = patch.operations.map(({ path }) => path);
  if (operationPaths.length === 0) {
    const issue = 'This lever matches the base plan and would not change any modeled input.';
    return unavailable(definition, [issue], warnings);
  }
  const undeclared = operationPaths.filter((path) => !definition.declaredPaths.includes(path));
  if (undeclared.length > 0) {
    const issue = `Lever emitted undeclared operation paths: ${undeclared.join(', ')}`;
    return unavailable(definition, [issue], warnings);
  }
  return { ok: true, definition, name, patch, operationPaths, warnings };
}

export function unavailable(
  definition: ScenarioLeverDefinition | null,
  issues: readonly string[],
  warnings: readonly string[] = [],
): ScenarioLeverResult {
  return { ok: false, definition, issues, warnings };
}
