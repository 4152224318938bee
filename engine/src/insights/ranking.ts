import type { InsightCard } from './card.ts';

/** The dollars by which important cards without an estate figure are ranked, by card id. */
export const EDITORIAL_RANKING_WEIGHT_DOLLARS: ReadonlyMap<string, number> = new Map([
  ['spending-guardrails', 120_000],
]);

export const CONFIDENCE_RANKING_WEIGHTS = { high: 1, medium: 0.7, low: 0.4 } as const;

/** Sorts cards by `computeCardScore`, the highest score first. */
export function sortCards(cards: readonly InsightCard[]): InsightCard[] {
  return cards.toSorted(
    (a, b) =>
      computeCardScore(b) - computeCardScore(a) ||
      a.category.localeCompare(b.category) ||
      a.title.localeCompare(b.title),
  );
}

export function computeCardScore({ id, impact, confidence }: InsightCard): number {
  const { endingAfterTaxEstateDelta: estate, lifetimeTaxDelta: tax } = impact;
  const dollars = estate ?? EDITORIAL_RANKING_WEIGHT_DOLLARS.get(id) ?? tax;
  return dollars === undefined ? -1 : Math.abs(dollars) * CONFIDENCE_RANKING_WEIGHTS[confidence];
}
