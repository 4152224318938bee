import type { RetirementActionReadiness } from '../decisions/candidate.ts';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ParameterPack } from '../params/lawPack.ts';
import type { PlanProjection } from '../projection/projectPlan.ts';

/**
 * A detector's finding about a plan. Contains only JSON values, because cards are stored, and sent
 * between threads.
 */
export interface InsightCard {
  /** The detector's id. */
  readonly id: string;
  readonly category: InsightCategory;
  readonly title: string;
  readonly rationale: string;
  readonly impact: InsightImpact;
  readonly exact: boolean;
  readonly confidence: 'high' | 'medium' | 'low';
  readonly severity: 'info' | 'attention' | 'urgent';
  readonly evidence: readonly InsightEvidence[];
  /** The article that explains the finding. */
  readonly learnSlug?: string;
  /** The page of the plan on which the user can act on the finding. */
  readonly plannerRoute?: string;
  readonly action: InsightAction;
  /** The version of the rules that made the card. Absent: the registry's version at that time. */
  readonly detectorVersion?: number;
}

export type InsightCategory =
  | 'tax-brackets'
  | 'accounts-contributions'
  | 'withdrawals-charitable'
  | 'sequence-risk'
  | 'social-security'
  | 'longevity-insurance-geography';

/** What acting on a finding is worth: dollars, a sentence, or both. */
export interface InsightImpact {
  readonly endingAfterTaxEstateDelta?: number;
  /** Negative where tax is saved. */
  readonly lifetimeTaxDelta?: number;
  readonly qualitative?: string;
}

/**
 * A fact as a card shows it, with the calendar year to which it applies, if any. The projection may
 * lack that year.
 */
export interface InsightEvidence {
  readonly label: string;
  readonly value: string;
  readonly year?: number;
}

export type InsightAction =
  | { readonly kind: 'advisory' }
  | ({ readonly kind: 'preview-scenario'; readonly scenarioName: string } & PlanChange)
  | ({ readonly kind: 'apply-toggle' } & PlanChange);

interface PlanChange {
  /**
   * A `ScenarioPatch`, or a partial plan. A list in a partial plan replaces the plan's whole list.
   */
  readonly patch: JsonRecord;
  readonly retirementActionReadiness?: RetirementActionReadiness;
  readonly candidateMetadata?: JsonRecord;
}

export interface InsightDetector {
  readonly id: string;
  readonly category: InsightCategory;
  /**
   * Increase this version with each change of the rules: a stored card may only be priced by the
   * rules that made it.
   */
  readonly version: number;
  /**
   * Must not project the plan, because all detectors run each time that the insights page is shown,
   * and for hundreds of plans in a scan.
   */
  readonly screen: (ctx: DetectorContext) => InsightCard | null;
  /** Returns the card's change, or a better one, with its impact. May project the plan. */
  readonly evaluate?: (ctx: DetectorContext) => DetectorEvaluation;
  /** Whether a preview also compares how often the money lasts in random markets. */
  readonly previewsMonteCarlo?: boolean;
  /** Present if new annual reviews may no longer use the detector. */
  readonly deprecated?: { readonly reason: string };
}

export type DetectorEvaluation = Pick<InsightCard, 'action' | 'impact'>;

/** What a detector examines. */
export interface DetectorContext {
  readonly plan: Plan;
  readonly projection: Pick<PlanProjection, 'result' | 'summary' | 'startYear' | 'deflate'>;
  /** The law of the projection's first year. */
  readonly params: ParameterPack;
  /** The month of the last save in the user's time zone, if it is known. */
  readonly planSavedOn?: { readonly year: number; readonly month: string };
}

/** The message says why there is no preview. `engineRefusalOf` recognizes the error by its name. */
export class InsightPreviewUnavailable extends Error {
  override readonly name = 'InsightPreviewUnavailable';
}
