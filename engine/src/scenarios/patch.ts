/** Collects functions about scenarios for code outside the engine. */

export { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
export { applyScenarioPatchInput } from './applyOperations.ts';
export { applyScenarioPatch } from './applyScenario.ts';
export { createScenarioPatch, scenarioChangesNothing } from './derivePatch.ts';
export {
  boundToItself,
  convertUndefinedLegacyScenarioPatches,
  rebindScenarioPatchesToPlan,
  withPlanId,
} from './rebind.ts';
