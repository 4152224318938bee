import type { ImportReviewLine } from '#engine/imports/importReview.ts';

/** How the figures of a new source were matched with those of a saved plan. */
export interface IntakeRefreshClassification {
  /** A figure is named by its place here. The household's recent income comes last, always. */
  readonly candidates: readonly IntakeRefreshCandidate[];
  readonly excluded: readonly {
    readonly sourcePath?: string;
    readonly reason: 'outside_allowlist';
    readonly review: ImportReviewLine;
  }[];
  /** Found, but matched by no figure with certainty. */
  readonly staleTargetPaths: readonly string[];
  readonly protectedPaths: readonly string[];
}

export interface IntakeRefreshCandidate {
  readonly source: IntakeRefreshSource;
  readonly targetPath?: string;
  readonly match: 'exact' | 'ambiguous' | 'unmatched';
  readonly alternativeTargetPaths: readonly string[];
  readonly targetBindings: readonly IncomeTargetBinding[];
  readonly reason?: RefreshMatchReason;
  readonly isProtected: boolean;
}

export interface IntakeRefreshSource {
  readonly path: string;
  readonly field: RefreshableField;
  readonly value: number;
  /** The line that vouches for it. */
  readonly provenance?: ImportReviewLine;
}

export type RefreshableField = 'annualGross' | 'annualAmount' | 'amount' | 'recentAnnualMagi';

/** What tells an income of the saved plan from all others. */
export interface IncomeTargetBinding {
  readonly path: string;
  readonly incomeId: string;
  readonly semanticKey: string;
}

export type RefreshMatchReason =
  | 'missing_provenance'
  | 'ambiguous_provenance'
  | 'unreviewed_assumption'
  | 'person_not_proven'
  | 'no_target'
  | 'ambiguous_source'
  | 'ambiguous_target';
