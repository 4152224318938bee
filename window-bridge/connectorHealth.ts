import type { ConnectorField, ConnectorFieldGroup } from './connectorFields.ts';

/** The state of one connection with a CRM. Contains no client's data and no text of the CRM. */
export interface ConnectionHealth {
  readonly connectorId: string;
  readonly connectionId: string;
  readonly state: HealthState;
  readonly checkedAtIso: string;
  readonly lastAttempt: AttemptSummary | null;
  readonly lastSuccess: SuccessSummary | null;
  /** In the order of `CONNECTOR_FIELD_GROUPS`. */
  readonly groups: readonly GroupHealth[];
  readonly error: ActionableError | null;
  /** Set if the token was deleted from this computer. It should be deleted in the CRM, too. */
  readonly revocationNote: 'delete-in-vendor-product' | null;
}

export const HEALTH_STATES = [
  'not-configured',
  'ready',
  'running',
  'healthy',
  'stale',
  'partial',
  'action-required',
  'error',
  'revoked',
  'unknown',
] as const;
export type HealthState = (typeof HEALTH_STATES)[number];

export interface AttemptSummary {
  readonly attemptId: string;
  readonly direction: RunDirection;
  readonly startedAtIso: string;
  /** Null while the attempt is running. */
  readonly finishedAtIso: string | null;
  readonly outcome: RunOutcome;
}

export const RUN_DIRECTIONS = ['import', 'export', 'health-check'] as const;
export type RunDirection = (typeof RUN_DIRECTIONS)[number];

export const RUN_OUTCOMES = ['running', 'succeeded', 'partial', 'failed'] as const;
export type RunOutcome = (typeof RUN_OUTCOMES)[number];

export interface SuccessSummary {
  readonly attemptId: string;
  readonly direction: 'import' | 'export';
  readonly completedAtIso: string;
  readonly sourceAsOfIso: string | null;
  readonly fieldsMoved: readonly FieldsMoved[];
}

export interface FieldsMoved {
  readonly group: ConnectorFieldGroup;
  readonly field: ConnectorField;
  readonly count: number;
}

export interface GroupHealth {
  readonly group: ConnectorFieldGroup;
  readonly state: GroupState;
  readonly asOfIso: string | null;
}

export const GROUP_STATES = ['current', 'partial', 'unknown'] as const;
export type GroupState = (typeof GROUP_STATES)[number];

/**
 * A problem with a CRM, and what the user can do about it. It is stored, exported and shown, so it
 * must never contain text of the CRM, a token or a client's data.
 */
export interface ActionableError {
  readonly code: ActionableCode;
  /** Whether the same attempt may succeed later. */
  readonly retryable: boolean;
  readonly action: ActionableAction;
  /** The earliest time for another attempt, if the CRM has named one. */
  readonly retryAfterIso: string | null;
  readonly boundedDetail: BoundedDetail;
}

export const ACTIONABLE_CODES = [
  'authentication-required',
  'permission-denied',
  'rate-limited',
  'provider-unavailable',
  'network-unavailable',
  'provider-schema-changed',
  'reconciliation-required',
  'local-storage-error',
  'unknown',
] as const;
export type ActionableCode = (typeof ACTIONABLE_CODES)[number];

export const ACTIONABLE_ACTIONS = [
  'none',
  'retry',
  'reauthorize',
  'contact-provider',
  'contact-support',
  'review-staging',
  'choose-file',
] as const;
export type ActionableAction = (typeof ACTIONABLE_ACTIONS)[number];

export const BOUNDED_DETAILS = [
  'none',
  'retry-later',
  'reauthorize',
  'contact-provider',
  'contact-support',
  'review-staging',
  'choose-file',
] as const;
export type BoundedDetail = (typeof BOUNDED_DETAILS)[number];
