import type { ActionReasonCode } from '../../../model/actionReasons.ts';

// What each reason requires of the record that contains it.

/** The state of a record's date. */
export type ScheduleState =
  'unscheduled' | 'missingDate' | 'invalidDate' | 'outsideActionYear' | 'valid';

/** Reasons about a source account that the plan has. */
export const SOURCE_REASONS: ReadonlySet<ActionReasonCode> = new Set<ActionReasonCode>([
  'source-owner-mismatch',
  'joint-source-acting-person-mismatch',
  'source-balance-trimmed',
  'source-balance-unavailable',
  'withdrawal-taxable-basis-unsupported',
  'withdrawal-employer-basis-unsupported',
  'withdrawal-roth-ira-character-unsupported',
  'withdrawal-designated-roth-character-unsupported',
  'withdrawal-source-not-spendable',
  'withdrawal-penalty-evidence-missing',
  'withdrawal-plan-availability-unknown',
  'withdrawal-plan-not-available',
  'withdrawal-rule-of-55-evidence-missing',
  'withdrawal-sepp-evidence-missing',
  'withdrawal-inherited-facts-missing',
  'withdrawal-spousal-owner-treatment-begun',
  'withdrawal-spousal-conversion-unsupported',
  'withdrawal-hsa-qualification-unknown',
  'withdrawal-source-type-unsupported',
  'conversion-source-owner-mismatch',
  'conversion-source-not-convertible',
  'conversion-ira-subtype-unknown',
  'conversion-simple-two-year-rule-unknown',
  'conversion-simple-two-year-period-open',
  'conversion-plan-availability-unknown',
  'conversion-plan-not-available',
  'conversion-employer-basis-unsupported',
  'conversion-inherited-source',
  'conversion-balance-trimmed',
  'conversion-balance-unavailable',
  'qcd-source-owner-mismatch',
  'qcd-source-not-ira',
  'qcd-sep-simple-activity-unknown',
  'qcd-ongoing-sep-simple',
  'qcd-roth-source-unsupported',
  'qcd-taxable-amount-trimmed',
  'qcd-inherited-basis-unsupported',
  'qcd-balance-trimmed',
  'qcd-balance-unavailable',
]);

/**
 * Whether an action whose source held too little moved in part or not at all. A conversion never
 * moves in part.
 */
export const BALANCE_REASONS: Partial<Record<ActionReasonCode, 'partial' | 'nonmoving'>> = {
  'source-balance-trimmed': 'partial',
  'source-balance-unavailable': 'nonmoving',
  'conversion-balance-trimmed': 'nonmoving',
  'conversion-balance-unavailable': 'nonmoving',
  'qcd-balance-trimmed': 'partial',
  'qcd-balance-unavailable': 'nonmoving',
};

/** A source can have at most one reason of each list. */
export const EXCLUSIVE_SOURCE_REASONS: readonly (readonly ActionReasonCode[])[] = [
  ['source-owner-mismatch', 'joint-source-acting-person-mismatch'],
  ['withdrawal-plan-availability-unknown', 'withdrawal-plan-not-available'],
  [
    'conversion-source-not-convertible',
    'conversion-inherited-source',
    'conversion-plan-availability-unknown',
    'conversion-plan-not-available',
    'conversion-ira-subtype-unknown',
    'conversion-simple-two-year-rule-unknown',
    'conversion-simple-two-year-period-open',
  ],
  [
    'qcd-source-not-ira',
    'qcd-roth-source-unsupported',
    'qcd-inherited-basis-unsupported',
    'qcd-sep-simple-activity-unknown',
    'qcd-ongoing-sep-simple',
  ],
];

export const DATE_REASONS: Partial<Record<ActionReasonCode, readonly ScheduleState[]>> = {
  'conversion-date-missing': ['missingDate'],
  'conversion-date-invalid': ['invalidDate'],
  'conversion-date-outside-action-year': ['outsideActionYear'],
  'conversion-simple-two-year-period-open': ['valid', 'outsideActionYear'],
  'qcd-date-missing': ['missingDate'],
  'qcd-date-invalid': ['invalidDate'],
  'qcd-date-outside-action-year': ['outsideActionYear'],
  'qcd-before-age-70-half': ['valid', 'outsideActionYear'],
  'qcd-contribution-history-unknown': ['valid'],
  'withdrawal-source-not-spendable': ['valid'],
};

/** Reasons about the account to which a conversion was to go. */
export const DESTINATION_REASONS: ReadonlySet<ActionReasonCode> = new Set<ActionReasonCode>([
  'conversion-destination-not-found',
  'conversion-destination-owner-mismatch',
  'conversion-destination-incompatible',
  'conversion-employer-destination-unsupported',
]);
