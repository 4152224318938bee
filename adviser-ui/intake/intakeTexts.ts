/*
 * Turns the stored codes of an intake into the words the adviser reads. Each table is a `Record`
 * over a union type, so a new code does not compile until it has a label.
 */
import type {
  IntakeCandidate,
  IntakeSourceType,
  IntakeStatus,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { ImportConfidence, IntakeDecision } from '#engine/imports/importReview.ts';

export const SOURCE_LABELS: Readonly<Record<IntakeSourceType, string>> = {
  'broker-csv': 'Broker positions',
  'generic-csv': 'Spreadsheet',
  'projectionlab-json': 'ProjectionLab export',
  'pdf-document': 'PDF document',
  'guided-1040': 'Form 1040',
};

export const STATUS_LABELS: Readonly<Record<IntakeStatus, string>> = {
  open: 'Open',
  'in-review': 'In review',
  'follow-up': 'Follow-up',
  closed: 'Closed',
};

export const CONFIDENCE_LABELS: Readonly<Record<ImportConfidence, string>> = {
  exact: 'As stated',
  derived: 'Worked out',
  estimated: 'Estimated',
  assumed: 'Assumed',
  unmapped: 'Left out',
};

type DecisionLabels = Readonly<Record<IntakeDecision['state'], string>>;

/**
 * The table for firm defaults spreads this one and replaces three entries, so a change to
 * `rejected` here shows up in both.
 */
const DECISION_LABELS: DecisionLabels = {
  pending: 'Pending',
  accepted: 'Accepted',
  rejected: 'Rejected',
  overridden: 'Overridden',
};

/**
 * For firm defaults: accepting one keeps the draft's value, overriding replaces it with the
 * default.
 */
const FIRM_DECISION_LABELS: DecisionLabels = {
  ...DECISION_LABELS,
  pending: 'Proposed',
  accepted: 'Left as-is',
  overridden: 'Applied',
};

/**
 * `firmDefault` picks the table: an accepted candidate reads “Accepted”, but an accepted firm
 * default reads “Left as-is”.
 */
export const decisionLabel = ({ firmDefault, decision }: IntakeCandidate): string =>
  (firmDefault ? FIRM_DECISION_LABELS : DECISION_LABELS)[decision.state];

/** Shown for the refusal `conflict` if the intake refreshes a saved plan. */
export const TARGET_PLAN_CHANGED =
  'The target plan changed, moved to another client, or no longer exists. Reload and start a new review; nothing was written.';
