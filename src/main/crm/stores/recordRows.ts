import type { ConflictPolicy, FieldOwnership } from '#window-bridge/connectorDescriptor.ts';
import type { ConnectorField, ConnectorFieldGroup } from '#window-bridge/connectorFields.ts';
import type { DecisionState } from '#window-bridge/integrationsApi.ts';

// A row is a value: whoever changes one puts a new one in its place.

/** Whom a connection serves, and what of theirs it publishes. */
export interface ConnectorConnectionRecord {
  readonly id: string;
  readonly connectorId: string;
  /** Never changed once it is set. */
  readonly clientId: string | null;
  readonly status: ConnectionStatus;
  /** In which due dates are written to the CRM. */
  readonly timezone: string;
  readonly publishedPlanRecordId: string | null;
  readonly publishedAnnualReviewId: string | null;
  /** Carried along: the anchor itself is a link. */
  readonly activityAnchorLinkId: string | null;
  /** The CRM's own fields, by the id or name that it knows them under. */
  readonly planStatusFieldId: string | null;
  readonly reviewDateFieldId: string | null;
  readonly createdAt: string;
  readonly updatedAt: string;
}

/** One of which nothing is decided yet. */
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

/** "reauthorization-required" is a connection of which only the token was left. */
export const CONNECTION_STATUSES = ['ready', 'reauthorization-required', 'revoked'] as const;
export type ConnectionStatus = (typeof CONNECTION_STATUSES)[number];

/** A value that the CRM has sent, and what a reviewer made of it. */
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
    /** JSON text of the change's locator. */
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

/** Who a client is in the CRM. The activity anchor is a link of its own beside its contact's. */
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

/** How far a connection has come. Only its adapter reads the cursor. */
export interface ConnectorCursorRecord {
  readonly connectionId: string;
  readonly direction: TransferDirection;
  readonly group: ConnectorFieldGroup;
  readonly cursor: string | null;
}

export const TRANSFER_DIRECTIONS = ['import', 'export'] as const;
export type TransferDirection = (typeof TRANSFER_DIRECTIONS)[number];
