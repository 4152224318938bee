import type { DetectorContext, InsightCard, InsightCategory } from '#engine/insights/card.ts';
import { detectorContextOf } from '#engine/insights/detectorContext.ts';
import { sortCards } from '#engine/insights/ranking.ts';
import { registry, runScreen } from '#engine/insights/registry.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';

export interface Screening {
  /** The most valuable first. */
  readonly cards: readonly InsightCard[];
  /** How many detectors could not look at this plan. */
  readonly failed: number;
}

/** Looks for what is worth a look. A detector that fails does not hide what the others found. */
export function screenInsights(ctx: DetectorContext): Screening {
  let failed = 0;
  const cards = registry.flatMap((detector) => {
    try {
      return runScreen(ctx, [detector]);
    } catch (error) {
      failed += 1;
      // biome-ignore lint/suspicious/noConsole: whoever looks into it finds it there
      console.error(`The insight ${detector.id} could not be looked for:`, error);
      return [];
    }
  });
  return { cards: sortCards(cards), failed };
}

/** What detectors read of the open plan. Its last save counts by the calendar of whoever reads along. */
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

/** By category, which come in the order of their first card. */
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

/** Tells whether a card of a new screening is the one that stood there before. */
export const insightRenderKey = ({ id, rationale, action }: InsightCard): string =>
  `${id}:${rationale}:${JSON.stringify(action)}`;
