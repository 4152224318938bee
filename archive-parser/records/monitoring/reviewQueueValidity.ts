import { ENGINE_VERSION } from '#engine/version.ts';
import type { ReviewQueueCard } from './reviewQueueCard.ts';
import type { ReviewInvalidationReason, ReviewQueueValidityState } from './reviewQueueChoices.ts';
import {
  type ReviewQueueHistoryEntry,
  type ReviewQueueNote,
  type ReviewQueueWorkflow,
  SENTINEL_CARD_INDEX,
} from './reviewQueueItem.ts';
import { isUsablePlanUpdatedAtIso } from './scanRecords.ts';

/**
 * Whether a finding is still valid. Determined each time the finding is read, because plans, the
 * engine and the scans change. In the library, only annual reviews store a copy.
 */
export interface ReviewQueueValidity {
  readonly state: ReviewQueueValidityState;
  readonly reasons: readonly ReviewInvalidationReason[];
  readonly currentPlanId: string | null;
  readonly currentPlanSha256: string | null;
  readonly currentEngineVersion: string;
  /**
   * The item for the same detector's finding in the newer scan. `supersedingSessionId` is the id of
   * that scan.
   */
  readonly replacementItemId?: string;
  readonly supersedingSessionId?: string;
}

/** An item of the queue with its finding, as it stands now. */
export interface ReviewQueueItemSummary extends ReviewQueueWorkflow, ReviewQueueProvenance {
  readonly id: string;
  readonly sessionId: string;
  readonly clientId: string;
  /** Empty where the client cannot be read. */
  readonly clientName: string;
  readonly cardIndex: number;
  readonly cardSha256: string;
  readonly detectorId: string | null;
  readonly card: ReviewQueueCard;
  readonly isSnoozed: boolean;
  readonly validity: ReviewQueueValidity;
  /** Whether the finding itself cannot be shown. */
  readonly sourceIssue: boolean;
  readonly noteCount: number;
  readonly revision: number;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

export interface ReviewQueueItemDetail extends ReviewQueueItemSummary {
  readonly notes: readonly ReviewQueueNote[];
  readonly history: readonly ReviewQueueHistoryEntry[];
}

export interface ReviewQueueSnapshot {
  readonly generatedAtIso: string;
  readonly currentEngineVersion: string;
  readonly items: readonly ReviewQueueItemSummary[];
  readonly sourceIssueCount: number;
  /** The number of items that are missing from `items` because they cannot be read. */
  readonly unreadableCount: number;
}

/** The plan, engine and year on which a finding is based. Null where they are unknown. */
interface ReviewQueueProvenance {
  readonly sourcePlanId: string | null;
  readonly screenedAtIso: string | null;
  readonly planDocumentSha256: string | null;
  readonly scanEngineVersion: string | null;
  readonly projectionStartYear: number | null;
}

/** The parts of a household's scan entry that the review queue needs. */
export interface ScannedHousehold {
  readonly planId: string;
  readonly screenedAtIso: string;
  readonly planDocumentSha256: string;
  readonly engineVersion: string;
  readonly projectionStartYear: number;
  /** Null where the screening failed. */
  readonly cards: readonly ScannedCard[] | null;
}

export interface ScannedCard {
  readonly cardSha256: string;
  readonly card: ReviewQueueCard;
}

/** The newest plan of a client. */
export type CurrentPlan =
  | {
      readonly state: 'ok';
      readonly planId: string;
      readonly sha256: string;
      readonly isExample: boolean;
    }
  | { readonly state: 'missing' }
  | { readonly state: 'corrupted'; readonly planId: string };

interface ReviewQueueSourceProjection extends ReviewQueueProvenance {
  readonly reasons: readonly ReviewInvalidationReason[];
  readonly detectorId: string | null;
  readonly card: ReviewQueueCard;
}

interface JudgedSource {
  readonly cardIndex: number;
  readonly cardSha256: string;
  /** Null if its scan entry is missing or cannot be read. */
  readonly household: ScannedHousehold | null;
  readonly plan: CurrentPlan;
  /**
   * The start year that the projection of a valid finding must have: `EXAMPLE_FIXED_YEAR` for an
   * example, the year of the scan for an annual review, and otherwise the current year.
   */
  readonly currentProjectionStartYear: number;
}

export function projectReviewQueueSource(source: JudgedSource): ReviewQueueSourceProjection {
  const { cardIndex, cardSha256, household } = source;
  const noCard = {
    state: 'invalid',
    code: 'unsupported-engine-card',
    cardIndex,
    cardSha256,
  } as const;
  if (!household) {
    return {
      reasons: ['source-entry-unreadable'],
      detectorId: null,
      card: noCard,
      sourcePlanId: null,
      screenedAtIso: null,
      planDocumentSha256: null,
      scanEngineVersion: null,
      projectionStartYear: null,
    };
  }
  const found = household.cards?.[cardIndex];
  const card = found?.cardSha256 === cardSha256 ? found.card : noCard;
  return {
    reasons: [...sourceReasons(source, household), ...planReasons(source, household)],
    detectorId: card.state === 'valid' ? card.detectorId : null,
    card,
    sourcePlanId: household.planId || null,
    screenedAtIso: household.screenedAtIso || null,
    planDocumentSha256: household.planDocumentSha256 || null,
    scanEngineVersion: household.engineVersion || null,
    projectionStartYear: household.projectionStartYear > 0 ? household.projectionStartYear : null,
  };
}

function sourceReasons(
  { cardIndex, cardSha256 }: JudgedSource,
  { cards }: ScannedHousehold,
): ReviewInvalidationReason[] {
  if (cardIndex === SENTINEL_CARD_INDEX) return [];
  if (!cards) return ['source-entry-unreadable'];
  return cards[cardIndex]?.cardSha256 === cardSha256 ? [] : ['source-card-changed'];
}

function planReasons(
  { plan, currentProjectionStartYear }: JudgedSource,
  { planDocumentSha256, engineVersion, projectionStartYear }: ScannedHousehold,
): ReviewInvalidationReason[] {
  const reasons: ReviewInvalidationReason[] = [];
  if (plan.state === 'missing') reasons.push('current-plan-missing');
  else if (plan.state === 'corrupted') reasons.push('current-plan-corrupted');
  else if (planDocumentSha256 && planDocumentSha256 !== plan.sha256) {
    reasons.push('plan-inputs-changed');
  }
  if (engineVersion && engineVersion !== ENGINE_VERSION) reasons.push('engine-version-changed');
  if (projectionStartYear > 0 && projectionStartYear !== currentProjectionStartYear) {
    reasons.push('projection-start-year-changed');
  }
  return reasons;
}

/** A scan of a client that can supersede an older one. */
export interface UsableScan {
  readonly sessionId: string;
  readonly screenedAtIso: string;
  readonly detectorToItemId: ReadonlyMap<string, string>;
}

type Supersession = Pick<ReviewQueueValidity, 'supersedingSessionId' | 'replacementItemId'>;

/** Finds the scan that superseded an item: the first usable one after the item's own. */
export function resolveReviewQueueSupersession(
  item: Pick<ReviewQueueItemSummary, 'sessionId' | 'screenedAtIso' | 'detectorId'>,
  usable: readonly UsableScan[],
): Supersession {
  const { sessionId, screenedAtIso, detectorId } = item;
  if (!isUsablePlanUpdatedAtIso(screenedAtIso)) return {};
  const own = { sessionId, screenedAtIso };
  let next: UsableScan | null = null;
  for (const scan of usable) {
    if (isLaterScan(scan, own) && (!next || isLaterScan(next, scan))) next = scan;
  }
  if (!next) return {};
  const replacementItemId = detectorId === null ? undefined : next.detectorToItemId.get(detectorId);
  return {
    ...(replacementItemId !== undefined && { replacementItemId }),
    supersedingSessionId: next.sessionId,
  };
}

type ScanPlace = Pick<UsableScan, 'sessionId' | 'screenedAtIso'>;

function isLaterScan(one: ScanPlace, other: ScanPlace): boolean {
  if (one.screenedAtIso !== other.screenedAtIso) return one.screenedAtIso > other.screenedAtIso;
  return one.sessionId > other.sessionId;
}

export function buildProjectedReviewQueueValidity(
  reasons: readonly ReviewInvalidationReason[],
  plan: CurrentPlan,
  supersession: Supersession,
): ReviewQueueValidity {
  return {
    state: stateOf(reasons, supersession),
    reasons,
    currentPlanId: plan.state === 'missing' ? null : plan.planId,
    currentPlanSha256: plan.state === 'ok' ? plan.sha256 : null,
    currentEngineVersion: ENGINE_VERSION,
    ...supersession,
  };
}

function stateOf(
  reasons: readonly ReviewInvalidationReason[],
  { supersedingSessionId }: Supersession,
): ReviewQueueValidityState {
  if (reasons.includes('source-entry-unreadable') || reasons.includes('source-card-changed')) {
    return 'source-error';
  }
  if (supersedingSessionId !== undefined) return 'superseded';
  return reasons.length > 0 ? 'stale' : 'current';
}
