import type { DetectorContext, InsightCard, InsightDetector } from './card.ts';
import { sortCards } from './ranking.ts';
import { spendingGuardrails } from './spendingGuardrails.ts';
import { spendingHeadroom } from './spendingHeadroom.ts';
import { stateRelocation } from './stateRelocation.ts';
import { widowsPenalty } from './widowsPenalty.ts';

/** In the order in which they run, and in which cards stand that rank alike. */
export const registry: readonly InsightDetector[] = [
  spendingGuardrails,
  spendingHeadroom,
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
