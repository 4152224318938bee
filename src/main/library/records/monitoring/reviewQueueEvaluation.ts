import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { isRecordId } from '#archive-parser/records/recordKinds.ts';
import { registry } from '#engine/insights/registry.ts';
import type { ReviewEvaluationWorkItem } from '#engine/insights/reviewResult.ts';
import type { LibraryStore } from '../../libraryStore.ts';

type Store = Pick<
  LibraryStore,
  'transact' | 'now' | 'projectReviewQueueItems' | 'resolveNewestPlanSnapshotInTx'
>;

/**
 * Returns what a worker needs to calculate a finding again. Refused if the finding no longer holds
 * or cannot be read, or if its detector has changed since the scan.
 */
export function prepareReviewQueueEvaluation(
  store: Store,
  itemId: string,
): Answer<ReviewEvaluationWorkItem> {
  if (!isRecordId(itemId)) return refuse('invalid_input');
  return store.transact(() => {
    const [item] = store.projectReviewQueueItems([itemId], store.now()).items;
    if (!item) return refuse('not_found');
    const { card, cardSha256, planDocumentSha256, scanEngineVersion, projectionStartYear } = item;
    if (item.validity.state !== 'current' || card.state !== 'valid')
      return refuse('source_invalid');
    if (!planDocumentSha256 || !scanEngineVersion || !projectionStartYear) {
      return refuse('source_invalid');
    }
    const { detectorId, detectorVersion } = card;
    const detector = registry.find(({ id }) => id === detectorId);
    if (!detector || detector.version !== detectorVersion) return refuse('source_invalid');

    const plan = store.resolveNewestPlanSnapshotInTx(item.clientId);
    // Another plan may have the very same text.
    if (!plan.ok || plan.value.planId !== item.sourcePlanId) return refuse('source_invalid');
    return answer({
      itemId,
      cardSha256,
      detectorId,
      detectorVersion: detector.version,
      planDocument: plan.value.document,
      planDocumentSha256,
      engineVersion: scanEngineVersion,
      projectionStartYear,
    });
  });
}
