import type { ConflictPolicy, FieldOwnership } from '#window-bridge/connectorDescriptor.ts';
import type { ConnectorField, ConnectorFieldGroup } from '#window-bridge/connectorFields.ts';
import type { DecisionState } from '#window-bridge/integrationsApi.ts';

// Rows are never modified. A change puts a new row in the place of the old one.

/** A connection, with its client and what it publishes about that client. */
export interface ConnectorConnectionRecord {
  readonly id: string;
  readonly connectorId: string;
  /** Never changed once it is set. */
  readonly clientId: string | null;
  readonly status: ConnectionStatus;
  /** Stored, but not used: exported due dates do not depend on it. */
  readonly timezone: string;
  readonly publishedPlanRecordId: string | null;
  readonly publishedAnnualReviewId: string | null;
  /** Stored, but not used: the activity anchor is a `ConnectorEntityLink`. */
  readonly activityAnchorLinkId: string | null;
  /**
   * The id or name of the field in the CRM, here and in `reviewDateFieldId`. Null if nobody has
   * chosen one.
   */
  readonly planStatusFieldId: string | null;
  readonly reviewDateFieldId: string | null;
  readonly createdAt: string;
  readonly updatedAt: string;
}

/** Creates a connection that publishes nothing yet. */
export function newConnection(
  known: Pick<ConnectorConnectionRecord, 'id' | 'connectorId' | 'clientId' | 'status'>,
): ConnectorConnectionRecord {
  const nowIso = new Date().toISOString();
  return {
    ...known,
    timezone: 'UTC',
    publishedPlanRecordId: null,
    publishedAnnualReviewId: null,
    activityAnchorLinkId: null,
    planStatusFieldId: null,
    reviewDateFieldId: null,
    createdAt: nowIso,
    updatedAt: nowIso,
  };
}

/** `reauthorization-required` marks a connection that was restored from nothing but its token. */
export const CONNECTION_STATUSES = ['ready', 'reauthorization-required', 'revoked'] as const;
export type ConnectionStatus = (typeof CONNECTION_STATUSES)[number];

/** A value that was imported from the CRM, with the state of the reviewer's decision about it. */
export interface ConnectorStagedRecord {
  readonly id: string;
  readonly connectionId: string;
  readonly clientId: string | null;
  readonly idempotencyDigest: string;
  readonly createdAt: string;
  readonly updatedAt: string;
  readonly body: {
    readonly field: ConnectorField;
    readonly group: ConnectorFieldGroup;
    readonly providerEntityType: string;
    readonly providerId: string;
    /** JSON text with the name of the record in the CRM. Null if it has none. */
    readonly sourceLocator: string | null;
    readonly normalizedValue: unknown;
    readonly providerTimestamp: string;
    readonly ownership: FieldOwnership;
    readonly conflictPolicy: ConflictPolicy;
    readonly decision: StagedDecision;
    readonly entityKind: 'client';
    readonly localId?: string;
  };
}

export type StagedDecision = {
  readonly decidedAtIso?: string;
  readonly note?: string;
} & (
  | { readonly state: Exclude<DecisionState, 'overridden'> }
  | { readonly state: 'overridden'; readonly overrideValue: string }
);

/**
 * Links a client to a household or contact in the CRM. The activity anchor is a separate link,
 * beside that of its contact.
 */
export interface ConnectorEntityLink {
  readonly id: string;
  readonly connectionId: string;
  readonly clientId: string;
  readonly kind: LinkKind;
  readonly role: LinkRole;
  readonly providerId: string;
  readonly createdAt: string;
  readonly updatedAt: string;
}

export const LINK_KINDS = ['household', 'contact'] as const;
export type LinkKind = (typeof LINK_KINDS)[number];

export const LINK_ROLES = ['household', 'contact', 'activity-anchor'] as const;
export type LinkRole = (typeof LINK_ROLES)[number];

/** How far a connection has come with one group. Only the adapter knows what `cursor` means. */
export interface ConnectorCursorRecord {
  readonly connectionId: string;
  readonly direction: TransferDirection;
  readonly group: ConnectorFieldGroup;
  readonly cursor: string | null;
}

export const TRANSFER_DIRECTIONS = ['import', 'export'] as const;
export type TransferDirection = (typeof TRANSFER_DIRECTIONS)[number];
