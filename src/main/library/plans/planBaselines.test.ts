/*
 * Checks baselines from locking to backup, through the public functions of a test library. Most
 * tests start from `lockedPlan`, which returns the library together with the plan, its exact text
 * and the baseline made from it. They then change the plan, the stored cells or the backup entry
 * and look at what the baseline functions answer. Two clients exist, so that a test can also try
 * the wrong one.
 */
import { expect, test } from 'vitest';
import type { LoadedBaseline } from '#archive-parser/records/plans/baselineRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { storedPlan } from '#engine/migration/testing/storedPlan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { scenarioPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });

/** A library with the sample plan, locked as "Before the move". */
function lockedPlan() {
  const library = testLibrary();
  for (const id of ['miller', 'smith']) library.restoreClient({ id, name: id });
  const plan = samplePlan();
  // The indentation makes this text differ from a plain `JSON.stringify(plan)`. A baseline that
  // kept a rewritten text instead of the saved one would fail the comparisons below.
  const json = JSON.stringify(plan, null, 1);
  library.savePlan({ json, clientId: 'miller' });
  // The spaces around the name are deliberate: the first test expects it without them.
  const locked = library.lockBaseline('plan', ' Before the move ', 'ann@firm.test');
  if (!locked.ok) throw new Error(locked.reason);
  return { library, plan, json, baseline: locked.value };
}

test('a baseline is the plan as it was, whatever becomes of the plan', () => {
  const { library, plan, json, baseline } = lockedPlan();
  expect(baseline).toMatchObject({
    clientId: 'miller',
    sourcePlanId: 'plan',
    name: 'Before the move',
    sourcePlanName: plan.name,
    documentSha256: sha256Prefixed(json),
    scenarioSnapshotHash: scenarioPlanSnapshotHash(plan),
    engineVersion: ENGINE_VERSION,
    actor: 'ann@firm.test',
    archived: false,
  });
  library.savePlan({ json: JSON.stringify({ ...plan, name: 'Changed' }) });
  library.deletePlan('plan');
  // The plan has been changed and then deleted by now, so the text can only come from the
  // baseline's own cell.
  expect(library.loadBaseline(baseline.id)).toEqual({ ok: true, value: { ...baseline, json } });
  expect(library.archiveBaseline(baseline.id, true)).toMatchObject({ value: { archived: true } });
  // Comparing the whole summary shows that archiving changed the flag and nothing else.
  expect(library.listBaselines('miller')).toEqual([{ ...baseline, archived: true }]);
  expect(library.listBaselines('smith')).toEqual([]);
});

test('a plan of an older version is locked as it is stored', () => {
  const { library } = lockedPlan();
  const json = JSON.stringify({ ...storedPlan(), id: 'old', schemaVersion: 5 });
  library.savePlan({ json, clientId: 'miller' });
  const locked = library.lockBaseline('old', 'Old', null);
  // The version is the one in the saved text, 5, even though the plan has to be read by the
  // current code in order to be locked.
  expect(locked).toMatchObject({ ok: true, value: { planSchemaVersion: 5 } });
  expect(locked.ok && library.loadBaseline(locked.value.id)).toMatchObject({ value: { json } });
});

test('only a plan that can be read again is locked', () => {
  const { library, plan } = lockedPlan();
  const save = (changes: object, id: string) =>
    library.savePlan({ json: JSON.stringify({ ...plan, ...changes }), id, clientId: 'miller' });
  // The row's id is `without-id` while the text says something else, so the text cannot be locked
  // as that plan.
  save({ id: ' ' }, 'without-id');
  save({ id: 'broken', household: null }, '');
  save({ id: 'nameless', name: '' }, '');
  for (const id of ['without-id', 'broken', 'nameless']) {
    // The id stands on both sides so that a failure names the plan it is about.
    expect([id, library.lockBaseline(id, 'A', null)]).toEqual([id, refusal('invalid_input')]);
  }
  expect(library.lockBaseline('gone', 'A', null)).toEqual(refusal('not_found'));
  // The plan is missing here as well, but the blank name is refused first, before any plan is
  // looked up.
  expect(library.lockBaseline('gone', '  ', null)).toEqual(refusal('invalid_input'));
  // The one baseline is that of `lockedPlan`; the refused attempts have stored nothing.
  expect(library.listBaselines()).toHaveLength(1);
});

test('cells of two baselines do not make one, and the scan tells which is damaged', () => {
  const { library, plan, baseline } = lockedPlan();
  const otherText = JSON.stringify({ ...plan, name: 'Another text' });
  // The other text is sealed for the same row and column, so it decrypts without error. Only the
  // comparison with the hash in the metadata can show that it does not belong here.
  const seal = (text: string) => library.sealCiphertext('plan_baselines', baseline.id, 'doc', text);
  library.stmt('UPDATE plan_baselines SET doc = ?').run(seal(otherText));
  expect(library.loadBaseline(baseline.id)).toEqual(refusal('corrupted'));
  // The list does not read texts, so it still shows this baseline as sound.
  expect(library.listBaselines()).toEqual([baseline]);
  expect(library.scanIntegrity().baselines).toEqual([
    { id: baseline.id, metaOk: true, docOk: false },
  ]);
  const row = library.getBaselineRow(baseline.id);
  expect(() => row && library.openVerifiedBaseline(row)).toThrow('baseline document hash mismatch');

  // Now the client in the row contradicts the one in the sealed metadata. This makes the metadata
  // itself unusable, so listing and archiving are affected too, not only reading the text.
  library.db.exec(`UPDATE plan_baselines SET client_id = 'smith'`);
  expect(library.listBaselines()).toMatchObject([{ name: 'Unreadable baseline', corrupted: true }]);
  expect(library.archiveBaseline(baseline.id, true)).toEqual(refusal('corrupted'));
  expect(library.cloneBaseline(baseline.id)).toEqual(refusal('corrupted'));
});

test('a copy is a plan of its own', () => {
  const { library, plan, baseline } = lockedPlan();
  const copy = library.cloneBaseline(baseline.id);
  if (!copy.ok) throw new Error(copy.reason);
  expect(copy.value).toMatchObject({ clientId: 'miller', name: `Copy of ${plan.name}` });
  expect(copy.value.id).not.toBe('plan');
  // The copy has its own id, name and times, so its text differs, yet a scenario would calculate
  // with the same inputs.
  expect(library.compareBaseline(baseline.id, copy.value.id)).toMatchObject({
    value: { sameExactDocument: false, sameScenarioInputs: true, changedPaths: [] },
  });
  expect(library.cloneBaseline(baseline.id, 'Plan B')).toMatchObject({ value: { name: 'Plan B' } });
  expect(library.cloneBaseline(baseline.id, '')).toEqual(refusal('invalid_input'));
});

test('filing records stay with the plan that they were made for', () => {
  const { library, plan } = lockedPlan();
  const facts = { ownedNonRothIraAnnualFilingSourceRecords: [] };
  library.savePlan({ json: JSON.stringify({ ...plan, retirementActionAnnualTaxFacts: facts }) });
  const locked = library.lockBaseline('plan', 'With records', null);
  const copy = library.cloneBaseline(locked.ok ? locked.value.id : '');
  expect(library.loadPlan(copy.ok ? copy.value.id : '')).toMatchObject({
    value: expect.not.stringContaining('retirementActionAnnualTaxFacts'),
  });
});

test('a comparison names what a scenario would have to change', () => {
  const { library, plan, baseline } = lockedPlan();
  const compared = (changes: object) => {
    // Saving without changes would still write the text without its indentation, and
    // `sameExactDocument` would then be false in the first comparison.
    if (Object.keys(changes).length > 0) {
      // Each call starts from the original plan, so changes of earlier calls do not add up.
      library.savePlan({ json: JSON.stringify({ ...plan, ...changes }) });
    }
    const comparison = library.compareBaseline(baseline.id, 'plan');
    return comparison.ok && comparison.value;
  };
  expect(compared({})).toMatchObject({ sameExactDocument: true, sameScenarioInputs: true });
  expect(compared({ name: 'Renamed' })).toMatchObject({
    sameExactDocument: false,
    sameScenarioInputs: true,
  });
  // Recorded facts are no part of a scenario, so `changedPaths` leaves them out.
  const stateTaxFacts = { householdYearFacts: [{ year: 2024 }] };
  expect(compared({ stateTaxFacts })).toMatchObject({ changedPaths: [] });
  const household = { ...plan.household, state: 'OH', capitalLossCarryforward: 5 };
  // The paths come back sorted, not in the order of the changes: `capitalLossCarryforward` stands
  // before `state`, although `state` was listed first.
  expect(compared({ household })).toMatchObject({
    sameScenarioInputs: false,
    changedPaths: ['/household/capitalLossCarryforward', '/household/state'],
  });
  library.savePlan({ json: JSON.stringify({ ...plan, id: 'b' }), clientId: 'smith' });
  // Plan `b` exists but belongs to the other client, and the answer is the same as for a missing
  // one.
  expect(library.compareBaseline(baseline.id, 'b')).toEqual(refusal('not_found'));
});

test('baselines of a backup come back once, and only true ones', () => {
  const { library } = lockedPlan();
  const [entry] = library.exportBaselines() as [LoadedBaseline];
  const restored = testLibrary();
  restored.restoreClient({ id: 'miller', name: 'Miller' });
  const clients = new Set(['miller']);
  const counts = (inserted: number, duplicates: number, conflicts: number, invalid: number) => ({
    ok: true,
    value: { inserted, duplicates, conflicts, invalid },
  });
  // The hash is that of a different text, so the entry contradicts itself and counts as invalid.
  const wrong = { id: 'wrong', documentSha256: sha256Prefixed('another text') };
  const entries = [entry, { ...entry, ...wrong }, null];
  // The first entry is inserted; the contradictory one and the null make the two invalid ones. On
  // the second run the first is found unchanged and counts as a duplicate.
  expect(restored.importBaselines(entries, clients)).toEqual(counts(1, 0, 0, 2));
  expect(restored.importBaselines(entries, clients)).toEqual(counts(0, 1, 0, 2));
  // The same id with a different name is a conflict. The last line of the test shows that the
  // stored baseline was not overwritten.
  expect(restored.importBaselines([{ ...entry, name: 'Other' }], clients)).toEqual(
    counts(0, 0, 1, 0),
  );
  expect(restored.importBaselines([entry], new Set())).toEqual(counts(0, 0, 0, 1));
  expect(restored.exportBaselines()).toEqual([entry]);
});
