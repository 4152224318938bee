import { z } from 'zod';
import { type ApiOf, request } from './channelTable.ts';
import type { ConnectorDescriptor } from './connectorDescriptor.ts';
import type { ConnectorField, ConnectorFieldGroup } from './connectorFields.ts';
import type { ConnectionHealth } from './connectorHealth.ts';

/** What is missing reads as empty, and each method refuses that where it needs a text. */
const text = z.string().default('').catch('');
const optionalText = z.string().min(1).optional().catch(undefined);
/** Null clears what is chosen. A choice that is missing is no null, and is refused. */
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
  /** What support may see: no client, no token, and no id that means anything elsewhere. */
  getDiagnosticsExport: request(
    'desktop:integrations:get-diagnostics-export',
  ).answers<DiagnosticsExport>(),

  /** Without a connection's id it makes a new one, for the client. */
  setCredential: request('desktop:integrations:set-credential', credential).answers<
    CredentialStored | IntegrationRefusal
  >(invalidInput()),
  revokeCredential: request('desktop:integrations:revoke-credential', connection).answers<
    CredentialRevoked | IntegrationRefusal
  >(invalidInput()),
  /** Repeats what failed last, or else reads from the CRM and then sends. Answers when it is done. */
  retry: request('desktop:integrations:retry', connection).answers<RunResult>(invalidInput()),

  /** All that a connection has read from the CRM: thousands of records. */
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

/** "unavailable" passes, such as while the key store does not answer. */
export type ConnectorStoreState = 'ok' | 'unavailable' | 'malformed' | 'unreadable';

export interface CatalogConnection extends ConnectionHealth {
  /** Null for a connection of which only the token was left. */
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

/** Names the stored token of a connection, and never holds it. */
export interface CredentialHandle {
  readonly connectionId: string;
  readonly kind: 'api-token';
}

/** `vendorInstructions` says how the token is revoked in the CRM itself, which nobody here can do. */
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

/** One value of a CRM record. A record that has changed there since comes again, with a new digest. */
export interface StagedChange {
  readonly stagedDigest: string;
  readonly field: ConnectorField;
  readonly group: ConnectorFieldGroup;
  readonly providerEntityType: string;
  readonly providerId: string;
  /** What the CRM calls the record; null where it came without a name. */
  readonly name: string | null;
  readonly normalizedValue: unknown;
  readonly asOfIso: string;
  readonly decisionState: DecisionState;
  /** Whom an acceptance links: sent back with it, so that it links nobody else. */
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
