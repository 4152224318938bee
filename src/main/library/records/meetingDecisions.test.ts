/*
 * Follows meeting decisions through capture, update, promotion to a baseline, export and import,
 * using the library from `testLibrary`. `meeting` sets up one household with a plan, a baseline
 * and two captures to choose from, and `restored` carries its data into a second library. `made`
 * unwraps an answer where a step has to succeed, while `refused` is the expected value where it
 * must not. Each test builds its own libraries, so none depends on another.
 */
import { expect, test } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { MeetingDecisionRecord } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import { validateMeetingDecisionBackupEntry } from '#archive-parser/records/meetings/meetingDecisionSelection.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { createScenarioPatch } from '#engine/scenarios/patch.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const ANN = 'ann@firm.test';
const refused = (reason: string) => ({ ok: false, reason });

/**
 * Throws the refusal's reason, so a failed setup step shows its cause instead of a later mismatch.
 */
function made<Value>(answer: Answer<Value>): Value {
  if (!answer.ok) throw new Error(answer.reason);
  return answer.value;
}

/**
 * Returns the plan as the library gives it back, so that patches and texts made from it start from
 * the stored state.
 */
function addPlan(library: LibraryStore, clientId: string, id: string): Plan {
  library.restoreClient({ id: clientId, name: clientId });
  made(library.savePlan({ json: JSON.stringify({ ...createEmptyPlan(), id }), clientId }));
  return JSON.parse(made(library.loadPlan(id)));
}

/** A meeting about a plan, its baseline and a variant with lower inflation. */
function meeting() {
  const library = testLibrary();
  const plan = addPlan(library, 'lee', 'plan');
  const baseline = made(library.lockBaseline('plan', 'Today', ANN));
  const variant = { ...plan, assumptions: { ...plan.assumptions, inflationPct: 1 } };
  // Title, time and actor differ on purpose from those of the capture. The first test shows that
  // the store replaces them with its own.
  const patch = createScenarioPatch(plan, variant, {
    title: 'As the window calls it',
    createdAtIso: '2020-01-01T00:00:00.000Z',
    actor: { kind: 'user' },
  });
  if (!patch.ok) throw new Error(patch.issues.join());
  // The spaces around the label are there to be trimmed; the capture returns `As it is`.
  const current = {
    baselineId: baseline.id,
    proposalPlanId: 'plan',
    scenarioId: 'as-it-is',
    scenarioLabel: ' As it is ',
    selection: { kind: 'current' },
    selectedPlanJson: JSON.stringify(plan),
    status: 'proposed',
    rationale: '',
    advisorAnnotation: '',
    nextAction: '',
  };
  // The indentation of 1 makes this text differ from compact JSON of the same plan. Tests can thus
  // tell whether the text itself was kept or merely its value.
  const lower = {
    ...current,
    scenarioId: 'lower',
    scenarioLabel: 'Lower inflation',
    selection: { kind: 'patch', patch: patch.patch },
    selectedPlanJson: JSON.stringify(variant, null, 1),
    status: 'accepted',
    rationale: 'They believe in it',
  };
  return { library, plan, current, lower };
}

test('keeps what was selected, with a patch of its own and the way to the decision', () => {
  const { library, current, lower } = meeting();
  const decision = made(library.captureMeetingDecision(lower, ANN));
  // A capture that is already accepted gets two history entries, first proposed and then accepted,
  // which is why it starts at revision 2. Both carry the time of the capture.
  expect(decision).toMatchObject({
    selectedPlanJson: lower.selectedPlanJson,
    provenance: 'captured',
    revision: 2,
    selection: {
      patch: {
        title: 'Lower inflation',
        rationale: 'They believe in it',
        createdAtIso: decision.createdAtIso,
        actor: { kind: 'advisor', id: ANN },
      },
    },
    history: [
      { status: 'proposed', rationale: '', atIso: decision.createdAtIso },
      { status: 'accepted', rationale: 'They believe in it', atIso: decision.createdAtIso },
    ],
  });
  // The actor may be null.
  expect(made(library.captureMeetingDecision(current, null)).scenarioLabel).toBe('As it is');
  // A new label and status do not make a new decision: the same selection was already decided.
  const again = { ...lower, status: 'rejected', scenarioLabel: 'Other' };
  expect(library.captureMeetingDecision(again, ANN)).toEqual(refused('conflict'));
});

test('refuses what was not on the table', () => {
  const { library, plan, current, lower } = meeting();
  addPlan(library, 'kim', 'other');
  const text = (change: object) => JSON.stringify({ ...plan, ...change });
  // The first three fail on the input alone: an accepted decision with a blank rationale, a line
  // break in the label, and a plan text with an id other than the proposal's. Next come a plan of
  // another household and an unknown baseline. The last two name a selection that does not lead to
  // the plan text sent with it.
  for (const [reason, capture] of [
    ['invalid_input', { ...lower, rationale: ' ' }],
    ['invalid_input', { ...current, scenarioLabel: 'As it is\n' }],
    ['invalid_input', { ...current, selectedPlanJson: text({ id: 'other' }) }],
    ['not_found', { ...current, proposalPlanId: 'other' }],
    ['not_found', { ...current, baselineId: 'none' }],
    ['conflict', { ...current, selectedPlanJson: text({ name: 'Other' }) }],
    ['conflict', { ...lower, selectedPlanJson: current.selectedPlanJson }],
  ] as const) {
    expect(library.captureMeetingDecision(capture, ANN)).toEqual(refused(reason));
  }
  // A refused capture leaves nothing behind.
  expect(library.listMeetingDecisions()).toEqual({ ok: true, value: [] });
});

test('an accepted decision becomes a baseline once, to the letter, and is final then', () => {
  const { library, lower } = meeting();
  // Captured as rejected, so this one also starts with two entries, at revision 2.
  const { id } = made(library.captureMeetingDecision({ ...lower, status: 'rejected' }, ANN));
  const promote = (expectedRevision: number) =>
    library.promoteMeetingDecision(id, { expectedRevision, baselineName: 'Agreed' }, ANN);
  // Both faults apply here, a stale revision and a status that is not accepted. The revision is
  // reported first.
  expect(promote(1)).toEqual(refused('revision_conflict'));
  expect(promote(2)).toEqual(refused('not_accepted'));
  const accepted = { ...lower, expectedRevision: 2 };
  expect(library.updateMeetingDecision(id, accepted, ANN).ok).toBe(true);

  // The update added the third history entry and the promotion adds the fourth, hence revision 4.
  const { decision, baseline } = made(promote(3));
  expect(decision).toMatchObject({ promotedBaselineId: baseline.id, revision: 4 });
  // Compares the text with its indentation, not the parsed plan.
  expect(made(library.loadBaseline(baseline.id)).json).toBe(lower.selectedPlanJson);
  // Revision and status are right here, so the earlier promotion alone is what refuses it.
  expect(promote(4)).toEqual(refused('conflict'));
  expect(library.updateMeetingDecision(id, { ...accepted, expectedRevision: 4 }, ANN)).toEqual(
    refused('conflict'),
  );
  // One from `meeting` and one from the promotion. The refused attempts locked none.
  expect(library.listBaselines()).toHaveLength(2);
});

/** Imports these decisions on another machine, which has the same household. */
function restored(from: LibraryStore, entries: readonly unknown[]) {
  // The client and the baselines have to be here before the decisions, because the import looks
  // both up. The plan is not needed for the import, but for confirming a decision later.
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const clients = new Set(['lee']);
  library.importBaselines(from.exportBaselines(), clients);
  made(library.savePlan({ json: made(from.loadPlan('plan')), clientId: 'lee' }));
  return { library, counts: made(library.importMeetingDecisions(entries, clients)) };
}
const NONE = { inserted: 0, duplicates: 0, conflicts: 0, invalid: 0 };

test('an imported decision counts once somebody here has confirmed it', () => {
  const { library: original, lower } = meeting();
  const captured = made(original.captureMeetingDecision(lower, ANN));
  const { library, counts } = restored(original, made(original.exportMeetingDecisions()));
  expect(counts).toEqual({ ...NONE, inserted: 1 });
  // Nothing but the provenance changes on the way.
  expect(made(library.loadMeetingDecision(captured.id))).toEqual({
    ...captured,
    provenance: 'imported_unverified',
  });
  // The same record again is a duplicate, the same selection under a new id is a conflict, and a
  // client outside the restored set makes the entry invalid.
  const again = [captured, { ...captured, id: 'other' }, { ...captured, clientId: 'kim' }];
  expect(made(library.importMeetingDecisions(again, new Set(['lee'])))).toEqual({
    ...NONE,
    duplicates: 1,
    conflicts: 1,
    invalid: 1,
  });
  const promote = (expectedRevision: number) =>
    library.promoteMeetingDecision(captured.id, { expectedRevision, baselineName: 'A' }, ANN);
  // The decision is accepted and the revision is current, so only the confirmation is lacking.
  expect(promote(2)).toEqual(refused('reaffirmation_required'));
  const confirmed = library.updateMeetingDecision(
    captured.id,
    { ...lower, expectedRevision: 2 },
    ANN,
  );
  expect(confirmed).toMatchObject({ value: { provenance: 'reaffirmed' } });
  expect(promote(3).ok).toBe(true);
});

test('a decision comes back though its plan went on, and cannot be confirmed any more', () => {
  const { library: original, plan, current } = meeting();
  const { id } = made(original.captureMeetingDecision(current, ANN));
  // Saved after the capture, so `restored` copies the changed plan along with the older decision.
  made(original.savePlan({ json: JSON.stringify({ ...plan, name: 'Went on' }) }));
  const { library, counts } = restored(original, made(original.exportMeetingDecisions()));
  expect(counts).toEqual({ ...NONE, inserted: 1 });
  const update = { ...current, expectedRevision: 1 };
  // Confirming compares the decision with the proposal as it is now, which the import did not do.
  expect(library.updateMeetingDecision(id, update, ANN)).toEqual(refused('conflict'));
  // Where it was captured, the decision needs no confirmation, so the changed plan does not stand
  // in the way.
  expect(original.updateMeetingDecision(id, update, ANN).ok).toBe(true);
});

test('refuses forged decisions, and shows damaged ones in their list', () => {
  const { library: original, current, lower } = meeting();
  const one = made(original.captureMeetingDecision(lower, ANN));
  const other = made(original.captureMeetingDecision(current, ANN));
  // Each change spoils a valid record in one place. The first adds a space that leaves the JSON's
  // meaning alone, but the text is no longer the one that `selectedPlanSha256` was taken from.
  const forged: readonly Partial<Record<keyof MeetingDecisionRecord, unknown>>[] = [
    { selectedPlanJson: one.selectedPlanJson.replace('"plan"', '"plan" ') },
    { selection: { kind: 'current' } },
    { status: 'rejected' },
    { rationale: 'Other' },
    { revision: 3 },
    { promotedBaselineId: one.baselineId },
    { baselineId: 'none' },
    { scenarioLabel: null },
    { selection: null },
    { history: [] },
  ];
  const entries = forged.map((change) => ({ ...one, ...change }));
  expect(restored(original, entries).counts).toEqual({ ...NONE, invalid: forged.length });
  // The check of archives has no library, so it cannot notice a missing baseline.
  const unrefuted = entries.filter((entry) => validateMeetingDecisionBackupEntry(entry));
  expect(unrefuted).toEqual([{ ...one, baselineId: 'none' }]);

  // Puts the intact body of one decision into the row of the other, so the damage shows only when
  // row and body are compared.
  original.db.exec(`UPDATE meeting_decisions
    SET body = (SELECT body FROM meeting_decisions WHERE id = '${other.id}')
    WHERE id = '${one.id}'`);
  expect(original.loadMeetingDecision(one.id)).toEqual(refused('corrupted'));
  // The list keeps the damaged row with revision 0, while the export below leaves it out.
  expect(made(original.listMeetingDecisions('lee'))).toMatchObject([
    { id: other.id, scenarioLabel: 'As it is' },
    { id: one.id, corrupted: true, revision: 0 },
  ]);
  expect(made(original.exportMeetingDecisions()).map(({ id }) => id)).toEqual([other.id]);
  expect(original.scanIntegrity().decisions).toEqual([
    { id: one.id, bodyOk: false },
    { id: other.id, bodyOk: true },
  ]);
});
