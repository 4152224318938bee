import { acaThresholdProximity } from './acaThreshold.ts';
import { annuitizationHeadroom } from './annuitizationHeadroom.ts';
import { assetLocation } from './assetLocation.ts';
import type { DetectorContext, InsightCard, InsightDetector } from './card.ts';
import { hecmBuffer } from './hecmBuffer.ts';
import { incomeFloorFunded } from './incomeFloorFunded.ts';
import { irmaaTierEdge } from './irmaaTierEdge.ts';
import { lawPackDrift } from './lawPackDrift.ts';
import { missingDataBasis } from './missingDataBasis.ts';
import { pensionElection } from './pensionElection.ts';
import { qcdEfficiency } from './qcdEfficiency.ts';
import { sortCards } from './ranking.ts';
import { rothBridge } from './rothBridge.ts';
import { spendingGuardrails } from './spendingGuardrails.ts';
import { spendingHeadroom } from './spendingHeadroom.ts';
import { ssBridgeGap } from './ssBridgeGap.ts';
import { ssClaimMilestone } from './ssClaimMilestone.ts';
import { stalePlanData } from './stalePlanData.ts';
import { stateRelocation } from './stateRelocation.ts';
import { widowsPenalty } from './widowsPenalty.ts';

/** In the order in which they run, and in which cards stand that rank alike. */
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

/** A failing detector fails the whole screening: half a list would look complete. */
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
 * The version of the rules that made each card. Taken when cards are stored: later, another
 * registry may be loaded.
 */
export function captureCardDetectorVersions(cards: readonly InsightCard[]): (number | null)[] {
  return cards.map(({ id, detectorVersion }) =>
    isVersion(detectorVersion) ? detectorVersion : (DETECTOR_VERSION_BY_ID.get(id) ?? null),
  );
}

const isVersion = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1;
