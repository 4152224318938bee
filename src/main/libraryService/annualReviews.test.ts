/*
 * Follows an annual review from its template to its finalized state, with requests sent over the
 * bridge. The client, plan and scan are put straight into the store, because they are only the
 * ground for the review. The test shows that the names on the records come from the saved identity
 * and not from what the window sends.
 */
import { expect, test } from 'vitest';
import type { AnnualReview } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import type {
  AnnualReviewDetector,
  AnnualReviewTemplate,
} from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { scanClients } from '../library/testing/fleetScan.ts';
import { startedLibrary, userFolder } from '../library/testing/startedLibrary.ts';

const { adviser, annualReviews: reviews } = DESKTOP_CHANNELS;
const ANN = 'ann@firm.test';

test('an adviser makes a template and a review over the bridge, under their own e-mail', async () => {
  const { ask, made, store } = startedLibrary(userFolder());
  // The identity has to be saved first, since the template below is expected to carry this e-mail.
  await made(adviser.saveIdentity, { displayName: 'Ann', email: ANN });
  const [detector] = await made<readonly AnnualReviewDetector[]>(reviews.getDetectorCatalog);
  const check = { label: 'First', instructions: '', requirement: 'required' };
  const template = await made<AnnualReviewTemplate>(reviews.createTemplate, {
    name: 'Annual',
    description: '',
    checks: [{ ...check, kind: 'detector', detectorId: detector?.id }],
  });
  expect(template.createdBy).toBe(ANN);

  // The store may be null until the library is open, so it is fetched after requests have been
  // answered.
  const library = store() as LibraryStore;
  library.restoreClient({ id: 'lee', name: 'Lee' });
  library.savePlan({
    json: JSON.stringify(exampleOf('coast-fire')),
    clientId: 'lee',
  });
  const start = {
    clientId: 'lee',
    templateId: template.id,
    owner: 'Ann',
    reviewDate: '2026-01-02',
  };
  // The scan loads a plan for the client, so it has to follow the saving above.
  const scan = { sourceSessionId: scanClients(library, ['lee']).id };
  const { reviewId } = await made<AnnualReview>(reviews.create, { ...start, ...scan });
  // The window claims another person and an empty time here. The finalized review must name Ann
  // all the same.
  const outcome = {
    ...{ state: 'completed', conclusion: 'satisfied', note: '' },
    ...{ completedBy: 'somebody else', completedAtIso: '' },
  };
  // A new review has revision 1. Setting the outcome raises it to 2, which `finalize` then
  // expects.
  const setOutcome = { expectedRevision: 1, outcome };
  const [settled] = template.checks;
  await made(reviews.setCheckOutcome, reviewId, settled?.id, setOutcome);
  const refusal = { ok: false, reason: 'invalid_input' };
  // `ask` is used because `made` would throw at the refusal that is expected here.
  expect(await ask(reviews.saveQueueExportAttachment, reviewId)).toEqual(refusal);
  expect(await made(reviews.finalize, reviewId, { expectedRevision: 2 })).toMatchObject({
    finalizedBy: ANN,
    checkOutcomes: [{ outcome: { completedBy: ANN } }],
  });
  expect(await made(reviews.list)).toMatchObject([{ id: reviewId, status: 'finalized' }]);
});
