/*
 * Tests CPA memos through a whole library: drafting, editing, finalizing, discarding, importing
 * and matching with a checklist. Each test builds its own library with a stored run, a checklist
 * and a draft, so no state passes from one test to another. Revisions start at 1 and are spelled
 * out in the calls, so the order of the steps within a test matters.
 */
import { expect, test } from 'vitest';
import { cpaMemoWouldRebuildAgainstOccupiedChecklist } from '#archive-parser/records/taxRecords/cpaMemoPins.ts';
import { ANN, made, storedRun } from '../../testing/adoptedRun.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });

/**
 * The title has spaces at both ends on purpose; the first test expects them to be gone.
 */
const written = {
  title: ' 2026 for the Millers ',
  questionsForCpa: ['Is the gift made out to the charity?'],
  annotation: '',
  advisorContact: { name: 'Ann', firmName: '', email: ANN, phone: '' },
};

/** A checklist with a draft of a memo about it. */
function drafted() {
  const library = testLibrary();
  const run = storedRun(library);
  const { clientId, planId } = run;
  const checklist = made(library.createTaxChecklist({ ...run, actionIds: ['gift'] }, ANN));
  const input = { clientId, planId, checklistId: checklist.id, ...written };
  const memo = made(library.createCpaMemo(input, ANN));
  return { library, run, checklist, input, memo };
}

test('a memo keeps the checklist and the household as they were', () => {
  const { library, checklist, memo } = drafted();
  // Shows the trimmed title and the starting point of each memo: a draft at revision 1.
  expect(memo).toMatchObject({ title: '2026 for the Millers', status: 'draft', revision: 1 });
  expect(JSON.parse(memo.itemsJson)).toEqual(checklist.items);
  expect(JSON.parse(memo.clientFactsJson)).toMatchObject({
    people: [
      { id: 'ann', dob: '1953-05-10' },
      { id: 'ben', dob: '1953-05-10' },
    ],
    filingStatus: 'marriedFilingJointly',
    accounts: [
      { id: 'ira', balance: 900_000 },
      { id: 'roth', balance: 0 },
      { id: 'cash', balance: 200_000 },
    ],
    assumptions: { startYear: 2026 },
    charities: [{ id: 'shelter', name: 'Shelter' }],
  });
  // Moves the checklist on after the memo was drafted. The memo must load exactly as before, since
  // it holds a copy of the items and not a reference to them.
  const move = { expectedRevision: 1, actionId: 'gift', status: 'approved' };
  made(library.transitionTaxChecklistItem(checklist.id, move, ANN));
  expect(library.loadCpaMemo(memo.id)).toEqual({ ok: true, value: memo });
});

test('a draft is edited, then kept for good', () => {
  const { library, memo } = drafted();
  // `change` is spread last, so it overrides single fields of an otherwise valid update.
  const update = (expectedRevision: number, change = {}) =>
    library.updateCpaMemo(memo.id, { expectedRevision, ...written, ...change });
  // A title of blanks is empty once trimmed. Neither this refusal nor the next one may raise the
  // revision, because the update after them still expects 1.
  expect(update(1, { title: '  ' })).toEqual(refusal('invalid_input'));
  expect(update(2)).toEqual(refusal('revision_conflict'));
  const edited = made(update(1, { annotation: 'Call in March' }));
  // The seal stays the same although the annotation has changed, so edits by the adviser lie
  // outside it.
  expect(edited).toMatchObject({ revision: 2, sealedSha256: memo.sealedSha256, actor: ANN });

  const final = made(library.finalizeCpaMemo(memo.id, { expectedRevision: 2 }, 'bob@firm.test'));
  expect(final).toMatchObject({ status: 'finalized', finalizedBy: 'bob@firm.test', revision: 3 });
  expect(final.finalizedAtIso).toBe(final.updatedAtIso);
  // Revision 1 is outdated by now, yet the reason is 'conflict' and not 'revision_conflict': being
  // final is checked first. The two calls below fail with the right revision 3, too.
  expect(update(1)).toEqual(refusal('conflict'));
  const { id } = memo;
  expect(library.finalizeCpaMemo(id, { expectedRevision: 3 }, ANN)).toEqual(refusal('conflict'));
  expect(library.discardCpaMemoDraft(id, { expectedRevision: 3 })).toEqual(refusal('conflict'));
  expect(library.loadCpaMemo(id)).toEqual({ ok: true, value: final });
});

test('a draft holds its plan after its checklist is retired, until it is discarded', () => {
  const { library, run, checklist, input, memo } = drafted();
  const reason = 'Adopted anew';
  made(library.supersedeTaxChecklist(checklist.id, { expectedRevision: 1, reason }, ANN));
  // The same input made a memo before; what has changed is that its checklist is superseded.
  expect(library.createCpaMemo(input, ANN)).toEqual(refusal('invalid_state'));
  expect(library.deletePlan(run.planId)).toEqual(refusal('has_cpa_memo_draft'));
  // Still revision 1, because retiring the checklist does not change the memo.
  made(library.discardCpaMemoDraft(memo.id, { expectedRevision: 1 }));
  expect(library.loadCpaMemo(memo.id)).toEqual(refusal('not_found'));
  expect(library.deletePlan(run.planId)).toEqual({ ok: true, value: null });
});

test('no memo is drafted once the plan is another one', () => {
  const { library, run, input } = drafted();
  const plan = JSON.parse(made(library.loadPlan(run.planId)));
  const save = (change: object) =>
    library.savePlan({ json: JSON.stringify({ ...plan, ...change }) });
  // A new name changes the plan's text but not its snapshot hash. One matching fingerprint is
  // enough, so the memo is drafted and records the new digest.
  save({ name: 'Renamed' });
  const memo = made(library.createCpaMemo(input, ANN));
  expect(memo.planDocumentSha256).not.toBe(run.planDocumentSha256);
  // Other expenses change both fingerprints, so the plan no longer counts as the adopted one.
  save({ expenses: { ...plan.expenses, baseAnnual: 60_000 } });
  expect(library.createCpaMemo(input, ANN)).toEqual(refusal('invalid_state'));
});

test.each<[string, object, string]>([
  ['a fifth way to reach the adviser', { advisorContact: { fax: '' } }, 'invalid_input'],
  ['a bell in its title', { title: 'Ring\u0007' }, 'invalid_input'],
  ['an unknown checklist', { checklistId: 'other' }, 'not_found'],
  ['the checklist of another plan', { planId: 'other' }, 'invalid_input'],
])('a memo with %s is not drafted', (_what, change, reason) => {
  const { library, input } = drafted();
  // The contact is merged on its own. Spread with the rest, `{ fax: '' }` would replace the whole
  // contact, and the case would test missing fields instead of a surplus one.
  const { advisorContact = {}, ...rest } = change as { advisorContact?: object };
  const contact = { ...input.advisorContact, ...advisorContact };
  expect(library.createCpaMemo({ ...input, ...rest, advisorContact: contact }, ANN)).toEqual(
    refusal(reason),
  );
});

test('a finalized memo of a backup needs no checklist, a draft does', () => {
  const { library, checklist, input, memo } = drafted();
  // A second memo on the same checklist, so that a draft and a finalized memo can be imported side
  // by side.
  const { id } = made(library.createCpaMemo(input, ANN));
  const final = made(library.finalizeCpaMemo(id, { expectedRevision: 1 }, ANN));
  const counts = { inserted: 0, duplicates: 0, conflicts: 0, invalid: 0 };

  const other = testLibrary();
  // Gives the other library the same client and plan but no checklist, so the checklist is all
  // that the draft lacks.
  storedRun(other);
  const importInto = (target: typeof library, ...entries: object[]) =>
    made(target.importCpaMemos(entries, new Set(['miller'])));
  expect(importInto(other, memo, final)).toEqual({ ...counts, inserted: 1, invalid: 1 });
  expect(other.loadCpaMemo(id)).toEqual({
    ok: true,
    value: { ...final, provenance: 'imported_unverified' },
  });

  // Both memos are already here. The draft counts as a duplicate although an import renews its
  // facts, because renewed fields are left out of the comparison.
  expect(importInto(library, memo, final)).toEqual({ ...counts, duplicates: 2 });
  // Names revision 2 of a checklist that is at revision 1, so it is invalid, whereas the changed
  // annotation under a known id is a conflict.
  const later = { ...final, checklistRevision: checklist.revision + 1 };
  expect(importInto(library, { ...final, annotation: 'Other' }, later)).toEqual({
    ...counts,
    conflicts: 1,
    invalid: 1,
  });
});

test('an archived memo is matched with a checklist that nobody has checked', () => {
  const { checklist, memo } = drafted();
  const wouldRebuild = (change: object) =>
    cpaMemoWouldRebuildAgainstOccupiedChecklist({ ...memo, ...change }, checklist);
  // Another checklist provenance does not prevent a match, but a different or missing revision or
  // another policy does.
  expect(wouldRebuild({ checklistProvenance: 'reaffirmed' })).toBe(true);
  expect(wouldRebuild({ checklistRevision: 2 })).toBe(false);
  expect(wouldRebuild({ checklistRevision: undefined })).toBe(false);
  expect(wouldRebuild({ objectivePolicyId: 'other' })).toBe(false);
});
