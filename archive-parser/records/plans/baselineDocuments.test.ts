/*
 * Checks which baseline entries from a backup are accepted, starting from one valid entry whose
 * hashes and names are computed from a sample plan. Each test alters a copy of that entry and
 * passes it to the validator. The outcome is either the entry's known members or null.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { scenarioPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { sha256Prefixed } from '../recordDigests.ts';
import { validateBaselineBackupEntry } from './baselineDocuments.ts';
import { CURRENT_BASELINE_LAW_VERSION } from './baselineRules.ts';

const plan = samplePlan();
const json = JSON.stringify(plan);
const ENTRY = {
  id: 'baseline',
  clientId: 'miller',
  sourcePlanId: plan.id,
  createdAtIso: '2026-01-01T00:00:00.000Z',
  name: 'Before the move',
  sourcePlanName: plan.name,
  planSchemaVersion: plan.schemaVersion,
  scenarioSnapshotHash: scenarioPlanSnapshotHash(plan),
  documentSha256: sha256Prefixed(json),
  engineVersion: ENGINE_VERSION,
  lawVersion: CURRENT_BASELINE_LAW_VERSION,
  actor: null,
  archived: false,
  json,
};

test('an entry comes back without what it should not have', () => {
  // Unknown members are added at both levels, because the nested law version is rebuilt separately
  // from the entry.
  const lawVersion = { ...ENTRY.lawVersion, colour: 'red' };
  const entry = { ...ENTRY, name: ` ${ENTRY.name} `, lawVersion, colour: 'red' };
  expect(validateBaselineBackupEntry(entry)).toStrictEqual(ENTRY);
});

test.each([
  { sourcePlanId: 'another plan' },
  { sourcePlanName: 'Another name' },
  { planSchemaVersion: 6 },
  { documentSha256: ENTRY.documentSha256.toUpperCase() },
  { documentSha256: ENTRY.documentSha256.replace(/.$/, (digit) => (digit === '0' ? '1' : '0')) },
  { scenarioSnapshotHash: 'fnv1a64:0123456789abcdef' },
  { lawVersion: { ...ENTRY.lawVersion, federalPackYear: 0 } },
  { lawVersion: { ...ENTRY.lawVersion, dataAsOf: 'x'.repeat(201) } },
  { archived: 1 },
  { createdAtIso: 'yesterday' },
  { json: '{}' },
])('an entry with %o is refused', (change) => {
  // Since the rest of the entry stays valid, each refusal is due to the one changed member.
  expect(validateBaselineBackupEntry({ ...ENTRY, ...change })).toBeNull();
});

test('the fingerprint of another engine is taken as it stands', () => {
  // The same snapshot hash is refused above under the current engine version; here the version
  // differs, so it is not recomputed.
  const entry = {
    ...ENTRY,
    engineVersion: '0.5.0',
    scenarioSnapshotHash: 'fnv1a64:0123456789abcdef',
  };
  expect(validateBaselineBackupEntry(entry)).toEqual(entry);
});
