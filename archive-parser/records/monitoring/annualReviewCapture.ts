/*
 * Records what a review starts from: a copy of its template and what one scan found for the
 * household. For each detector check it first works out whether the detector could answer, then
 * goes through the household's cards for findings. The two results are kept side by side, because
 * cards can be found even where the detector counts as unavailable. Cards are referred to by their
 * position and digest, so a finding can be traced back to the card manifest.
 */
import { jsonDigest } from '../recordDigests.ts';
import type {
  AnnualReviewAttempt,
  AnnualReviewFinding,
  AnnualReviewSourceCapture,
  AnnualReviewTemplateSnapshot,
} from './annualReviewBody.ts';
import {
  type AnnualReviewDetector,
  type AnnualReviewDetectorCheck,
  type AnnualReviewTemplate,
  isDetectorCheck,
} from './annualReviewTemplateRules.ts';
import type { ReviewQueueCard } from './reviewQueueCard.ts';
import type { ScannedCard } from './reviewQueueValidity.ts';
import { scannedHousehold } from './scannedCards.ts';
import type { ScanEntry, ScanHeaderBody } from './scanRecords.ts';

/**
 * Copies a template for a review, so that later changes to the template do not affect the review.
 */
export function annualReviewTemplateSnapshot(
  template: AnnualReviewTemplate,
): AnnualReviewTemplateSnapshot {
  // Only the array is new. The check objects are still those of the template, so neither side may
  // change them in place.
  const checks = [...template.checks];
  // The digest is taken of the template as passed, without `templateSnapshotSha256` itself.
  return { ...template, checks, templateSnapshotSha256: jsonDigest(template) };
}

interface Source {
  readonly scan: ScanHeaderBody;
  /** What the scan found in the household. */
  readonly entry: ScanEntry;
  readonly template: AnnualReviewTemplate;
  /**
   * The detectors to compare the checks with. A check whose detector is not among them becomes
   * `unknown-detector`.
   */
  readonly detectors: readonly AnnualReviewDetector[];
}

/** Copies what a scan found about those checks of a template that have a detector. */
export function buildAnnualReviewSourceCapture(source: Source): AnnualReviewSourceCapture {
  const { scan, entry, template } = source;
  // An entry without cards is treated as an empty list, so each observation then depends on
  // availability alone.
  const cards = scannedHousehold(entry).cards ?? [];
  return {
    sessionId: scan.sessionId,
    sessionEngineVersion: scan.engineVersion,
    projectionStartYear: scan.projectionStartYear,
    sessionCompletedAtIso: scan.completedAtIso ?? null,
    entry: {
      planId: entry.planId,
      planDocumentSha256: entry.planDocumentSha256,
      planSchemaVersion: entry.planSchemaVersion,
      screenedAtIso: entry.screenedAtIso,
      status: entry.status,
      error: entry.status === 'ok' ? null : entry.error,
      engineVersion: entry.engineVersion,
      projectionStartYear: entry.projectionStartYear,
    },
    cardManifest: cards.map(({ cardSha256 }, cardIndex) => ({ cardIndex, cardSha256 })),
    detectorAttempts: template.checks.filter(isDetectorCheck).map((check) => {
      // Needed before the observation, which cannot otherwise tell an empty result from an
      // unanswered check.
      const availability = availabilityOf(check, source);
      return {
        checkId: check.id,
        detectorId: check.detectorId,
        detectorVersion: check.detectorVersion,
        availability,
        observation: observationOf(check, cards, availability.state === 'available'),
      };
    }),
  };
}

/**
 * The first reason that applies is the one reported. A check saved with version 2 of a detector
 * that is now deprecated at version 3 gives `deprecated-detector`, not a version mismatch.
 */
function availabilityOf(
  check: AnnualReviewDetectorCheck,
  { scan, entry, template, detectors }: Source,
): AnnualReviewAttempt['availability'] {
  const state = 'unavailable';
  const detector = detectors.find(({ id }) => id === check.detectorId);
  if (!detector) return { state, reason: 'unknown-detector' };
  if (detector.deprecated) return { state, reason: 'deprecated-detector' };
  if (detector.version !== check.detectorVersion) {
    return { state, reason: 'detector-version-mismatch' };
  }
  const { engineVersion } = template;
  // Both the entry and its scan must have the template's engine version; one that differs is
  // enough to make the check unavailable.
  if (entry.engineVersion !== engineVersion || scan.engineVersion !== engineVersion) {
    return { state, reason: 'engine-version-mismatch' };
  }
  return entry.status === 'ok' ? { state: 'available' } : { state, reason: 'scan-entry-failed' };
}

/**
 * Returns what the scan found about a check. Finding nothing counts as `no-finding` only if the
 * detector was available.
 */
function observationOf(
  check: AnnualReviewDetectorCheck,
  cards: readonly ScannedCard[],
  isAvailable: boolean,
): AnnualReviewAttempt['observation'] {
  const findings: AnnualReviewFinding[] = [];
  // The index counts all cards of the household, not only the matching ones, so it equals
  // `cardIndex` in the manifest.
  for (const [cardIndex, { cardSha256, card }] of cards.entries()) {
    // An unreadable card may be from the detector of this check.
    if (card.state === 'invalid') return { state: 'not-evaluable' };
    if (card.detectorId !== check.detectorId) continue;
    // One card of another version discards the findings collected so far. With a check at version
    // 2 and cards at versions 2 and 3, the result is `not-evaluable`.
    if (card.detectorVersion !== check.detectorVersion) return { state: 'not-evaluable' };
    const { detectorId, detectorVersion, category, title, severity, confidence, exact } = card;
    findings.push({
      cardIndex,
      cardSha256,
      detectorId,
      detectorVersion,
      category,
      title,
      severity,
      confidence,
      evidence: [...card.evidence],
      exact,
    });
  }
  // Findings count even if the detector was unavailable; availability matters only when there are
  // none.
  if (findings.length > 0) return { state: 'findings', findings };
  return { state: isAvailable ? 'no-finding' : 'not-evaluable' };
}

/** Whether the template has a check with the detector that made the card, in the same version. */
export function isCardOfTemplate(
  card: ReviewQueueCard,
  { checks }: Pick<AnnualReviewTemplate, 'checks'>,
): boolean {
  // The state is tested first because only a valid card is compared by detector. Manual checks
  // never match.
  return (
    card.state === 'valid' &&
    checks.some(
      (check) =>
        isDetectorCheck(check) &&
        check.detectorId === card.detectorId &&
        check.detectorVersion === card.detectorVersion,
    )
  );
}
