/*
 * Runs rollover reviews through a real test library: creating, updating, loading, refusing and
 * importing them. `lookedBack` adopts a checklist, finalizes a memo and saves a later plan, then
 * returns the creation input that succeeds as it stands. The refusal cases overwrite part of that
 * input, so the reason returned can be traced to the part that changed. The import test adds a
 * second library without the checklist, to show how much a review can prove on its own.
 */
import { expect, test } from 'vitest';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { parseDispositionsJson } from '#archive-parser/records/taxRecords/rolloverDispositions.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import type { Plan } from '#engine/model/plan.ts';
import { ANN, documentsOf, made, storedRun } from '../../testing/adoptedRun.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });
const request = proposedActions();

/** The proposal a year later: its gift was dropped, and its conversion has another id. */
const laterPlan: Plan = {
  ...request.proposalPlan,
  strategies: {
    ...request.proposalPlan.strategies,
    retirementActions: request.proposalPlan.strategies.retirementActions
      .filter(({ actionId }) => actionId !== 'gift')
      .map((action) =>
        action.actionId === 'conversion' ? { ...action, actionId: 'Convert' as never } : action,
      ),
  },
};

/** A checklist with a finalized memo, and the input with which a screen creates a review of it. */
function lookedBack() {
  const library = testLibrary();
  const run = storedRun(library);
  const { clientId, planId, baselineId } = run;
  const adoption = { ...run, actionIds: ['gift', 'conversion'] };
  const checklist = made(library.createTaxChecklist(adoption, ANN));
  const memoInput = {
    clientId,
    planId,
    checklistId: checklist.id,
    title: '2026',
    questionsForCpa: [],
    annotation: '',
    advisorContact: { name: '', firmName: '', email: '', phone: '' },
  };
  const memo = made(library.createCpaMemo(memoInput, ANN));
  // A second memo from the same input stays a draft. The input below covers only the finalized
  // one, so creation succeeds only if drafts are left out of the comparison.
  made(library.createCpaMemo(memoInput, ANN));
  made(library.finalizeCpaMemo(memo.id, { expectedRevision: 1 }, ANN));

  // The later plan has to be saved before `lockBaseline` runs below, because the digest taken from
  // that lock must be the digest of the later document. `baselineId` still names the baseline of
  // the adopted run, which is the one the checklist is bound to.
  made(library.savePlan({ json: JSON.stringify(laterPlan) }));
  const input = {
    ...documentsOf({ ...request, proposalPlan: laterPlan }),
    clientId,
    planId,
    baselineId,
    planDocumentSha256: made(library.lockBaseline(planId, 'Digest', null)).documentSha256,
    priorChecklistId: checklist.id,
    coveredMemoIds: [memo.id],
  };
  return { library, run, checklist, input };
}

test('a review tells what became of each adopted action, and is discussed once', () => {
  const { library, checklist, input } = lookedBack();
  const review = made(library.createRolloverReview(input, ANN));
  expect(review).toMatchObject({ revision: 1, note: '', acknowledgedAtIso: null, actor: ANN });
  expect(review).toMatchObject({ priorChecklistId: checklist.id, priorChecklistRevision: 1 });
  // The gift was filtered out of the later plan, so it is missing and has no fresh readiness. The
  // conversion counts as unchanged although its id is now `Convert`, so the match does not depend
  // on the id alone. `Too much` was not among the adopted ids, hence new.
  expect(parseDispositionsJson(review.dispositionsJson)).toMatchObject([
    { actionId: 'gift', disposition: 'missing', priorStatus: 'proposed', freshReadiness: null },
    { actionId: 'conversion', disposition: 'unchanged' },
    { actionId: 'Too much', disposition: 'new', freshReadiness: 'nonActionable' },
  ]);
  expect(library.loadRolloverReview(review.id)).toEqual({ ok: true, value: review });

  // The revision is passed by hand so that a stale one can be sent. The first update takes 1 to 2.
  // Sending 1 again is then a revision conflict, while 2 with a null time is refused because the
  // acknowledgement cannot be taken back. A new note with the same time is accepted and gives 3.
  const update = (expectedRevision: number, note: string, acknowledgedAtIso: string | null) =>
    library.updateRolloverReview(review.id, { expectedRevision, note, acknowledgedAtIso });
  const discussed = '2026-12-01T10:00:00.000Z';
  made(update(1, ' Talked ', discussed));
  expect(update(1, '', null)).toEqual(refusal('revision_conflict'));
  expect(update(2, '', null)).toEqual(refusal('conflict'));
  expect(update(2, 'More', discussed)).toMatchObject({ value: { note: 'More', revision: 3 } });

  // The checklist moves on after the review was made. The review keeps revision 1 as its prior
  // revision and must still load and pass the integrity scan.
  const move = { expectedRevision: 1, actionId: 'gift', status: 'approved' };
  made(library.transitionTaxChecklistItem(checklist.id, move, ANN));
  expect(library.loadRolloverReview(review.id).ok).toBe(true);
  expect(library.scanIntegrity()).toMatchObject({
    taxChecklists: [{ bodyOk: true }],
    cpaMemos: [{ bodyOk: true }, { bodyOk: true }],
    rolloverReviews: [{ id: review.id, bodyOk: true }],
  });
});

type Input = ReturnType<typeof lookedBack>['input'];

// Each row holds the end of the test title, the change and the expected reason. The change
// receives the valid input because one row builds on it: `slice(8)` cuts the eight characters of
// `fnv1a64:` from the view hash, and repeating the remaining 16 digits four times gives the 64 of
// a SHA-256 digest. That digest is well formed but belongs to another document.
test.each<[string, (input: Input) => object, string]>([
  ['without a finalized memo', () => ({ coveredMemoIds: [] }), 'invalid_state'],
  ['of an unknown checklist', () => ({ priorChecklistId: 'other' }), 'not_found'],
  ['of another plan', () => ({ planId: 'other' }), 'invalid_input'],
  [
    'of a plan that was saved since',
    ({ viewHash }) => ({ planDocumentSha256: `sha256:${viewHash.slice(8).repeat(4)}` }),
    'invalid_input',
  ],
  [
    'of last year’s run',
    () => documentsOf({ ...request, proposalPlan: laterPlan, startYear: 2027 }),
    'start_year_changed',
  ],
  ['of the very run that was adopted', () => documentsOf(request), 'invalid_state'],
])('no review is made %s', (_what, change, reason) => {
  const { library, input } = lookedBack();
  expect(library.createRolloverReview({ ...input, ...change(input) }, ANN)).toEqual(
    refusal(reason),
  );
});

test('a review of a backup is judged by its checklist, or by itself where that is missing', () => {
  const { library, run, input } = lookedBack();
  const review = made(library.createRolloverReview(input, ANN));
  const counts = { inserted: 0, duplicates: 0, conflicts: 0, invalid: 0 };
  const importInto = (target: typeof library, ...entries: object[]) =>
    made(target.importRolloverReviews(entries, new Set([run.clientId])));
  // The identical review is a duplicate. The same id with another note is a conflict, and the
  // stored review is kept.
  expect(importInto(library, review, { ...review, note: 'Other' })).toEqual({
    ...counts,
    duplicates: 1,
    conflicts: 1,
  });
  // Forges a review that lacks an action. Only the checklist shows that one is missing.
  const rows = JSON.parse(review.dispositionsJson);
  const dispositionsJson = JSON.stringify(rows.slice(1));
  // The digest is calculated again over the shortened rows, so the forged review agrees with
  // itself.
  const dispositionsSha256 = sha256Prefixed(dispositionsJson);
  const shorter = { ...review, id: 'shorter', dispositionsJson, dispositionsSha256 };
  expect(importInto(library, shorter)).toEqual({ ...counts, invalid: 1 });

  // This library has the client but not the checklist. The shortened review is inserted because
  // its digest fits its rows. The other entry pairs the shortened rows with the digest of the full
  // ones and is invalid even here.
  const other = testLibrary();
  other.restoreClient({ id: run.clientId, name: 'Miller' });
  expect(importInto(other, shorter, { ...review, dispositionsJson })).toEqual({
    ...counts,
    inserted: 1,
    invalid: 1,
  });
  expect(other.loadRolloverReview('shorter').ok).toBe(true);
});
