/*
 * Follows tax checklists from adoption through work on their items to retirement, and then through
 * import from a backup. `adopted` gives most tests a library with a checklist of two items and
 * helpers that take the next step on it. The item order matters throughout: the gift comes first
 * and the conversion second, as in `actionIds`. Ann adopts and Bob makes the moves, so a changed
 * actor shows who acted last.
 */
import { expect, test } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type { TaxChecklistStatus } from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';
import { ANN, made, storedRun } from '../../testing/adoptedRun.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const BOB = 'bob@firm.test';
const refusal = (reason: string) => ({ ok: false, reason });

/** A checklist of two actions, and the steps that an adviser takes on it. */
function adopted(options?: Parameters<typeof testLibrary>[0]) {
  const library = testLibrary(options);
  const run = { ...storedRun(library), actionIds: ['gift', 'conversion'] };
  const checklist = made(library.createTaxChecklist(run, ANN));
  const { id } = checklist;
  // Read anew before each step, so that steps can follow one another without the test counting
  // revisions. It gives 0 if the checklist does not load, which no checklist has, as they start at
  // 1.
  const revision = () => {
    const loaded = library.loadTaxChecklist(id);
    return loaded.ok ? loaded.value.revision : 0;
  };
  return {
    library,
    run,
    checklist,
    move: (status: TaxChecklistStatus, verification?: string, actionId = 'gift') => {
      const input = { expectedRevision: revision(), actionId, status };
      // Without a verification the member is left out entirely, so the input looks like that of a
      // caller who never mentioned one.
      const evidence = verification === undefined ? {} : { verification };
      return library.transitionTaxChecklistItem(id, { ...input, ...evidence }, BOB);
    },
    supersede: () =>
      library.supersedeTaxChecklist(id, { expectedRevision: revision(), reason: ' Moved ' }, BOB),
  };
}

/**
 * Reduces an answer to the item statuses, or to the reason if it was refused, so that both
 * outcomes can be compared in one line.
 */
const statuses = (answer: Answer<TaxChecklistRecord>) =>
  answer.ok ? answer.value.items.map(({ status }) => status) : answer.reason;

test('an adopted action is worked on until it is carried out', () => {
  const { library, checklist, move } = adopted();
  expect(checklist).toMatchObject({
    itemCount: 2,
    revision: 1,
    actor: ANN,
    provenance: 'captured',
  });
  expect(checklist.items[1]).toMatchObject({
    kind: 'rothConversion',
    executedAmountCents: 2_000_000,
  });

  // A proposed action cannot jump to executed, even with evidence. Once it is approved, evidence
  // of blanks only counts as invalid input, and real evidence is stored trimmed.
  expect(statuses(move('executed', 'Form 1099-R'))).toBe('invalid_transition');
  expect(statuses(move('discussWithCpa', 'ignored'))).toEqual(['discussWithCpa', 'proposed']);
  expect(statuses(move('approved'))).toEqual(['approved', 'proposed']);
  expect(statuses(move('executed', '  '))).toBe('invalid_input');
  const done = made(move('executed', ' Form 1099-R '));
  // Three moves succeeded, taking revision 1 to 4, and the two refused ones added nothing. The
  // history has four entries for the same reason: the one from adoption and one for each move.
  expect(done).toMatchObject({ revision: 4, actor: BOB });
  expect(done.items[0]).toMatchObject({ status: 'executed', verification: 'Form 1099-R' });
  expect(done.items[0]?.statusHistory).toHaveLength(4);
  expect(library.loadTaxChecklist(checklist.id)).toEqual({ ok: true, value: done });

  const notes = {
    plannedAmountCents: 1_500_000,
    plannedAmountRangeCents: { minCents: 1, maxCents: 2 },
    deadlineIso: '2026-12-15',
    responsibleParty: ' Ann ',
    verification: '',
    followUp: '',
    note: 'Ask for\nthe form',
  };
  const update = (actionId: string, expectedRevision: number) =>
    library.updateTaxChecklistItem(checklist.id, { expectedRevision, actionId, ...notes }, ANN);
  // The gift is already executed, so its notes are closed even at the right revision. The next two
  // calls send a stale revision and an action that this checklist does not contain.
  expect(update('gift', 4)).toEqual(refusal('conflict'));
  expect(update('conversion', 3)).toEqual(refusal('revision_conflict'));
  expect(update('withdrawal', 4)).toEqual(refusal('not_found'));
  const noted = made(update('conversion', 4)).items[1];
  expect(noted).toEqual({ ...done.items[1], ...notes, responsibleParty: 'Ann' });
});

test('an action cannot be approved once its tax year is over', () => {
  // The library reads this object through a function, so assigning `clock.now` later moves its
  // time. Months count from 0, so 11 is December, and both dates are in local time. The second is
  // one minute after the first and already in the next year.
  const clock = { now: new Date(2026, 11, 31, 23, 59) };
  const { move } = adopted({ now: () => clock.now });
  expect(statuses(move('approved'))).toEqual(['approved', 'proposed']);
  clock.now = new Date(2027, 0, 1, 0, 0);
  expect(statuses(move('approved', undefined, 'conversion'))).toBe('tax_year_ended');
});

test('a checklist in force holds its run and its plan, until it is retired', () => {
  const { library, run, checklist, move, supersede } = adopted();
  // While the first checklist is in force, its run cannot be adopted again and its plan cannot be
  // deleted.
  expect(library.createTaxChecklist(run, ANN)).toEqual(refusal('conflict'));
  expect(library.deletePlan(run.planId)).toEqual(refusal('has_tax_checklist'));

  move('approved');
  move('executed', 'Letter of the charity');
  expect(supersede()).toMatchObject({ value: { superseded: true, supersedeReason: 'Moved' } });
  // Retiring a checklist closes only the open items. The executed gift keeps its status, and the
  // conversion, still proposed, becomes superseded.
  expect(statuses(library.loadTaxChecklist(checklist.id))).toEqual(['executed', 'superseded']);
  expect(supersede()).toEqual(refusal('conflict'));
  expect(move('approved', undefined, 'conversion')).toEqual(refusal('conflict'));

  // The same run can be adopted again now that its first checklist is retired.
  const again = made(library.createTaxChecklist({ ...run, actionIds: ['gift'] }, ANN));
  const add = (actionId: string) => {
    // The revision can stay at 1 for all four calls, because the three refused additions do not
    // raise it.
    const input = { checklistId: again.id, expectedRevision: 1, actionId };
    return library.addTaxChecklistItem(input, ANN);
  };
  expect(add('gift')).toEqual(refusal('conflict'));
  expect(add('nobody')).toEqual(refusal('invalid_input'));
  expect(add('Too much')).toEqual(refusal('non_actionable'));
  expect(statuses(add('conversion'))).toEqual(['proposed', 'proposed']);
  expect(made(library.listTaxChecklists({ planId: run.planId })).map(({ id }) => id)).toEqual([
    again.id,
    checklist.id,
  ]);
  expect(library.listTaxChecklists({ clientId: 'smith' })).toEqual({ ok: true, value: [] });
});

// Each row changes one thing in an input that would otherwise be adopted. The two made-up digests
// have the full 16 and 64 digits, so their length is not what gives them away.
test.each<[string, object, string]>([
  ['an unknown member', { colour: 'red' }, 'invalid_input'],
  ['an action twice', { actionIds: ['gift', 'gift'] }, 'invalid_input'],
  ['an action that the view does not have', { actionIds: ['other'] }, 'invalid_input'],
  ['an action that nobody can carry out', { actionIds: ['Too much'] }, 'non_actionable'],
  ['another aim', { objectivePolicyId: 'max-after-tax-estate' }, 'invalid_input'],
  ['a document of another run', { viewHash: `fnv1a64:${'0'.repeat(16)}` }, 'invalid_input'],
  [
    'a plan that was saved since',
    { planDocumentSha256: `sha256:${'0'.repeat(64)}` },
    'invalid_input',
  ],
  ['an unknown plan', { planId: 'other' }, 'not_found'],
  ['an unknown baseline', { baselineId: 'other' }, 'invalid_input'],
  ['another client', { clientId: 'smith' }, 'invalid_input'],
])('nothing is adopted from a run with %s', (_what, change, reason) => {
  const library = testLibrary();
  const run = storedRun(library);
  // Smith has to exist, so that the row with another client tests who owns the plan and not
  // whether the client is known.
  library.restoreClient({ id: 'smith', name: 'Smith' });
  const input = { ...run, actionIds: ['gift'], ...change };
  expect(library.createTaxChecklist(input, ANN)).toEqual(refusal(reason));
  expect(library.listTaxChecklists()).toEqual({ ok: true, value: [] });
});

test('documents are kept in one form, however they were written', () => {
  const library = testLibrary();
  const run = storedRun(library);
  // The same view with line breaks and indentation added. The stored text must equal the compact
  // original, so that spacing does not make two documents of one.
  const viewJson = JSON.stringify(JSON.parse(run.viewJson), null, 2);
  const checklist = made(
    library.createTaxChecklist({ ...run, viewJson, actionIds: ['gift'] }, null),
  );
  expect(checklist.viewJson).toBe(run.viewJson);
});

test('a checklist of a backup says what its sealed documents say', () => {
  const { library, run, checklist } = adopted();
  const importAll = (...entries: object[]) =>
    made(library.importTaxChecklists(entries, new Set([run.clientId])));
  const counts = { inserted: 0, duplicates: 0, conflicts: 0, invalid: 0 };
  expect(importAll(checklist)).toEqual({ ...counts, duplicates: 1 });
  expect(importAll({ ...checklist, actor: BOB })).toEqual({ ...counts, conflicts: 1 });
  // A new id does not help the copy while the original is in force, since both come from the same
  // run. The original is therefore retired before the copies below are imported.
  expect(importAll({ ...checklist, id: 'copy' })).toEqual({ ...counts, conflicts: 1 });

  made(library.supersedeTaxChecklist(checklist.id, { expectedRevision: 1, reason: 'Moved' }, ANN));
  const [item, ...others] = checklist.items;
  // The sealed documents are untouched, but the fields beside them claim another label, amount and
  // provenance.
  const claims = {
    ...checklist,
    id: 'copy',
    provenance: 'reaffirmed',
    objectiveLabel: 'Save tax',
    items: [{ ...item, requestedAmountCents: 1 }, ...others],
  };
  expect(importAll({ ...claims, clientId: 'smith' }, { ...claims, viewJson: '{}' })).toEqual({
    ...counts,
    invalid: 2,
  });
  // Both copies are acceptable by themselves. The first is inserted and then holds the run, so the
  // second is a conflict.
  expect(importAll(claims, { ...claims, id: 'second' })).toEqual({
    ...counts,
    inserted: 1,
    conflicts: 1,
  });
  const restored = made(library.loadTaxChecklist('copy'));
  // The false label and amount are gone, replaced by what the documents say. The claimed
  // provenance is not believed either: an import starts as unverified.
  expect(restored).toEqual({ ...checklist, id: 'copy', provenance: 'imported_unverified' });
  const add = { checklistId: 'copy', expectedRevision: 1, actionId: 'Too much' };
  expect(library.addTaxChecklistItem(add, ANN)).toEqual(refusal('non_actionable'));
  const move = { expectedRevision: 1, actionId: 'gift', status: 'discussWithCpa' };
  const moved = library.transitionTaxChecklistItem('copy', move, ANN);
  // The first move made in this library turns the imported checklist into a reaffirmed one.
  // Revision 1 still fits because the refused addition before it changed nothing.
  expect(moved).toMatchObject({ value: { provenance: 'reaffirmed' } });
});
