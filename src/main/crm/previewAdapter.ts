import type {
  ConnectorDeclaration,
  ConnectorLimitation,
} from '#window-bridge/connectorDescriptor.ts';
import type { ConnectorAdapter, DeliveryPolicy } from './adapterContract.ts';
import { CONNECTOR_CONTRACT_VERSION, defineConnectorAdapter } from './defineAdapter.ts';

export const PREVIEW_DELIVERY: DeliveryPolicy = {
  idempotency: {
    scope: 'connection',
    import: 'source-record-version',
    export: 'stable-operation-key',
  },
  retry: {
    mode: 'bounded-exponential',
    maxAttempts: 3,
    baseDelayMs: 2_000,
    maxDelayMs: 60_000,
    respectRetryAfter: true,
  },
  cursor: { import: 'opaque-per-connection', export: 'none' },
};

export const COMMON_LIMITATIONS: readonly ConnectorLimitation[] = [
  { code: 'manual-refresh', detail: 'Nothing moves until somebody starts a sync.' },
  { code: 'no-delete-propagation', detail: 'What is deleted on one side stays on the other.' },
];

interface PreviewAdapter
  extends Pick<ConnectorAdapter, 'fieldMap' | 'checkHealth'>,
    Required<Pick<ConnectorAdapter, 'importPage' | 'exportBatch'>> {
  readonly id: string;
  readonly names: Pick<ConnectorDeclaration['vendor'], 'displayName' | 'productName'>;
  readonly providerApi: string;
}

/** An adapter that reads who a client is, and sends all else. It was tried against stand-ins only. */
export function definePreviewAdapter({
  id,
  names,
  providerApi,
  ...operations
}: PreviewAdapter): ConnectorAdapter {
  return defineConnectorAdapter({
    declaration: {
      id,
      vendor: { id, ...names },
      version: { contract: CONNECTOR_CONTRACT_VERSION, adapter: '1.0.0-preview', providerApi },
      supportLevel: 'preview',
      auth: { kind: 'api-token', secretProtection: 'os-protected', revocable: true },
      limitations: COMMON_LIMITATIONS,
    },
    delivery: PREVIEW_DELIVERY,
    importGroups: ['household-contact-identifiers'],
    exportGroups: ['plan-workflow', 'tasks-actions', 'generated-document-references'],
    ...operations,
  });
}
