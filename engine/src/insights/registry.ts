import type { DetectorContext, InsightCard, InsightDetector } from './card.ts';
import { acaThresholdProximity } from './detectors/acaThreshold.ts';
import { annuitizationHeadroom } from './detectors/annuitizationHeadroom.ts';
import { assetLocation } from './detectors/assetLocation.ts';
import { hecmBuffer } from './detectors/hecmBuffer.ts';
import { incomeFloorFunded } from './detectors/incomeFloorFunded.ts';
import { irmaaTierEdge } from './detectors/irmaaTierEdge.ts';
import { lawPackDrift } from './detectors/lawPackDrift.ts';
import { missingDataBasis } from './detectors/missingDataBasis.ts';
import { pensionElection } from './detectors/pensionElection.ts';
import { qcdEfficiency } from './detectors/qcdEfficiency.ts';
import { rothBridge } from './detectors/rothBridge.ts';
import { spendingGuardrails } from './detectors/spendingGuardrails.ts';
import { spendingHeadroom } from './detectors/spendingHeadroom.ts';
import { ssBridgeGap } from './detectors/ssBridgeGap.ts';
import { ssClaimMilestone } from './detectors/ssClaimMilestone.ts';
import { stalePlanData } from './detectors/stalePlanData.ts';
import { stateRelocation } from './detectors/stateRelocation.ts';
import { widowsPenalty } from './detectors/widowsPenalty.ts';
import { sortCards } from './ranking.ts';

/** All detectors, in the order in which they run. */
export const registry: readonly InsightDetector[] = [
  acaThresholdProximity,
  annuitizationHeadroom,
  assetLocation,
  hecmBuffer,
  incomeFloorFunded,
  irmaaTierEdge,
  lawPackDrift,
  missingDataBasis,
  pensionElection,
  qcdEfficiency,
  rothBridge,
  spendingGuardrails,
  spendingHeadroom,
  ssBridgeGap,
  ssClaimMilestone,
  stalePlanData,
  stateRelocation,
  widowsPenalty,
];

/** Throws if a detector does, because half a list would look complete. */
export function runScreen(
  ctx: DetectorContext,
  detectors: readonly InsightDetector[] = registry,
): InsightCard[] {
  return sortCards(detectors.flatMap(({ screen }) => screen(ctx) ?? []));
}

const DETECTOR_VERSION_BY_ID: ReadonlyMap<string, number> = new Map(
  registry.map(({ id, version }) => [id, version]),
);

/**
 * The version of the rules that made each card, or null for an unknown detector. Call this as soon
 * as the cards are made, because the rules of a later release may have other versions.
 */
export function captureCardDetectorVersions(cards: readonly InsightCard[]): (number | null)[] {
  return cards.map(({ id, detectorVersion }) =>
    isVersion(detectorVersion) ? detectorVersion : (DETECTOR_VERSION_BY_ID.get(id) ?? null),
  );
}

const isVersion = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1;
