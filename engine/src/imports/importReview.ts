import type { Plan } from '../model/planSchema.ts';

/**
 * Says what an import did with one thing from its source: placed in the plan, assumed or left out.
 */
export interface ImportReviewLine {
  readonly status: ReviewStatus;
  /** The thing that the line is about. */
  readonly source: string;
  readonly detail: string;
  /** The value's place in the plan, such as `accounts[3].costBasis`. */
  readonly target?: string;
  readonly locator?: SourceLocator;
  readonly confidence?: ImportConfidence;
  /** What a reviewer decided about the value. No reader of files sets it. */
  readonly decision?: IntakeDecision;
}

export const REVIEW_STATUSES = ['mapped', 'defaulted', 'unmapped', 'skipped'] as const;
export type ReviewStatus = (typeof REVIEW_STATUSES)[number];

export const IMPORT_CONFIDENCES = ['exact', 'derived', 'estimated', 'assumed', 'unmapped'] as const;
export type ImportConfidence = (typeof IMPORT_CONFIDENCES)[number];

/**
 * Where in its source a value was found. `sourceIndex` is the index of the source, or of the page
 * in a document, from 0.
 */
export type SourceLocator =
  | {
      readonly kind: 'csvRow';
      /** From 1. */
      readonly row: number;
      readonly column?: string;
      readonly sourceIndex?: number;
    }
  | { readonly kind: 'jsonPath'; readonly path: string; readonly sourceIndex?: number }
  | { readonly kind: 'form1040'; readonly line: string; readonly sourceIndex?: number }
  | { readonly kind: 'derived'; readonly from: readonly SourceLocator[]; readonly note?: string }
  | { readonly kind: 'none'; readonly note: string; readonly sourceIndex?: number };

/** How many levels of `derived` may enclose a locator. */
export const MAX_LOCATOR_DEPTH = 16;

export const INTAKE_DECISION_STATES = ['pending', 'accepted', 'rejected', 'overridden'] as const;

/** A reviewer's decision about a proposed value. */
export interface IntakeDecision {
  readonly state: (typeof INTAKE_DECISION_STATES)[number];
  /** The value to use if the state is "overridden". */
  readonly overrideValue?: string;
  readonly note?: string;
  readonly decidedAtIso?: string;
}

/**
 * What an import returns: a draft of a plan with its review lines, or a message that says why there
 * is none.
 */
export type ImportDraft =
  | { readonly ok: true; readonly draft: DraftPlan }
  | { readonly ok: false; readonly message: string };

export interface DraftPlan {
  readonly plan: Plan;
  readonly review: readonly ImportReviewLine[];
}

export function unmappedItem(
  source: string,
  detail: string,
  locator: SourceLocator,
): ImportReviewLine {
  return { status: 'unmapped', source, detail, locator, confidence: 'unmapped' };
}

/** A review line for a row or an item that was not counted. */
export function skippedItem(
  source: string,
  detail: string,
  locator: SourceLocator,
): ImportReviewLine {
  return { status: 'skipped', source, detail, locator, confidence: 'unmapped' };
}

/** A review line for a value that the source does not state, or states in another form. */
export function assumedItem(
  source: string,
  detail: string,
  locator: SourceLocator,
  target?: string,
): ImportReviewLine {
  return {
    status: 'defaulted',
    source,
    detail,
    locator,
    confidence: 'assumed',
    ...(target !== undefined && { target }),
  };
}

/**
 * A review line that proposes nothing for the plan, such as one about a whole file or some of its
 * pages.
 */
export function documentNote(label: string, text: string, note = label): ImportReviewLine {
  return unmappedItem(label, text, { kind: 'none', note });
}
