/*
 * Drives plan records through capture, submission, approval, supersession, withdrawal and purge,
 * by way of the desktop channels of a started library. `firm` gives each test a fresh library with
 * one client and one saved plan, and helpers that act as whichever adviser joined or was chosen
 * last. Revisions carry most of the checks: a draft has 1, submitting makes it 2, and approval or
 * withdrawal makes it 3. Tests keep older copies of a record on purpose, to show that a stale
 * revision is refused.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type {
  LivePlanRecord,
  PurgedPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { RecordGovernanceSettings } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import { parseReportModel } from '#report-model/readReportModel.ts';
import type { AdviserState } from '#window-bridge/adviserApi.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { startedLibrary, userFolder } from '../library/testing/startedLibrary.ts';

const { library: methods, adviser } = DESKTOP_CHANNELS;
const refused = (reason: string) => ({ ok: false, reason });

/** A firm's computer with one client and one plan, and what its advisers do there. */
async function firm(plan: Plan = EXAMPLE_PLANS[0]?.build() ?? createEmptyPlan()) {
  const library = startedLibrary(userFolder());
  const { ask, made } = library;
  const client = await made<{ id: string }>(methods.createClient, { name: 'Lee' });
  const save = (changed: Plan) =>
    made<PlanSummary>(methods.savePlan, { json: JSON.stringify(changed), clientId: client.id });
  // Has to come before a capture, which names the plan only by its id.
  await save(plan);
  // Saves an identity and also switches to it, so whoever joined last is the one acting. Relies on
  // the newest identity being the last of `known`.
  const join = async (displayName: string) => {
    const email = `${displayName.toLowerCase()}@firm.test`;
    const { known } = await made<AdviserState>(adviser.saveIdentity, { displayName, email });
    const accountId = known.at(-1)?.accountId ?? '';
    await made<AdviserState>(adviser.actAs, accountId);
    return accountId;
  };
  // `change` is spread last, so a test can replace any field, even with undefined. Returns the
  // plain answer, so that refusals can be compared.
  const capture = (change: object = {}) =>
    ask(methods.createPlanRecordDraft, {
      source: { kind: 'plan', planId: plan.id },
      predecessorRecordId: null,
      rationale: 'Convert up to the bracket.',
      ...change,
    });
  /** Captures and submits a record. */
  const submitted = async (change: object = {}) => {
    // A new draft has revision 1, which is what the submission must expect.
    const { value } = (await capture(change)) as { value: LivePlanRecord };
    return made<LivePlanRecord>(methods.submitPlanRecord, value.id, 1);
  };
  // Sends the revision of the copy it is given, not the one in the store. A copy from before
  // another step is therefore refused.
  const approve = ({ id, lifecycle }: LivePlanRecord, attestedSelfApproval = false) =>
    ask(methods.approvePlanRecord, id, {
      expectedRevision: lifecycle.revision,
      attestedSelfApproval,
      approvalNote: '',
    });
  return { ...library, client, plan, save, join, capture, submitted, approve };
}

test.each(EXAMPLE_PLANS.map(({ id, build }) => [id, build] as const))(
  'the example %s can be captured as it is',
  async (_id, build) => {
    const { plan, join, capture, made } = await firm(build());
    await join('Ann');
    const answer = (await capture()) as { value: LivePlanRecord };
    const { payload } = answer.value.body;
    // The record holds the very text that the library stores for the plan, not a reformatted one.
    expect(payload.plan.json).toBe(await made<string>(methods.loadPlan, plan.id));
    expect(parseReportModel(payload.results.json)).toMatchObject({
      ok: true,
      model: { planName: plan.name, startYear: payload.results.startYear },
    });
  },
);

/** A directory of the firm with these advisers, all of them active. */
const directory = (...advisers: readonly (readonly [accountId: string, name: string])[]) =>
  advisers.map(([accountId, displayName]) => ({ accountId, displayName, active: true }));
const KEPT = { supersededContent: 'keep-forever' } as const;

test('a second adviser approves what the first one captured, once the firm names both', async () => {
  const { ask, made, join, submitted, approve } = await firm();
  const ann = await join('Ann');
  const record = await submitted();
  // The first capture has created the settings, with Ann as the only named adviser, and the record
  // keeps that list.
  expect(record.body.payload.capturePolicy.activeAdvisorAccountIds).toEqual([ann]);
  // A lone adviser may approve her own record, but only if she attests to it.
  expect(await approve(record)).toEqual(refused('self_approval_attestation_required'));

  // Bob is now the one acting, so the change of settings below is his. It expects revision 1,
  // which the first capture left.
  const bob = await join('Bob');
  const settings = await made<RecordGovernanceSettings>(methods.setRecordGovernanceSettings, {
    expectedRevision: 1,
    advisorIdentities: directory([ann, 'Ann'], [bob, 'Bob']),
    retention: KEPT,
    reason: 'Bob has joined.',
  });
  // Adding an adviser takes effect at once and needs nobody's confirmation.
  expect(settings).toMatchObject({ revision: 2, pendingProposal: null });
  await made(adviser.actAs, ann);
  // The record was captured while Ann was alone, yet her attestation no longer helps: the
  // directory at the time of approval decides.
  expect(await approve(record, true)).toEqual(refused('maker_checker_required'));

  await made(adviser.actAs, bob);
  expect(await approve(record)).toMatchObject({
    ok: true,
    value: {
      body: record.body,
      lifecycle: {
        status: 'approved',
        revision: 3,
        approval: {
          approvedBy: { accountId: bob },
          policy: { mode: 'distinct-approver-required', activeNamedAdvisorCount: 2 },
        },
      },
    },
  });
  // `record` is still the copy with revision 2, while the stored one has reached 3.
  expect(await approve(record)).toEqual(refused('revision_conflict'));

  // Bob cannot remove Ann on his own: she has to confirm it.
  const alone = { expectedRevision: 2, advisorIdentities: directory([bob, 'Bob']) };
  const left = { ...alone, retention: KEPT, reason: 'Ann has left.' };
  // The proposal changes no identities yet, but it does raise the settings to revision 3, which
  // `confirm` expects.
  expect(await made(methods.setRecordGovernanceSettings, left)).toMatchObject({
    advisorIdentities: [{ accountId: ann }, { accountId: bob }],
    pendingProposal: { proposedByAccountId: bob },
  });
  const confirm = () => ask(methods.confirmRecordGovernanceProposal, 3);
  // Bob made the proposal, so he cannot be the one who confirms it.
  expect(await confirm()).toEqual(refused('conflict'));
  await made(adviser.actAs, ann);
  expect(await confirm()).toMatchObject({ value: { advisorIdentities: [{ accountId: bob }] } });
});

test('an approved record supersedes the one before it, and outruns its rivals', async () => {
  const { ask, plan, save, join, capture, submitted, approve } = await firm();
  await join('Ann');
  const first = await submitted();
  const rivalOfFirst = await submitted();
  const follow = { predecessorRecordId: first.id };
  // The first record is only waiting for approval, and a predecessor has to be approved.
  expect(await capture(follow)).toEqual(refused('invalid_state'));
  expect(await approve(first, true)).toMatchObject({ ok: true });
  // Approving the first record also moved its waiting rival on, so the rival's revision 2 is out
  // of date.
  expect(await approve(rivalOfFirst, true)).toEqual(refused('revision_conflict'));
  // Submitted after the approval, this one has a current revision. It is refused because it names
  // no predecessor although the plan already has an approved record.
  expect(await approve(await submitted(), true)).toEqual(refused('conflict'));

  const expenses = { ...plan.expenses, baseAnnual: plan.expenses.baseAnnual + 1_000 };
  // Changes the name as well as the expenses. The diff below lists only the expenses.
  await save({ ...plan, name: 'Spend more', expenses });
  // Both follow the same approved record, so only one of them can win. The draft captured next is
  // a third follower that is not yet submitted.
  const [next, rival] = [await submitted(follow), await submitted(follow)];
  const draft = (await capture(follow)) as { value: LivePlanRecord };
  expect(next.body.payload.scenarioDiff).toMatchObject({
    fromPlanDocumentSha256: first.body.payload.plan.documentSha256,
    changedPaths: ['/expenses/baseAnnual'],
  });
  expect(await approve(next, true)).toMatchObject({ ok: true });
  const load = (id: string) => ask(methods.loadPlanRecord, id);
  expect(await load(first.id)).toMatchObject({
    value: {
      lifecycle: { status: 'superseded', supersession: { supersededByRecordId: next.id } },
    },
  });
  expect(await load(rival.id)).toMatchObject({
    value: { lifecycle: { status: 'superseded-by-competitor' } },
  });
  // Only records that wait for approval are outrun. A draft stays as it is, and fails later when
  // someone tries to approve it.
  expect(await load(draft.value.id)).toMatchObject({ value: { lifecycle: { status: 'draft' } } });
  await ask(methods.submitPlanRecord, draft.value.id, 1);
  // The submission's answer is not kept, so the revision it leads to, 2, is set by hand. With it
  // the refusal comes from the replaced predecessor and not from a stale revision.
  const late = { ...draft.value, lifecycle: { ...draft.value.lifecycle, revision: 2 } };
  expect(await approve(late, true)).toEqual(refused('conflict'));
});

test('what was withdrawn keeps its content for as long as the firm says', async () => {
  // Replaces only `Date`, so timers that the library may wait for still run.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00.000Z') });
  onTestFinished(() => void vi.useRealTimers());
  const { ask, made, join, submitted } = await firm();
  await join('Ann');
  const { id } = await submitted();
  const waiting = await submitted();
  // Submitting has already raised the revision to 2.
  expect(await ask(methods.withdrawPlanRecord, id, 1)).toEqual(refused('revision_conflict'));
  await made(methods.withdrawPlanRecord, id, 2);
  const { advisorIdentities } = await made<RecordGovernanceSettings>(
    methods.getRecordGovernanceSettings,
  );
  // Passes the same advisers back, so that only the retention changes. The settings then have
  // revision 2, the default of `apply`.
  await made(methods.setRecordGovernanceSettings, {
    expectedRevision: 1,
    advisorIdentities,
    retention: { supersededContent: 'review-after-years', years: 7 },
    reason: 'As the law asks.',
  });

  const preview = () => ask(methods.previewPlanRecordRetention);
  const apply = (recordIds: readonly string[], expectedSettingsRevision = 2) =>
    ask(methods.applyPlanRecordRetention, { expectedSettingsRevision, recordIds });
  // One millisecond before seven years have passed since the withdrawal.
  vi.setSystemTime('2033-03-01T11:59:59.999Z');
  expect(await preview()).toMatchObject({ value: { settingsRevision: 2, eligible: [] } });
  expect(await apply([id])).toEqual(refused('invalid_state'));
  vi.setSystemTime('2033-03-01T12:00:00.000Z');
  expect(await preview()).toMatchObject({ value: { eligible: [{ id, expectedRevision: 3 }] } });

  // The record is eligible by now, so this refusal is about the settings revision alone.
  expect(await apply([id], 1)).toEqual(refused('revision_conflict'));
  // The second record was never withdrawn. That the first can still be purged below shows that the
  // failed run left it untouched.
  expect(await apply([id, waiting.id])).toEqual(refused('invalid_state'));
  for (const ids of [[], [id, id]]) expect(await apply(ids)).toEqual(refused('invalid_input'));
  expect(await apply([id])).toEqual({ ok: true, value: { purgedIds: [id] } });
  const purged = await made<PurgedPlanRecord>(methods.loadPlanRecord, id);
  // A purge is not a step of the lifecycle: the revision stays at 3, and the history keeps its
  // entries for draft, submission and withdrawal.
  expect(purged).toMatchObject({
    kind: 'purged',
    lifecycle: { revision: 3, history: { length: 3 } },
    tombstone: { terminal: 'withdrawn', retentionSettingsRevision: 2 },
  });
  expect(await apply([id])).toEqual(refused('invalid_state'));
});

test('captures of a baseline, and those that are refused', async () => {
  const { ask, made, plan, join, capture, submitted, approve, client } = await firm();
  // Nobody has joined yet, so there is no adviser to capture the record for.
  expect(await capture()).toEqual(refused('invalid_input'));
  await join('Ann');
  const baseline = await made<{ id: string }>(methods.lockBaseline, plan.id, 'Before');
  const source = { kind: 'baseline', baselineId: baseline.id };
  const first = await submitted({ source });
  // The stored source also names the plan that the baseline was locked from.
  expect(first.body.payload.source).toEqual({ ...source, sourcePlanId: plan.id });
  await approve(first, true);

  const other = createEmptyPlan();
  await made(methods.savePlan, { json: JSON.stringify(other), clientId: client.id });
  // Each row replaces one part of a valid capture, except the last, which pairs a plan with the
  // approved record of another plan. The rationales fail because of a trailing space and a control
  // character.
  const refusals: readonly (readonly [object, string])[] = [
    [{ predecessorRecordId: undefined }, 'invalid_input'],
    [{ predecessorRecordId: 'gone' }, 'not_found'],
    [{ rationale: 'No ' }, 'invalid_input'],
    [{ rationale: 'No\f!' }, 'invalid_input'],
    [{ source: { kind: 'draft', planId: plan.id } }, 'invalid_input'],
    [{ source: { kind: 'plan', planId: 'gone' } }, 'not_found'],
    [
      { source: { kind: 'plan', planId: other.id }, predecessorRecordId: first.id },
      'invalid_input',
    ],
  ];
  for (const [change, reason] of refusals) expect(await capture(change)).toEqual(refused(reason));
  // None of the refused captures has left a draft behind.
  expect(await ask(methods.listPlanRecords)).toMatchObject({ value: [{ id: first.id }] });
});

test('a capture that fails leaves no settings behind', async () => {
  const { made, join, store, capture, logged } = await firm();
  await join('Ann');
  const { db } = store() ?? {};
  // Makes the insert of the record itself fail. The first capture also creates the settings, so
  // both must be undone together.
  db?.exec(
    "CREATE TRIGGER full BEFORE INSERT ON plan_records BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  expect(await capture()).toEqual(refused('storage_error'));
  expect(logged).toEqual(['library-plan-records-failed']);
  expect(await made(methods.getRecordGovernanceSettings)).toBeNull();
});
