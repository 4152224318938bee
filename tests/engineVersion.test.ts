import { expect, test } from 'vitest';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { scenarioPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';

/**
 * A locked baseline stores the fingerprint of its plan. If the same engine version calculates
 * another fingerprint, the baseline cannot be opened. So if this test fails because plans are read
 * or hashed in another way, raise `ENGINE_VERSION`. In any case, update the expected version and
 * hash here.
 */
test('a plan has the same fingerprint for as long as the engine has its version', () => {
  const fingerprints = EXAMPLE_PLANS.map(({ build }) => scenarioPlanSnapshotHash(build()));
  expect({ ENGINE_VERSION, examples: sha256Prefixed(fingerprints.join()) }).toEqual({
    ENGINE_VERSION: '0.6.0',
    examples: 'sha256:51175858004eff649a3be0797fb0737fdd5010065333a031bd2945e0dafd128d',
  });
});
