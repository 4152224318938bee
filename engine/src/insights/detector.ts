import type { DetectorContext, DetectorEvaluation, InsightCard, InsightDetector } from './card.ts';

/** What a detector finds: a card without the members that are the same on all its cards. */
export type Finding = Omit<InsightCard, 'id' | 'category' | 'exact' | 'detectorVersion'>;

interface DetectorRules extends Omit<InsightDetector, 'screen' | 'evaluate'> {
  readonly find: (ctx: DetectorContext) => Finding | null;
}

interface PreviewableRules extends DetectorRules {
  /** The detector's name in error messages. */
  readonly name: string;
  /** If absent, the finding's own action and impact apply. */
  readonly preview?: (ctx: DetectorContext, finding: Finding) => DetectorEvaluation;
}

/** A detector whose findings only inform. */
export function advisoryDetector({ find, ...facts }: DetectorRules): InsightDetector {
  const { id, category } = facts;
  return {
    ...facts,
    screen(ctx) {
      const finding = find(ctx);
      return finding && { id, category, exact: false, ...finding };
    },
  };
}

export type PreviewableDetector = Required<Pick<InsightDetector, 'evaluate'>> & InsightDetector;

/** A detector whose findings can propose a change to the plan. `evaluate` prepares its preview. */
export function previewableDetector({
  name,
  preview = (_, { action, impact }) => ({ action, impact }),
  ...rules
}: PreviewableRules): PreviewableDetector {
  return {
    ...advisoryDetector(rules),
    evaluate(ctx) {
      const finding = rules.find(ctx);
      if (finding === null) throw new Error(`${name} not eligible`);
      return preview(ctx, finding);
    },
  };
}
