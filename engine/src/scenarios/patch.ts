/** How the other folders derive, apply and rebind scenarios. */

export { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
export { applyScenarioPatchInput } from './applyOperations.ts';
export { applyScenarioPatch } from './applyScenario.ts';
export { createScenarioPatch, scenarioChangesNothing } from './derivePatch.ts';
export {
  boundToItself,
  convertUndefinedLegacyScenarioPatches,
  rebindScenarioPatchesToPlan,
} from './rebind.ts';
