/*
 * Takes annual reviews through their life in a test library: a client's plan is scanned, a draft
 * is started from the scan and a template, its checks get outcomes, and the draft is finalized or
 * discarded. Most tests start from `begunReview`, which leaves a draft at revision 1. Each
 * successful change returns the review with a higher revision, and the next change has to name
 * that one, so the helpers pass the latest review along. Other tests damage stored rows or move
 * the clock to see when finalizing is refused.
 */
import { expect, test } from 'vitest';
import type { AnnualReview } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import { unsettledChecks } from '#archive-parser/records/monitoring/annualReviewCompletion.ts';
import type { AnnualReviewTemplateInput } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import { ANN, made } from '../../testing/adoptedRun.ts';
import { scanClients, scanResult } from '../../testing/fleetScan.ts';
import { testLibrary } from '../../testing/testLibrary.ts';
import { getAnnualReviewDetectorCatalog } from './annualReviewDetectors.ts';

const detectors = getAnnualReviewDetectorCatalog();
const MAKING = { actor: ANN, detectors };
const refused = (reason: string) => ({ ok: false, reason });

const texts = { instructions: '', requirement: 'required' } as const;
/**
 * One required check for each detector, so that no finding of the scan falls outside the template.
 */
const ALL_DETECTORS = detectors.map(({ id }) => ({
  ...texts,
  kind: 'detector' as const,
  label: id,
  detectorId: id,
}));
const TEMPLATE: AnnualReviewTemplateInput = {
  name: 'Yearly',
  description: '',
  checks: [
    ...ALL_DETECTORS,
    { ...texts, kind: 'manual', label: 'Beneficiaries' },
    { ...texts, kind: 'manual', label: 'Will', requirement: 'optional' },
  ],
};

/** A client whose plan was scanned, and a review of it that has just begun. */
function begunReview(library = testLibrary()) {
  // The order matters: the plan has to be saved before the scan can find anything in it, and the
  // draft needs both the scan and the template.
  const clientId = 'lee';
  library.restoreClient({ id: clientId, name: 'Lee' });
  // Stored as a user's plan, because an example is always calculated for the same year.
  const plan = { ...exampleOf('no-annuity-brokerage'), origin: 'user' };
  made(library.savePlan({ json: JSON.stringify(plan), clientId }));
  const { id: sourceSessionId } = scanClients(library, [clientId]);
  const template = made(library.createFirmAnnualReviewTemplate(TEMPLATE, MAKING));
  const start = { clientId, sourceSessionId, owner: ' Ann ', reviewDate: '2026-01-02' };
  const input = { ...start, templateId: template.id };
  const review = made(library.createAnnualReviewDraft(input, MAKING));
  return { library, input, template, review };
}

/**
 * `completedBy` and `completedAtIso` are placeholders that the library replaces; the first test
 * expects the acting adviser instead of 'somebody'.
 */
const completed = (conclusion: string, note = '') => ({
  state: 'completed',
  conclusion,
  note,
  completedBy: 'somebody',
  completedAtIso: '',
});

/**
 * Takes its revision from the review passed in, so an older copy leads to a revision conflict.
 */
function conclude(library: LibraryStore, review: AnnualReview, checkId: string, outcome: object) {
  const input = { expectedRevision: review.revision, outcome };
  return library.setAnnualReviewCheckOutcome(review.reviewId, checkId, input, ANN);
}

/**
 * Each outcome raises the revision, so every step builds on the review that the step before
 * returned. Reusing `review` would fail at the second check.
 */
function concludeAll(library: LibraryStore, review: AnnualReview): AnnualReview {
  return review.templateSnapshot.checks.reduce(
    (latest, { id }) => made(conclude(library, latest, id, completed('satisfied'))),
    review,
  );
}

const finalize = (library: LibraryStore, { reviewId, revision }: AnnualReview) =>
  library.finalizeAnnualReview(reviewId, { expectedRevision: revision }, ANN);

test('a review of a real scan is finalized once its checks are settled, with what was found', () => {
  const { library, review, input } = begunReview();
  const attempts = review.sourceCapture.detectorAttempts;
  const found = attempts.flatMap(({ observation }) =>
    observation.state === 'findings' ? observation.findings : [],
  );
  // Guards the comparisons below, which would also hold for a scan without findings and then prove
  // little.
  expect(found.length).toBeGreaterThan(2);
  expect(found).toHaveLength(review.sourceCapture.cardManifest.length);
  expect(attempts.every(({ availability }) => availability.state === 'available')).toBe(true);
  // No check has an outcome yet, so the draft cannot be finalized.
  expect(finalize(library, review)).toEqual(refused('invalid_state'));

  const concluded = concludeAll(library, review);
  expect(concluded.checkOutcomes[0]?.outcome).toMatchObject({ completedBy: ANN });
  const finalized = made(finalize(library, concluded));
  // All findings are still open and current. Each becomes an attachment although none was attached
  // by hand, and one more attachment is added to them.
  expect(finalized).toMatchObject({
    status: 'finalized',
    finalizedBy: ANN,
    completionSummary: {
      openFollowUps: found.length,
      queueValidityCounts: { current: found.length },
      outcomeCounts: { satisfied: TEMPLATE.checks.length },
      attachmentCount: found.length + 1,
    },
  });
  expect(made(library.loadAnnualReview(finalized.reviewId))).toEqual(finalized);
  // `concluded` also has an outdated revision by now, but the state is what the refusal names.
  expect(finalize(library, concluded)).toEqual(refused('invalid_state'));
  // The revision is the right one here, so only the finalized state can be the reason for the
  // refusal.
  const discard = { expectedRevision: finalized.revision };
  expect(library.discardAnnualReviewDraft(finalized.reviewId, discard)).toEqual(
    refused('invalid_state'),
  );
  // The date has the right form, but February has no 30th day.
  expect(library.createAnnualReviewDraft({ ...input, reviewDate: '2026-02-30' }, MAKING)).toEqual(
    refused('invalid_input'),
  );
});

test('each outcome is held against its check', () => {
  const { library, review } = begunReview();
  // The filter keeps the order of the template: first the required check on beneficiaries, then
  // the optional one on the will.
  const [manual, optional] = review.templateSnapshot.checks
    .filter(({ kind }) => kind === 'manual')
    .map(({ id }) => id) as [string, string];
  const skipped = { state: 'skipped', reason: 'Later', skippedBy: null, skippedAtIso: '' };
  // In turn: a required check cannot be skipped, skipping needs a reason that is not blank,
  // 'not-applicable' needs a note that is not blank, an unknown member is refused, and so is a
  // check that the review does not have.
  for (const [checkId, outcome] of [
    [manual, skipped],
    [optional, { ...skipped, reason: '  ' }],
    [manual, completed('not-applicable', ' ')],
    [manual, { ...completed('satisfied'), colour: 'red' }],
    ['gone', completed('satisfied')],
  ] as const) {
    expect(conclude(library, review, checkId, outcome)).toEqual(refused('invalid_input'));
  }
  const next = made(conclude(library, review, optional, skipped));
  // The five refusals left the draft at revision 1, so this first success makes it 2.
  expect(next.revision).toBe(2);
  // `review` is still the copy with revision 1.
  expect(conclude(library, review, optional, skipped)).toEqual(refused('revision_conflict'));
  // An optional check that was skipped with a reason counts as settled.
  expect(unsettledChecks(next).map(({ check }) => check.id)).not.toContain(optional);
});

test('where the scan could not tell, somebody has to accept an exception', () => {
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee' });
  // The scan is run by hand here instead of with `scanClients`, so that its only entry can be a
  // failed one and the session can be left open at first.
  const { id } = made(library.createScanSession(['lee']));
  const { runToken } = made(library.claimScanSession(id));
  const failed = scanResult('lee', { status: 'failed', error: 'timeout', cards: undefined });
  made(library.recordScanEntry(id, runToken, failed));
  const checks = TEMPLATE.checks.slice(0, 1);
  const template = made(library.createFirmAnnualReviewTemplate({ ...TEMPLATE, checks }, MAKING));
  const input = {
    clientId: 'lee',
    templateId: template.id,
    sourceSessionId: id,
    owner: 'Ann',
    reviewDate: '2026-01-02',
  };
  // The entry is recorded already, but a review cannot start from a session that is not completed.
  expect(library.createAnnualReviewDraft(input, MAKING)).toEqual(refused('source_invalid'));
  made(library.completeScanSession(id, runToken, 'completed'));
  const review = made(library.createAnnualReviewDraft(input, MAKING));
  expect(review.sourceCapture.detectorAttempts).toMatchObject([
    {
      availability: { state: 'unavailable', reason: 'scan-entry-failed' },
      observation: { state: 'not-evaluable' },
    },
  ]);
  // The outcome 'satisfied' can be saved for this check, but it does not settle it: without a
  // result from the detector, an accepted exception is still lacking.
  const satisfied = concludeAll(library, review);
  expect(unsettledChecks(satisfied).map(({ lacks }) => lacks)).toEqual(['exception']);
  expect(finalize(library, satisfied)).toEqual(refused('invalid_state'));
  const checkId = review.templateSnapshot.checks[0]?.id ?? '';
  // Builds on `satisfied`, whose revision already counts the first outcome, and replaces that
  // outcome.
  const accepted = conclude(library, satisfied, checkId, completed('exception-accepted', 'Seen'));
  expect(finalize(library, made(accepted)).ok).toBe(true);
});

test('evidence is attached once, and captured afresh in its place at the end', () => {
  const { library, review } = begunReview();
  const { reviewId, sourceCapture } = review;
  const { items } = made<{ items: readonly ReviewQueueItemSummary[] }>(library.listReviewQueue());
  // The second finding is taken, so that its place among the attachments shows whether the order
  // is kept: it has to stay first at the end.
  const sourceId = items[1]?.id;
  const attach = (expectedRevision: number, evidence: object) =>
    library.addAnnualReviewSourceAttachment(reviewId, { expectedRevision, ...evidence }, ANN);
  const item = { kind: 'review-queue-item', sourceId };
  const first = made(attach(1, item));
  // The first attachment raised the revision to 2, so this refusal is about the duplicate and not
  // about the revision.
  expect(attach(2, item)).toEqual(refused('invalid_state'));
  // The id exists, but as a queue item and not as a scan session.
  expect(attach(2, { kind: 'scan-session', sourceId })).toEqual(refused('source_invalid'));
  const scan = { kind: 'scan-session', sourceId: sourceCapture.sessionId };
  // Revision 3 is reached by attaching the scan in the next step; the refused attempts in between
  // did not count.
  const detach = { expectedRevision: 3, kind: 'scan-session', id: sourceCapture.sessionId };
  made(attach(2, scan));
  const detached = made(library.removeAnnualReviewAttachment(reviewId, detach, ANN));
  expect(detached.attachments).toEqual(first.attachments);

  const { attachments } = made(finalize(library, concludeAll(library, detached)));
  // The finding attached by hand is not counted twice: there is one attachment for each item and
  // one more.
  expect(attachments).toHaveLength(items.length + 1);
  expect(attachments[0]).toMatchObject({ kind: 'review-queue-item', id: sourceId });
  // The capture from the draft is not carried over; finalizing makes a new one with its own time.
  expect(attachments[0]?.capturedAtIso).not.toBe(first.attachments[0]?.capturedAtIso);
});

test('a review is not finalized without a finding that it rests on', () => {
  const { library, review } = begunReview();
  const concluded = concludeAll(library, review);
  // Any finding will do, as the template covers all detectors.
  const [{ id }] = library.rows<{ id: string }>('SELECT id FROM review_queue_items') as [
    { id: string },
  ];
  // Only the body is overwritten. The columns `card_index` and `card_sha256` still match what the
  // review captured, so the finding is there but unreadable, and its card in the scan shows that
  // the template covers it.
  library.stmt('UPDATE review_queue_items SET body = ? WHERE id = ?').run(Buffer.from('x'), id);
  expect(finalize(library, concluded)).toEqual(refused('corrupted'));
  // Now the row itself is gone, so a captured finding has no match. The refused attempt before
  // left the draft unchanged, which is why `concluded` can be used again.
  library.stmt('DELETE FROM review_queue_items WHERE id = ?').run(id);
  expect(finalize(library, concluded)).toEqual(refused('corrupted'));
});

test('findings of a scan still hold when its review is finalized in the next year', () => {
  let year = 2026;
  let seconds = 0;
  // Each call is one second later than the last, so no two times are equal within a year. `year`
  // is read at each call, so setting it moves the clock of the open library.
  const now = () => new Date(year, 5, 1, 12, 0, seconds++);
  const { library, review } = begunReview(testLibrary({ now }));
  // The scan and the draft belong to June 2026; the outcomes and the finalizing fall in June 2027.
  year = 2027;
  const { completionSummary } = made(finalize(library, concludeAll(library, review)));
  // 'current' has to be the only key. Judged by the year 2027 instead of the scan's own start
  // year, the findings might no longer count as current.
  expect(Object.keys(completionSummary?.['queueValidityCounts'] ?? {})).toEqual(['current']);
});

test('a scan stays while a draft stands on it', () => {
  const { library, review } = begunReview();
  const { sessionId } = review.sourceCapture;
  // With all findings dismissed, only the draft is left as a reason to keep the scan.
  for (const { id } of made(library.listReviewQueue()).items) {
    const input = { expectedRevision: 0, reason: 'not-applicable' };
    made(library.dismissReviewQueue(id, input, ANN));
  }
  expect(library.deleteScanSession(sessionId)).toEqual(refused('invalid_state'));
  // The draft is still at revision 1, since dismissing findings does not change the review.
  made(library.discardAnnualReviewDraft(review.reviewId, { expectedRevision: 1 }));
  expect(library.deleteScanSession(sessionId).ok).toBe(true);
});

test('a changed review is damaged, and stands in the list as such', () => {
  const { library, review } = begunReview();
  const { reviewId } = review;
  // The forged body is sealed for the right table, row and column, so it can be opened; the
  // changed owner has to be noticed by other means.
  const forged = JSON.stringify({ formatVersion: 1, ...review, owner: 'Bob' });
  library
    .stmt('UPDATE annual_reviews SET body = ? WHERE id = ?')
    .run(library.sealCiphertext('annual_reviews', reviewId, 'body', forged), reviewId);
  expect(library.loadAnnualReview(reviewId)).toEqual(refused('corrupted'));
  // Without a filter, the damaged review is listed and marked, so that it does not vanish
  // unnoticed. The filter for drafts leaves it out, although it was a draft.
  expect(made(library.listAnnualReviews())).toMatchObject([{ id: reviewId, corrupted: true }]);
  expect(made(library.listAnnualReviews({ status: 'draft' }))).toEqual([]);
  // An unknown filter is refused instead of ignored, which would return more than was asked for.
  expect(library.listAnnualReviews({ owner: 'Bob' })).toEqual(refused('invalid_input'));
});
