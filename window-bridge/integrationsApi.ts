import { z } from 'zod';
import { type ApiOf, request } from './channelTable.ts';
import type { ConnectorDescriptor } from './connectorDescriptor.ts';
import type { ConnectorField, ConnectorFieldGroup } from './connectorFields.ts';
import type { ConnectionHealth } from './connectorHealth.ts';

/** A missing or wrong value becomes an empty text. Methods that need a text refuse that. */
const text = z.string().default('').catch('');
const optionalText = z.string().min(1).optional().catch(undefined);
/** Null clears the choice. A missing value becomes undefined, which methods refuse. */
const choice = z.string().nullable().optional().catch(undefined);

const connection = z.object({ connectorId: text, connectionId: text });
const credential = connection.extend({ token: text, clientId: text });
const reviewerDecision = connection.extend({
  stagedDigest: text,
  decision: text,
  householdProviderId: optionalText,
  contactProviderIds: z.array(z.string()).optional().catch(undefined),
  activityAnchorProviderId: optionalText,
});
const publishBindings = connection.extend({
  publishedPlanRecordId: choice,
  publishedAnnualReviewId: choice,
});
const activityAnchor = connection.extend({ linkId: text });
const customFields = connection.extend({ planStatusFieldId: choice, reviewDateFieldId: choice });

/** How the window connects clients with a CRM, and decides what moves between the two. */
export const integrationChannels = {
  getCatalog: request('desktop:integrations:get-catalog').answers<ConnectorCatalogView>(),
  /**
   * Returns the content of a file for support. It contains no client's data and no token, and
   * identifies connections only by a digest.
   */
  getDiagnosticsExport: request(
    'desktop:integrations:get-diagnostics-export',
  ).answers<DiagnosticsExport>(),

  /** Stores a token. Without a `connectionId`, creates a new connection for the client. */
  setCredential: request('desktop:integrations:set-credential', credential).answers<
    CredentialStored | IntegrationRefusal
  >(invalidInput()),
  revokeCredential: request('desktop:integrations:revoke-credential', connection).answers<
    CredentialRevoked | IntegrationRefusal
  >(invalidInput()),
  /**
   * Repeats the last run if it failed. If it did not, or if it was an export that the CRM refused,
   * imports from the CRM and then exports to it. This needs a connection with a token. Resolves
   * when the runs have ended.
   */
  retry: request('desktop:integrations:retry', connection).answers<RunResult>(invalidInput()),

  /**
   * Returns what a connection has read from the CRM, which can be thousands of records, and the
   * choices that the user has made for the connection.
   */
  listStaged: request('desktop:integrations:list-staged', connection).answers<
    ConnectionData | IntegrationRefusal
  >(invalidInput()),
  applyReviewerDecision: request(
    'desktop:integrations:apply-reviewer-decision',
    reviewerDecision,
  ).answers<IntegrationChange>(invalidInput()),
  setPublishBindings: request(
    'desktop:integrations:set-publish-bindings',
    publishBindings,
  ).answers<IntegrationChange>(invalidInput()),
  setActivityAnchor: request(
    'desktop:integrations:set-activity-anchor',
    activityAnchor,
  ).answers<IntegrationChange>(invalidInput()),
  setCustomFields: request(
    'desktop:integrations:set-custom-fields',
    customFields,
  ).answers<IntegrationChange>(invalidInput()),
};

export type IntegrationsApi = ApiOf<typeof integrationChannels>;

export type CredentialInput = z.output<typeof credential>;
export type ReviewerDecisionInput = z.output<typeof reviewerDecision>;

export interface ConnectorCatalogView {
  readonly healthStoreState: ConnectorStoreState;
  readonly connectors: readonly {
    readonly descriptor: ConnectorDescriptor;
    readonly connections: readonly CatalogConnection[];
  }[];
}

/**
 * The state of the stored data about connections. `unavailable` is temporary, for example while the
 * key store does not respond.
 */
export type ConnectorStoreState = 'ok' | 'unavailable' | 'malformed' | 'unreadable';

export interface CatalogConnection extends ConnectionHealth {
  /** Null if the client is unknown, for example because only the connection's token is left. */
  readonly clientId: string | null;
}

export interface DiagnosticsExport {
  readonly content: string;
  readonly suggestedName: string;
}

export interface CredentialStored {
  readonly ok: true;
  readonly handle: CredentialHandle;
}

/** Identifies the stored token of a connection, without containing it. */
export interface CredentialHandle {
  readonly connectionId: string;
  readonly kind: 'api-token';
}

/**
 * The outcome of deleting a token. `vendorInstructions` explains how to revoke it in the CRM, which
 * only the user can do.
 */
export type CredentialRevoked =
  | { readonly ok: true; readonly deleted: false; readonly vendorInstructions: string }
  | {
      readonly ok: true;
      readonly deleted: true;
      readonly vendorInstructions: string;
      readonly bookkeeping: 'complete' | 'incomplete';
    };

export type RunResult =
  | { readonly ok: true; readonly health: ConnectionHealth }
  | {
      readonly ok: false;
      readonly reason: RunRefusalReason;
      readonly health?: ConnectionHealth;
    };

export type RunRefusalReason =
  | 'invalid_input'
  | 'already_running'
  | 'no_failed_attempt'
  | 'source_unavailable'
  | 'health_store_error'
  | 'run_failed';

export interface ConnectionData {
  readonly ok: true;
  readonly clientId: string | null;
  readonly publishedPlanRecordId: string | null;
  readonly publishedAnnualReviewId: string | null;
  readonly planStatusFieldId: string | null;
  readonly reviewDateFieldId: string | null;
  readonly contactLinks: readonly { readonly linkId: string; readonly providerId: string }[];
  readonly activityAnchorProviderId: string | null;
  readonly staged: readonly StagedChange[];
}

/**
 * One value of a record in a CRM, for the user to decide on. If the CRM reports a later change of
 * the record, its value appears again with another `stagedDigest`.
 */
export interface StagedChange {
  readonly stagedDigest: string;
  readonly field: ConnectorField;
  readonly group: ConnectorFieldGroup;
  readonly providerEntityType: string;
  readonly providerId: string;
  /** The record's name in the CRM. Null if it has none. */
  readonly name: string | null;
  readonly normalizedValue: unknown;
  readonly asOfIso: string;
  readonly decisionState: DecisionState;
  /**
   * The household and contacts to which accepting this value links the client. Pages send them back
   * with the decision, so that nobody else can be linked.
   */
  readonly householdProviderId?: string;
  readonly contactProviderIds?: readonly string[];
}

export const DECISION_STATES = ['pending', 'accepted', 'rejected', 'overridden'] as const;
export type DecisionState = (typeof DECISION_STATES)[number];

export type IntegrationChange = { readonly ok: true } | IntegrationRefusal;

export interface IntegrationRefusal {
  readonly ok: false;
  readonly reason:
    | 'invalid_input'
    | 'records-unavailable'
    | 'superseded'
    | 'cancelled'
    | 'write-failed'
    | 'invalid-token'
    | 'os-key-protection-unavailable'
    | 'encrypt-failed'
    | 'not-pending'
    | 'link-conflict';
}

function invalidInput() {
  return { ok: false, reason: 'invalid_input' } as const;
}
