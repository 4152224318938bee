import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '../../plans/localStore.ts';

/** For each plan, the cards that were put aside, in the order in which they were. */
export type DismissedInsights = Readonly<Record<string, readonly string[]>>;

/** A card is known by its detector: whatever that finds later on the same plan stays put aside. */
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

/** What is not well formed was not written here, and would be no reason to forget the rest. */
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
