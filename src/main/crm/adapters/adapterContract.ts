import type {
  ConflictPolicy,
  ConnectorDeclaration,
  ConnectorLimitation,
  FieldFreshness,
  FieldOwnership,
} from '#window-bridge/connectorDescriptor.ts';
import type { ConnectorField, ConnectorFieldGroup } from '#window-bridge/connectorFields.ts';
import type { ActionableError, GroupHealth } from '#window-bridge/connectorHealth.ts';
import type { CredentialHandle } from '#window-bridge/integrationsApi.ts';

/** The interface through which the rest of the program uses one CRM. */
export interface ConnectorAdapter {
  readonly declaration: ConnectorDeclaration;
  readonly fieldMap: readonly FieldBinding[];
  readonly delivery: DeliveryPolicy;
  readonly importGroups: readonly ConnectorFieldGroup[];
  readonly exportGroups: readonly ConnectorFieldGroup[];
  /** `cursor` is the `nextCursor` of the previous page, or null for the first page. */
  importPage?(
    context: ConnectorContext,
    group: ConnectorFieldGroup,
    cursor: string | null,
  ): Promise<ImportPageResult>;
  /**
   * The result should name each change as accepted or as rejected. A change that it does not name
   * counts as rejected.
   */
  exportBatch?(
    context: ConnectorContext,
    group: ConnectorFieldGroup,
    changes: readonly ExportChange[],
    cursor: string | null,
  ): Promise<ExportBatchResult>;
  checkHealth(context: ConnectorContext): Promise<HealthProbeResult>;
}

/** Maps a field to its counterpart in the CRM, with the directions in which it moves. */
export interface FieldBinding {
  readonly group: ConnectorFieldGroup;
  readonly field: ConnectorField;
  /** Describes the field's counterpart in the CRM to the user. */
  readonly providerField: string;
  readonly directions: readonly ('import' | 'export')[];
  readonly freshness?: FieldFreshness;
  readonly ownership: FieldOwnership;
  readonly conflictPolicy: ConflictPolicy;
  readonly limitations?: readonly ConnectorLimitation[];
}

export interface DeliveryPolicy {
  readonly idempotency: {
    readonly scope: 'connection';
    readonly import: 'source-record-version';
    readonly export: 'stable-operation-key';
  };
  readonly retry: RetryPolicy;
  readonly cursor: {
    readonly import: 'none' | 'opaque-per-connection';
    readonly export: 'none' | 'opaque-per-connection';
  };
}

export type RetryPolicy =
  | { readonly mode: 'none' }
  | {
      readonly mode: 'bounded-exponential';
      readonly maxAttempts: number;
      readonly baseDelayMs: number;
      readonly maxDelayMs: number;
      /** Whether the wait that the CRM asks for replaces the computed delay. */
      readonly respectRetryAfter: boolean;
    };

/** Describes the attempt that an adapter's operation belongs to. */
export interface ConnectorContext {
  readonly connectionId: string;
  readonly attemptId: string;
  readonly credential: CredentialHandle;
  readonly startedAtIso: string;
  readonly signal: AbortSignal;
}

export interface ImportPageResult {
  readonly changes: readonly ImportChange[];
  readonly nextCursor: string | null;
  readonly complete: boolean;
}

export interface ImportChange {
  readonly idempotencyKey: string;
  readonly group: ConnectorFieldGroup;
  readonly field: ConnectorField;
  readonly entity: {
    readonly kind: 'client';
    readonly localId?: string;
    /** The record's id at the CRM. */
    readonly sourceRecordKey: string;
  };
  readonly normalizedValue: string;
  readonly source: {
    readonly connectorId: string;
    readonly connectionId: string;
    readonly asOfIso: string;
    readonly observedAtIso: string;
    /** The record's name in the CRM, because nobody recognizes a client by its id. */
    readonly locator?: { readonly name: string };
  };
  readonly ownership: FieldOwnership;
  readonly conflictPolicy: ConflictPolicy;
  readonly decision: { readonly state: 'pending' };
}

/** A value that is to be written to the CRM. */
export interface ExportChange {
  readonly idempotencyKey: string;
  readonly field: ConnectorField;
  readonly localRecordId: string;
  readonly localRevision: number;
  readonly value: unknown;
  readonly asOfIso: string;
}

export interface ExportBatchResult {
  readonly acceptedKeys: readonly string[];
  readonly rejected: readonly ExportRejection[];
  readonly nextCursor: string | null;
}

export interface ExportRejection {
  readonly idempotencyKey: string;
  readonly code: 'provider-field-unavailable' | 'unlinked-target' | 'unaccounted';
  readonly retryable: boolean;
}

export interface HealthProbeResult {
  readonly state: 'healthy' | 'partial' | 'action-required';
  /** In the order of `CONNECTOR_FIELD_GROUPS`. */
  readonly groups: readonly GroupHealth[];
  readonly error: ActionableError | null;
  readonly sourceAsOfIso?: string;
}
