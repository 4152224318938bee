/*
 * Follows migration batches from creation to completion or deletion, together with the intakes
 * they hold back. The helper builds a library with one decided intake per client, so a refused
 * approval points to the batch and not to open decisions. The tests then change clients, plans,
 * intakes and stored bodies around a batch and read the state of its entries again, since those
 * states are worked out from the other records on each read. They also check what a completed
 * batch keeps: which pages it names, how large it grows and what remains once a client is deleted.
 */
import { expect, test } from 'vitest';
import {
  MAX_MIGRATION_BATCH_ITEMS,
  MAX_MIGRATION_BODY_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { sampleIntake } from '#archive-parser/records/testing/sampleIntake.ts';
import { analyzeGenericCsv } from '#engine/imports/spreadsheetAnalysis.ts';
import { draftPlanFromGenericCsv } from '#engine/imports/spreadsheetDraft.ts';
import { ANN, made } from '../../testing/adoptedRun.ts';
import { decidedIntakeSession, finalTextOf } from '../../testing/approvedIntake.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const refused = (reason: string) => ({ ok: false, reason });

/** A library in which each of these clients has an intake with all decisions made. */
function migrating(...clientIds: string[]) {
  const library = testLibrary();
  // Sessions, their ids and the entries of a batch all keep the order of clientIds, so place 0
  // means the first client named throughout a test.
  const sessions = clientIds.map((id) => {
    library.restoreClient({ id, name: `Household ${id}` });
    return decidedIntakeSession(library, sampleIntake(id));
  });
  const sessionIds = sessions.map(({ id }) => id);
  const approve = (place: number) => {
    const session = sessions[place] as (typeof sessions)[number];
    return library.approveIntakeSession(session.id, finalTextOf(session));
  };
  const create = () => {
    const batch = made(library.createMigrationBatch(sessionIds));
    return { batchId: batch.id, entryIds: batch.entries.map(({ id }) => id) };
  };
  // Joins the state and its attention codes into one string, such as "follow-up" alone or
  // "approval-needed CLIENT_APPROVAL_REQUIRED".
  const states = (batchId: string) =>
    made(library.getMigrationBatch(batchId)).entries.map(({ state, attention }) =>
      [state, ...attention].join(' '),
    );
  return { library, sessionIds, approve, create, states };
}

test('a household comes over once it agreed, and the batch is complete with the last of them', () => {
  const { library, sessionIds, approve, create, states } = migrating('miller', 'lee', 'hale');
  const { batchId, entryIds } = create();
  const [miller, lee, hale] = entryIds as [string, string, string];
  const WAITING = 'approval-needed CLIENT_APPROVAL_REQUIRED';
  expect(states(batchId)).toEqual([WAITING, WAITING, WAITING]);
  expect(approve(0)).toEqual(refused('invalid_state'));
  // An intake can be in only one open batch at a time.
  expect(library.createMigrationBatch([sessionIds[0]])).toEqual(refused('already_linked'));

  const agreed = made(library.recordMigrationClientApproval(batchId, miller, ANN));
  // A repeated approval under another account succeeds but returns the first one unchanged, so the
  // original account and time stay on record.
  expect(library.recordMigrationClientApproval(batchId, miller, 'ben@firm.test')).toEqual({
    ok: true,
    value: agreed,
  });
  made(library.recordMigrationClientApproval(batchId, lee, ANN));
  // Excluding needs no approval by the client. The blanks around the reason are gone when it is
  // read back below.
  made(library.excludeMigrationEntry(batchId, hale, ' Moved away ', ANN));
  made(library.updateIntakeSession(sessionIds[1] as string, { status: 'follow-up' }));
  expect(states(batchId)).toEqual(['ready-for-review', 'follow-up', 'excluded']);
  // Exclusion does not release an intake: it stays held back while the batch is open.
  expect(approve(2)).toEqual(refused('invalid_state'));
  expect(library.recordMigrationClientApproval(batchId, hale, ANN)).toEqual(
    refused('invalid_state'),
  );

  const { id: planId } = made(approve(0));
  // This intake has become a plan, and only an undecided one can still be excluded.
  expect(library.excludeMigrationEntry(batchId, miller, 'Late', ANN)).toEqual(
    refused('invalid_state'),
  );
  // Two entries are not excluded but only one has a plan, so 1 < 2 makes the batch incomplete.
  // Excluding lee leaves one of one.
  expect(library.completeMigrationBatch(batchId, ANN)).toEqual(refused('incomplete'));
  made(library.excludeMigrationEntry(batchId, lee, 'Stays', ANN));
  expect(library.completeMigrationBatch(batchId, null)).toEqual(refused('invalid_input'));
  const completed = made(library.completeMigrationBatch(batchId, ANN));
  expect(completed).toMatchObject({
    completedByAccount: ANN,
    completionSummary: { included: 1, excluded: 2, approvedPlans: 1 },
    entries: [
      { state: 'completed', approvedPlanId: planId },
      { exclusion: { reason: 'Stays' } },
      { exclusion: { reason: 'Moved away' } },
    ],
  });
  // Completing again returns the same batch, without a new time or account.
  expect(library.completeMigrationBatch(batchId, ANN)).toEqual({ ok: true, value: completed });
  expect(library.deleteMigrationBatch(batchId)).toEqual(refused('invalid_state'));

  // The entry stays completed although its intake was deleted, and the excluded intake can be
  // approved again.
  made(library.deleteIntakeSession(sessionIds[0] as string));
  expect(states(batchId)[0]).toBe('completed');
  made(approve(2));
});

test('a batch says what has changed behind its back', () => {
  const { library, sessionIds, approve, create, states } = migrating(
    'miller',
    'lee',
    'hale',
    'ito',
  );
  const { batchId, entryIds } = create();
  // Approvals are recorded before anything is damaged, because an entry with any other attention
  // code refuses them with a conflict.
  for (const id of entryIds) made(library.recordMigrationClientApproval(batchId, id, ANN));
  library.deletePlan(made(approve(0)).id);
  made(library.deleteIntakeSession(sessionIds[1] as string));
  library.stmt("UPDATE intake_sessions SET body = x'00' WHERE id = ?").run(sessionIds[2] as string);
  // The entry keeps the client's creation time from when the batch was made, so a different time
  // in the row shows as a changed client.
  library.stmt("UPDATE clients SET created_at = '' WHERE id = 'ito'").run();
  expect(states(batchId)).toEqual([
    'needs-attention APPROVED_PLAN_MISSING',
    'needs-attention SESSION_MISSING',
    'needs-attention SESSION_UNREADABLE',
    'needs-attention CLIENT_SNAPSHOT_CHANGED',
  ]);
  const again = made(library.deleteMigrationBatch(batchId));
  expect(again).toBeNull();
  // With the old batch deleted, the intake is free again, and the new entry copies the client as
  // it is now.
  const next = library.createMigrationBatch([sessionIds[3]]);
  expect(next).toMatchObject({ ok: true });
});

test('a document is remembered by its pages, without a word of it', () => {
  const { library } = migrating('miller');
  // sourceIndex counts from zero, so page 3 has index 2.
  const page = (number: number) => ({
    label: `Statement.pdf — page ${number}`,
    detail: 'Account 1234',
    locator: { kind: 'none' as const, note: `page ${number}`, sourceIndex: number - 1 },
  });
  const [candidate] = sampleIntake('miller').candidates;
  const session = decidedIntakeSession(library, {
    ...sampleIntake('miller'),
    sourceType: 'pdf-document',
    sourceSha256: '0'.repeat(64),
    candidates: [
      { ...candidate, locator: { kind: 'jsonPath', path: 'secret', sourceIndex: 1 } } as never,
    ],
    notes: [page(12), page(3), { label: 'Page  4 ', detail: '' }, { label: 'pages 5', detail: '' }],
  });
  const { id, entries } = made(library.createMigrationBatch([session.id]));
  made(library.recordMigrationClientApproval(id, entries[0]?.id as string, ANN));
  made(library.approveIntakeSession(session.id, finalTextOf(session)));
  made(library.completeMigrationBatch(id, ANN));
  const { frozenEntries = [] } = made(library.getMigrationBatchBody(id));
  // Page 2 comes from the candidate's sourceIndex of 1, pages 3 and 12 from the locators of two
  // notes, and page 4 from a label with uneven blanks. The label "pages 5" names no page, though
  // its note is counted. The pages are sorted as numbers; as text, 12 would come first.
  expect(frozenEntries[0]?.unresolved).toEqual({
    candidateCount: 1,
    pendingCount: 0,
    noteCount: 4,
    documentPageLocators: [2, 3, 4, 12],
  });
  expect(JSON.stringify(frozenEntries)).not.toMatch(/secret|1234/);
});

test('the largest batch that can begin can also be completed', () => {
  // The amounts contain commas, so they need quotes to remain single CSV cells.
  const rows = Array.from(
    { length: 20 },
    (_, index) => `Brokerage account ${index},Taxable,"$150,000","$90,000","$5,000"`,
  );
  const head = 'Account name,Account type,Current balance,Cost basis,Annual contribution';
  const sheet = analyzeGenericCsv([head, ...rows].join('\n'));
  if (!sheet.ok) throw new Error(sheet.message);
  const draft = draftPlanFromGenericCsv(sheet.analysis, sheet.analysis.guessedRoles);
  if (!draft.ok) throw new Error(draft.message);
  const { library } = migrating('miller');
  const session = decidedIntakeSession(library, sampleIntake('miller', draft));
  const { id, entries } = made(library.createMigrationBatch([session.id]));
  made(library.recordMigrationClientApproval(id, entries[0]?.id as string, ANN));
  made(library.approveIntakeSession(session.id, finalTextOf(session)));
  made(library.completeMigrationBatch(id, ANN));
  const { length } = JSON.stringify(made(library.getMigrationBatchBody(id)));
  const items = session.candidates.length + session.notes.length;
  // Scales the characters per item up to the largest number of items allowed. Completion adds the
  // frozen entries to the body, so a batch that fitted when it began could otherwise fail at its
  // last step.
  expect((length / items) * MAX_MIGRATION_BATCH_ITEMS).toBeLessThan(MAX_MIGRATION_BODY_CHARS);
});

test('an unreadable batch holds back every intake until it is deleted', () => {
  const { library, sessionIds, approve, create } = migrating('miller');
  const { batchId } = create();
  library.db.exec("UPDATE migration_batches SET body = x'00'");
  expect(library.listMigrationBatches()).toMatchObject([{ id: batchId, corrupted: true }]);
  expect(library.getMigrationBatch(batchId)).toEqual(refused('corrupted'));
  // Nobody can tell which intakes the unreadable batch contains, so it blocks them all, and new
  // batches too.
  expect(approve(0)).toEqual(refused('invalid_state'));
  expect(library.createMigrationBatch(sessionIds)).toEqual(refused('corrupted'));
  made(library.deleteMigrationBatch(batchId));
  expect(approve(0)).toMatchObject({ ok: true });
  // The intake was approved in the line before, so the refusal now concerns its own state and no
  // longer the batch.
  expect(library.createMigrationBatch(sessionIds)).toEqual(refused('invalid_state'));
});

test('a batch takes each intake once, and none that is not there', () => {
  const { library, sessionIds } = migrating('miller');
  const [id] = sessionIds;
  expect(library.createMigrationBatch([])).toEqual(refused('invalid_input'));
  expect(library.createMigrationBatch([id, id])).toEqual(refused('duplicate_session'));
  // One unknown id refuses the whole list, and the last check shows that no partial batch is left.
  expect(library.createMigrationBatch([id, 'gone'])).toEqual(refused('not_found'));
  expect(library.listMigrationBatches()).toEqual([]);
});

test('a client leaves the batch in which it was migrated, and an unreadable batch goes', () => {
  const { library, sessionIds, approve, create } = migrating('miller', 'lee', 'hale');
  const { batchId, entryIds } = create();
  for (const id of entryIds.slice(0, 2)) {
    made(library.recordMigrationClientApproval(batchId, id, ANN));
  }
  made(library.excludeMigrationEntry(batchId, entryIds[2] as string, 'Stays', ANN));
  for (const place of [0, 1]) made(approve(place));
  made(library.completeMigrationBatch(batchId, ANN));
  // Miller's first intake is closed and cannot join another batch, so a new one is needed.
  const own = made(library.createIntakeSession(sampleIntake('miller'), ANN));
  const { id: ofMiller } = made(library.createMigrationBatch([own.id]));
  // Hale's intake is free because its batch is completed. The damage has to come after this call,
  // since an unreadable batch would stop new ones from being created.
  const { id: unreadable } = made(library.createMigrationBatch([sessionIds[2]]));
  library.stmt("UPDATE migration_batches SET body = x'00' WHERE id = ?").run(unreadable);
  expect(library.listMigrationBatches()).toHaveLength(3);

  library.deleteClient('miller');
  // The counts fall from two included and two plans to one each, while the exclusion stays.
  // Miller's own batch is left empty and goes, and so does the unreadable one, which might name
  // the client.
  expect(library.listMigrationBatches()).toMatchObject([
    { id: batchId, completionSummary: { included: 1, excluded: 1, approvedPlans: 1 } },
  ]);
  const { entries, frozenEntries } = made(library.getMigrationBatchBody(batchId));
  // Hale is missing from the second list because excluded entries are not frozen on completion.
  expect([entries, frozenEntries].map((all) => all?.map(({ clientId }) => clientId))).toEqual([
    ['lee', 'hale'],
    ['lee'],
  ]);
  expect(library.getMigrationBatch(ofMiller)).toEqual(refused('not_found'));
});
