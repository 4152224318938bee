/*
 * Recomputes one stored card from the plan document that comes with it. The document is parsed and
 * migrated, the detector is looked up by id and version, and its evaluation of a new projection is
 * turned into a result record, which is checked before it is returned. Refusals are returned with
 * a reason.
 */
import { migratePlanToCurrent } from '../migration/migratePlan.ts';
import { projectPlan } from '../projection/projectPlan.ts';
import { ENGINE_VERSION } from '../version.ts';
import type { DetectorEvaluation } from './card.ts';
import { detectorContextOf } from './detectorContext.ts';
import { registry } from './registry.ts';
import {
  isReviewEvaluationResultDto,
  type ReviewEvaluation,
  type ReviewEvaluationResultDto,
  type ReviewEvaluationWorkItem,
} from './reviewResult.ts';

/**
 * Evaluates a stored card on its client's present plan. Refuses if another version of the engine or
 * of the detector made the card. Never throws.
 */
export function evaluateWorkItem(work: ReviewEvaluationWorkItem, now: Date): ReviewEvaluation {
  const { detectorId, detectorVersion, projectionStartYear: startYear } = work;
  // Comes before parsing, so a card from another engine is a version mismatch even if its document
  // is unreadable.
  if (work.engineVersion !== ENGINE_VERSION || !Number.isInteger(detectorVersion)) {
    return { ok: false, reason: 'version_mismatch' };
  }
  try {
    // Text that is not JSON throws and ends as 'evaluation_failed'; 'invalid_source' is for
    // documents that parse but cannot be migrated.
    const migration = migratePlanToCurrent(JSON.parse(work.planDocument));
    if (!migration.ok) return { ok: false, reason: 'invalid_source' };
    const detector = registry.find(
      ({ id, version }) => id === detectorId && version === detectorVersion,
    );
    if (detector === undefined) return { ok: false, reason: 'version_mismatch' };
    if (detector.evaluate === undefined) return { ok: false, reason: 'not_supported' };

    const { plan } = migration;
    // The projection starts in the stored year, not in the year of `now`, which serves only as the
    // time stamp.
    const evaluation = detector.evaluate(detectorContextOf(plan, projectPlan(plan, { startYear })));
    const value = resultOf(work, evaluation, now);
    if (isReviewEvaluationResultDto(value)) return { ok: true, value };
  } catch {
    // An error counts as a failed evaluation, like an invalid result.
  }
  return { ok: false, reason: 'evaluation_failed' };
}

/**
 * Splits the text off the impact, so that what remains in `impact` are the other fields and their
 * presence can decide the kind.
 */
function resultOf(
  work: ReviewEvaluationWorkItem,
  { action, impact: { qualitative, ...impact } }: DetectorEvaluation,
  now: Date,
): ReviewEvaluationResultDto {
  // Spreading `false` adds no key, so an absent text leaves the object empty and `isTold` false.
  const narrative = {
    ...(qualitative !== undefined && { qualitative }),
    ...(action.kind === 'preview-scenario' && { scenarioLabel: action.scenarioName }),
  };
  const isTold = Object.keys(narrative).length > 0;
  return {
    itemId: work.itemId,
    detectorId: work.detectorId,
    detectorVersion: work.detectorVersion,
    engineVersion: work.engineVersion,
    projectionStartYear: work.projectionStartYear,
    planDocumentSha256: work.planDocumentSha256,
    evaluatedAtIso: now.toISOString(),
    impactKind:
      Object.keys(impact).length > 0 ? 'exact' : isTold ? 'qualitative-only' : 'no-impact',
    impact,
    narrative,
  };
}
