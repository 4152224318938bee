import type { DetectorContext, InsightCard, InsightCategory } from '#engine/insights/card.ts';
import { detectorContextOf } from '#engine/insights/detectorContext.ts';
import { sortCards } from '#engine/insights/ranking.ts';
import { registry, runScreen } from '#engine/insights/registry.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';

export interface Screening {
  /** The most valuable first. */
  readonly cards: readonly InsightCard[];
  /** How many detectors failed on this plan. */
  readonly failed: number;
}

/** Runs all detectors. If one fails, the cards of the others are still returned. */
export function screenInsights(ctx: DetectorContext): Screening {
  let failed = 0;
  const cards = registry.flatMap((detector) => {
    try {
      return runScreen(ctx, [detector]);
    } catch (error) {
      failed += 1;
      // biome-ignore lint/suspicious/noConsole: developers find the error on the console
      console.error(`The insight ${detector.id} could not be looked for:`, error);
      return [];
    }
  });
  return { cards: sortCards(cards), failed };
}

/**
 * Returns the input of the detectors for the open plan. The month of its last save is in the user's
 * time zone, not in UTC.
 */
export function insightDetectorContext(plan: Plan, projection: PlanProjection): DetectorContext {
  const ctx = detectorContextOf(plan, projection);
  const saved = new Date(plan.updatedAtIso);
  if (Number.isNaN(saved.getTime())) return ctx;
  const month = String(saved.getMonth() + 1).padStart(2, '0');
  return { ...ctx, planSavedOn: { year: saved.getFullYear(), month } };
}

export interface InsightGroup {
  readonly category: InsightCategory;
  readonly cards: readonly InsightCard[];
}

/** Groups the cards by category. The category of the first card comes first. */
export function groupsOf(cards: readonly InsightCard[]): readonly InsightGroup[] {
  const groups = Map.groupBy(cards, ({ category }) => category);
  return [...groups].map(([category, group]) => ({ category, cards: group }));
}

export const CATEGORY_LABELS: Readonly<Record<InsightCategory, string>> = {
  'tax-brackets': 'Tax Brackets & Headroom',
  'accounts-contributions': 'Account Contributions',
  'withdrawals-charitable': 'Withdrawals & Charitable Giving',
  'sequence-risk': 'Sequence Risk & Spending',
  'social-security': 'Social Security & Spousal',
  'longevity-insurance-geography': 'Longevity & Geography',
};

/**
 * The React key of a card. It changes with the card's rationale or action, so that a changed card
 * does not keep the previous one's preview.
 */
export const insightRenderKey = ({ id, rationale, action }: InsightCard): string =>
  `${id}:${rationale}:${JSON.stringify(action)}`;
