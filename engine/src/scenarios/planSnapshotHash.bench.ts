/*
 * Offers three operations on scenarios for timing, all on the same sample plan and one variant of
 * it that differs in the household's state.
 */
import { samplePlan } from '../model/testing/samplePlan.ts';
import { applyScenarioPatch } from './applyScenario.ts';
import { createScenarioPatch } from './derivePatch.ts';
import { scenarioPlanSnapshotHash } from './planSnapshotHash.ts';

const plan = samplePlan();
const moved = { ...plan, household: { ...plan.household, state: 'OH' } };
const metadata = {
  title: 'A move',
  createdAtIso: '2026-07-01T12:00:00.000Z',
  actor: { kind: 'user' },
} as const;
/**
 * Created once, outside the timed functions, so that applying is measured without the cost of
 * deriving the patch.
 */
const creation = createScenarioPatch(plan, moved, metadata);
if (!creation.ok) throw new Error(creation.issues.join('; '));
const { patch } = creation;

export const benches = {
  'a plan fingerprinted': () => scenarioPlanSnapshotHash(plan),
  'a scenario derived from two plans': () => createScenarioPatch(plan, moved, metadata),
  'a scenario applied': () => applyScenarioPatch(plan, patch),
};
