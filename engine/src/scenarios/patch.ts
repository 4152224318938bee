/** How the other folders derive, fingerprint, apply and rebind scenarios. */

export { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
export {
  applyScenarioPatchDocument,
  applyScenarioPatchInput,
  type ConflictReport,
  conflictReport,
  type ScenarioApplication,
  type ScenarioConflict,
} from './applyOperations.ts';
export { applyScenarioPatch } from './applyScenario.ts';
export {
  createScenarioPatch,
  type ScenarioPatchMetadata,
  scenarioChangesNothing,
} from './derivePatch.ts';
export { applyLegacyScenarioPatch } from './legacyOverride.ts';
export { scenarioPlanSnapshotHash } from './planSnapshotHash.ts';
export { convertUndefinedLegacyScenarioPatches, rebindScenarioPatchesToPlan } from './rebind.ts';
