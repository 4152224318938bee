/*
 * Checks scanning, the review queue and its reports through the same channels that the window
 * uses. The first test passes data along the whole path: plans are saved, a claimed scan screens
 * them, its entries become queue items, and these are evaluated, annotated and exported. Its order
 * matters, since entries need the token of the claim and the audit report must contain the note
 * added before. The second test covers requests that must be refused before a file dialog opens.
 * Both save reports through handlers registered with a dialog of their own.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type {
  ReviewQueueItemDetail,
  ReviewQueueSnapshot,
} from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import type {
  ScanPlanSnapshot,
  ScanSession,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { MAX_AUDIT_REPORT_ITEM_IDS } from '#archive-parser/records/recordLimits.ts';
import { evaluateWorkItem } from '#engine/insights/evaluateWorkItem.ts';
import type { ReviewEvaluationWorkItem } from '#engine/insights/reviewResult.ts';
import { screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { readCsv } from '#planner-ui/analysis/results/testing/readCsv.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import type { Dialogs } from '#platform/system.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { startedLibrary, userFolder } from '../library/testing/startedLibrary.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { FakeWindow } from '../testing/fakeWindow.ts';
import { createStoreWriteExclusion } from '../waiting/writeExclusion.ts';
import { registerReviewQueueHandlers } from './monitoring.ts';

const { library: methods, adviser, scans, reviewQueue } = DESKTOP_CHANNELS;

test('all examples are scanned, and what was found is worked through and reported', async () => {
  const folder = userFolder();
  const { ask, made, store } = startedLibrary(folder);
  await made(adviser.saveIdentity, { displayName: 'Ann', email: 'ann@firm.test' });
  const clientIds: string[] = [];
  for (const { build } of EXAMPLE_PLANS) {
    // One name tests two hazards of a CSV file: it begins like a spreadsheet formula, and it holds
    // quotes that must be escaped. All clients share it, so the report must show a single distinct
    // name.
    const { id } = await made<{ id: string }>(methods.createClient, { name: '=1+1, "Müller"' });
    await made(methods.savePlan, { json: JSON.stringify(build()), clientId: id });
    clientIds.push(id);
  }

  // One unknown id is enough to refuse the whole selection, and no session results from it.
  expect(await ask(scans.create, [...clientIds, 'gone'])).toMatchObject({ ok: false });
  const { id } = await made<ScanSession>(scans.create, clientIds);
  const { runToken } = await made<{ runToken: string }>(scans.claim, id);
  let found = 0;
  for (const clientId of clientIds) {
    const plan = await made<ScanPlanSnapshot>(scans.loadPlanSnapshotForScan, clientId);
    const screening = screenPlanDocument(plan.document, new Date());
    if (!screening.ok) throw new Error(screening.error);
    found += screening.cards.length;
    // The entry has a status of its own, so the flag of the screening is left out before the rest
    // is spread into it.
    const { ok: _, ...result } = screening;
    await made(scans.recordEntry, id, runToken, {
      clientId,
      planId: plan.planId,
      planSchemaVersion: plan.schemaVersion,
      planUpdatedAtIso: plan.updatedAtIso,
      planDocumentSha256: plan.sha256,
      status: 'ok',
      screenedAtIso: new Date().toISOString(),
      ...result,
    });
  }
  await made(scans.complete, id, runToken, 'completed');

  const { items, sourceIssueCount } = await made<ReviewQueueSnapshot>(reviewQueue.list);
  // Each card that the screening found must become one queue item, none lost and none merged.
  expect([items.length, sourceIssueCount]).toEqual([found, 0]);
  expect(items.filter(({ validity }) => validity.state !== 'current')).toEqual([]);
  for (const { id: itemId } of items.slice(0, 3)) {
    const work = await made<ReviewEvaluationWorkItem>(reviewQueue.prepareEvaluation, itemId);
    const evaluation = evaluateWorkItem(work, new Date());
    // The expression gives true on success and otherwise the reason, so an item may lack support
    // but may not fail in any other way.
    expect(evaluation.ok || evaluation.reason).toBeOneOf([true, 'not_supported']);
  }

  const [first] = items as [ReviewQueueSnapshot['items'][number]];
  const note = { expectedRevision: 0, text: 'Called them' };
  expect(await made<ReviewQueueItemDetail>(reviewQueue.addNote, first.id, note)).toMatchObject({
    notes: [{ actor: 'ann@firm.test' }],
  });
  // A list is sent where a single note belongs.
  expect(await ask(reviewQueue.assign, first.id, [note])).toEqual({
    ok: false,
    reason: 'invalid_input',
  });

  const path = join(folder, 'queue');
  const saveFile = vi.fn<Dialogs['saveFile']>(async () => ({ canceled: false, filePath: path }));
  const saveReport = reportsOf(store(), saveFile);
  const ids = items.map((item) => item.id);
  const save = async (kind: string) => {
    expect(await saveReport(ids, kind)).toEqual({ ok: true, path, name: 'queue' });
    return readFileSync(path, 'utf8');
  };
  const csv = await save('current-csv');
  const [heads, ...rows] = readCsv(csv.trimEnd().replaceAll('\r\n', '\n'));
  expect([heads?.length, rows.length]).toEqual([46, items.length]);
  // The apostrophe in front keeps a spreadsheet from running the name as a formula. If the column
  // were missing, the set would hold undefined and the test would fail.
  expect(new Set(rows.map((row) => row[heads?.indexOf('client_name') ?? -1]))).toEqual(
    new Set([`'=1+1, "Müller"`]),
  );
  expect(saveFile.mock.lastCall?.[1].defaultName).toMatch(/^review-queue-\d{4}-\d\d-\d\d\.csv$/);
  expect(JSON.parse(await save('audit-json'))).toMatchObject({
    rowCount: items.length,
    rows: [
      { queueItemId: first.id, noteCount: 1, notes: [{ text: 'Called them' }] },
      ...items.slice(1).map(() => ({})),
    ],
  });
});

test('a report names each item once, and is made before anybody is asked where it goes', async () => {
  const saveFile = vi.fn<Dialogs['saveFile']>(async () => ({ canceled: true, filePath: '' }));
  const saveReport = reportsOf(testLibrary(), saveFile);
  const refused = (reason: string) => ({ ok: false, reason });
  expect(await saveReport([], 'current-csv')).toEqual(refused('invalid_input'));
  expect(await saveReport(['a', 'a'], 'current-csv')).toEqual(refused('invalid_input'));
  expect(await saveReport(['a'], 'pdf')).toEqual(refused('invalid_input'));
  expect(await saveReport(['a'], 'current-csv')).toEqual(refused('not_found'));
  // One id above the limit. None of these items exists, so the answer also shows that the limit is
  // checked before the items are looked up.
  const tooMany = Array.from({ length: MAX_AUDIT_REPORT_ITEM_IDS + 1 }, (_, place) => `${place}`);
  expect(await saveReport(tooMany, 'audit-json')).toEqual(refused('cap_reached'));
  expect(await reportsOf(null, saveFile)(['a'], 'current-csv')).toEqual(refused('storage_error'));
  // Covers all six refusals above, because they share this mock.
  expect(saveFile).not.toHaveBeenCalled();
});

/** Saves reports of a library to wherever the given file dialog says. */
function reportsOf(store: LibraryStore | null, saveFile: Dialogs['saveFile']) {
  const desktop = new FakeDesktop('');
  // The handlers get only what saving a report needs: nobody is signed in as adviser, and the
  // start counts as finished.
  registerReviewQueueHandlers({
    messages: desktop.platform.messages,
    library: {
      store,
      writeExclusion: createStoreWriteExclusion(),
      backups: null,
      integrations: null,
      log: vi.fn(),
    },
    advisers: { actingAdviser: () => null },
    whenStarted: Promise.resolve(),
    dialogs: { ...desktop.platform.dialogs, saveFile },
    appVersion: '1.0.0',
  });
  const window = new FakeWindow({ bounds: {} } as never);
  return async (ids: readonly string[], kind: string) =>
    desktop.ask(window, reviewQueue.saveReport, ids, kind);
}
