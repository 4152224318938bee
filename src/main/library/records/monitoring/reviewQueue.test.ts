/*
 * Tests the review queue through a whole library: scans put findings into it, and the tests then
 * change plans, the clock or the stored rows and look at how the items are judged. The first two
 * tests run real scans of a plan, while libraryWithFindings records made-up cards, which also
 * allows an invalid one. Two tests write to the database directly to bring about damage or an
 * earlier state.
 */
import { expect, test } from 'vitest';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import { sampleInsightCard } from '#archive-parser/records/testing/sampleInsightCard.ts';
import type { Plan } from '#engine/model/plan.ts';
import { householdPlan } from '#engine/projection/simulate/testing/projected.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import { made } from '../../testing/adoptedRun.ts';
import { scanClients, scanResult } from '../../testing/fleetScan.ts';
import { libraryFile, testLibrary } from '../../testing/testLibrary.ts';
import { prepareReviewQueueEvaluation } from './reviewQueueEvaluation.ts';

const ANN = 'ann@firm.test';
const refused = (reason: RefusalReason) => ({ ok: false, reason });

/**
 * Cash of 900,000 against expenses of 10,000 a year covers 90 years of them, which is ample for
 * the spending-headroom finding that the tests look for.
 */
const saver = householdPlan({
  accounts: [{ id: 'cash', type: 'cash', balance: 900_000, annualContribution: 0 }],
  expenses: { baseAnnual: 10_000 },
});

/**
 * The plan's id follows from the client's, so a second call for the same client replaces the plan
 * instead of adding one. The first test uses this to change a plan that was already scanned.
 */
function clientWithPlan(library: LibraryStore, clientId: string, changes: Partial<Plan> = {}) {
  library.restoreClient({ id: clientId, name: clientId });
  const json = JSON.stringify({ ...saver, id: `${clientId}-plan`, ...changes });
  made(library.savePlan({ json, clientId }));
}

const items = (library: LibraryStore) => made(library.listReviewQueue()).items;
const headroom = (library: LibraryStore, clientId: string) =>
  items(library).filter(
    (item) => item.clientId === clientId && item.detectorId === 'spending-headroom',
  );

test('a finding holds until its plan changes, and gives way to that of the next scan', () => {
  const library = testLibrary();
  clientWithPlan(library, 'lee');
  scanClients(library, ['lee']);
  const [found] = headroom(library, 'lee');
  expect(found).toMatchObject({
    clientName: 'lee',
    status: 'open',
    revision: 0,
    sourceIssue: false,
    validity: { state: 'current', reasons: [], currentPlanId: 'lee-plan' },
  });
  const id = found?.id as string;
  expect(prepareReviewQueueEvaluation(library, id)).toMatchObject({
    value: { detectorId: 'spending-headroom', projectionStartYear: 2026 },
  });

  // Changing nothing but the plan's name is enough to make the finding stale.
  clientWithPlan(library, 'lee', { name: 'Changed' });
  const reasons = ['plan-inputs-changed'];
  expect(headroom(library, 'lee')).toMatchObject([{ validity: { state: 'stale', reasons } }]);
  expect(prepareReviewQueueEvaluation(library, id)).toEqual(refused('source_invalid'));

  // Two scans follow the change. The first finding must point to the earlier of them, which is why
  // only that session is kept.
  const second = scanClients(library, ['lee']);
  scanClients(library, ['lee']);
  const [first, replacement, last] = headroom(library, 'lee');
  expect(first?.validity).toMatchObject({
    state: 'superseded',
    reasons,
    supersedingSessionId: second.id,
    replacementItemId: replacement?.id,
  });
  // The last finding is current because the plan has not changed since its scan.
  expect(last?.validity.state).toBe('current');
  // Even a superseded finding can be resolved. The first entry of its history has no actor, as no
  // person made it.
  const resolution = { expectedRevision: 0, resolution: 'reviewed-no-change' };
  expect(library.resolveReviewQueue(id, resolution, ANN)).toMatchObject({
    value: { status: 'resolved', history: [{ actor: null }, { actor: ANN, kind: 'resolved' }] },
  });
  // The item outlives its plan and is still loaded, now with the reason that the plan is missing.
  library.deletePlan('lee-plan');
  expect(last && library.loadReviewQueueItem(last.id)).toMatchObject({
    value: { validity: { state: 'stale', reasons: ['current-plan-missing'] } },
  });
});

test('after a New Year only examples hold on', () => {
  // The clock reads `year` at each call, so assigning to it moves the library into the next year.
  // A date in June stays in the same year in every time zone.
  let year = 2026;
  const library = testLibrary({ now: () => new Date(year, 5, 1) });
  clientWithPlan(library, 'lee');
  clientWithPlan(library, 'example', { origin: 'example' });
  scanClients(library, ['lee', 'example']);
  year = 2027;
  expect(headroom(library, 'example')).toMatchObject([{ validity: { state: 'current' } }]);
  const [{ id, validity }] = headroom(library, 'lee') as [ReturnType<typeof items>[number]];
  expect(validity.reasons).toEqual(['projection-start-year-changed']);
  // An annual review judges findings by the year of its scan.
  const judged = library.projectReviewQueueItems([id], library.now(), 2026);
  expect(judged.items).toMatchObject([{ validity: { state: 'current' } }]);
});

/** A client with two made-up findings, of which the second is invalid. */
function libraryWithFindings(options?: Parameters<typeof testLibrary>[0]) {
  const library = testLibrary(options);
  for (const id of ['lee', 'kim']) clientWithPlan(library, id);
  // The entry is recorded by hand: a session is created and claimed, and the token from the claim
  // is needed to record into it. Only lee is scanned; kim is there to own a plan that lee's
  // findings must not link to.
  const { id: sessionId } = made(library.createScanSession(['lee']));
  const { runToken } = made(library.claimScanSession(sessionId));
  // The cast gets a severity past the type checker that the queue then reports as
  // 'invalid-severity'.
  const cards = [sampleInsightCard(), sampleInsightCard({ severity: 'none' as 'info' })];
  made(library.recordScanEntry(sessionId, runToken, scanResult('lee', { cards })));
  const [card, invalid] = items(library).map(({ id }) => id) as [string, string];
  return { library, card, invalid };
}

test('a finding is resolved only with what belongs to its client', () => {
  const { library, card, invalid } = libraryWithFindings();
  const resolve = (id: string, changes: object = {}) => {
    const input = { expectedRevision: 0, resolution: 'plan-updated', ...changes };
    return library.resolveReviewQueue(id, input, ANN);
  };
  // The item is at revision 0, so 5 is a conflict. Sending it along with another fault shows the
  // order of the checks: the finding and the link are tested before the revision.
  const stale = { expectedRevision: 5 };
  const planOf = (clientId: string) => ({ kind: 'plan', planId: `${clientId}-plan` });
  expect(resolve(invalid, stale)).toEqual(refused('source_invalid'));
  expect(resolve(card, { ...stale, link: planOf('kim') })).toEqual(refused('invalid_input'));
  expect(resolve(card, { ...stale, link: planOf('lee') })).toEqual(refused('revision_conflict'));
  // The plan is lee's, but it has no such version, so the link is still refused.
  const version = { kind: 'plan-version', planId: 'lee-plan', versionId: 'gone' };
  expect(resolve(card, { link: version })).toEqual(refused('invalid_input'));
  expect(resolve(card, { detail: null })).toEqual(refused('invalid_input'));
  // An unknown key is refused even if its value is undefined.
  expect(resolve(card, { extra: undefined })).toEqual(refused('invalid_input'));
  expect(resolve('gone')).toEqual(refused('not_found'));
  // None of the refusals above changed the item, so revision 0 still fits.
  expect(resolve(card, { link: planOf('lee') })).toMatchObject({
    value: { status: 'resolved', resolutionLink: planOf('lee') },
  });
});

test('what cannot be read is told, and stops nothing', () => {
  const { library, card, invalid } = libraryWithFindings();
  expect(made(library.listReviewQueue())).toMatchObject({
    items: [{ sourceIssue: false }, { card: { code: 'invalid-severity' }, sourceIssue: true }],
    sourceIssueCount: 1,
    unreadableCount: 0,
  });
  // Puts the body of one item into the row of another. Such a body must count as unreadable
  // although it is intact in its own row.
  const copy = `UPDATE review_queue_items SET body = (SELECT body FROM review_queue_items WHERE id = ?) WHERE id = ?`;
  library.stmt(copy).run(card, invalid);
  expect(made(library.listReviewQueue())).toMatchObject({ items: [{}], unreadableCount: 1 });
  expect(library.loadReviewQueueItem(invalid)).toEqual(refused('corrupted'));
  // One unreadable item refuses the whole export, whereas the list above leaves it out and counts
  // it.
  expect(library.reviewQueueExportProjection([card, invalid])).toEqual(refused('corrupted'));
  expect(library.reopenReviewQueue(invalid, { expectedRevision: 0 }, ANN)).toEqual(
    refused('corrupted'),
  );

  // Damages the scan entries but not the queue. The readable item stays listed, with a source
  // error as its validity.
  library.db.exec(`UPDATE scan_entries SET body = x'00'`);
  expect(items(library)).toMatchObject([
    { validity: { state: 'source-error', reasons: ['source-entry-unreadable'] } },
  ]);
});

test('what was found before there was a queue joins it once', () => {
  const file = libraryFile();
  const { library } = libraryWithFindings({ file });
  // An empty queue without the backfill marker is how a library looks that had scans before it had
  // a queue. Opening it again must find both cards.
  library.db.exec(`DELETE FROM review_queue_items; DELETE FROM meta WHERE key LIKE '%backfill%'`);
  library.close();
  const opened = testLibrary({ file });
  expect(items(opened)).toHaveLength(2);
  // This time the marker stays, so the emptied queue is not filled again.
  opened.db.exec('DELETE FROM review_queue_items');
  opened.close();
  expect(items(testLibrary({ file }))).toEqual([]);
});
