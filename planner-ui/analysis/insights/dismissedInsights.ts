import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '../../plans/localStore.ts';

/** For each plan id, the ids of the dismissed cards in the order of their dismissal. */
export type DismissedInsights = Readonly<Record<string, readonly string[]>>;

/**
 * Reads which cards are dismissed. A card has the id of its detector, so it stays dismissed even if
 * the detector finds something else in the same plan.
 */
export function readDismissedInsights(): DismissedInsights {
  try {
    return dismissedInsightsMap(
      JSON.parse(readLocal(STORAGE_KEYS.insightsDismissed) || 'null') ?? {},
    );
  } catch {
    return {};
  }
}

export function writeDismissedInsights(dismissed: DismissedInsights): void {
  writeLocal(STORAGE_KEYS.insightsDismissed, JSON.stringify(dismissed));
}

/** Skips malformed entries, so that they do not discard the others. */
function dismissedInsightsMap(stored: unknown): DismissedInsights {
  if (!isPlainRecord(stored)) return {};
  return Object.fromEntries(
    Object.entries(stored).flatMap(([planId, ids]) =>
      isDismissedCardIds(ids) ? [[planId, ids]] : [],
    ),
  );
}

export const isDismissedCardIds = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.every((id) => typeof id === 'string');
