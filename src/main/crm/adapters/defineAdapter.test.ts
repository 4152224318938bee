import { expect, test } from 'vitest';
import type { ConnectorAdapter, FieldBinding } from './adapterContract.ts';
import { CONNECTOR_CONTRACT_VERSION, defineConnectorAdapter } from './defineAdapter.ts';

const TITLE: FieldBinding = {
  group: 'tasks-actions',
  field: 'task.title',
  providerField: 'Task name',
  directions: ['export'],
  ownership: 'corvanta',
  conflictPolicy: 'source-wins',
};

const SOUND: ConnectorAdapter = {
  declaration: {
    id: 'sample',
    vendor: { id: 'sample', displayName: 'Sample', productName: 'Sample CRM' },
    version: { contract: CONNECTOR_CONTRACT_VERSION, adapter: '1.0.0-preview' },
    supportLevel: 'preview',
    auth: { kind: 'api-token', secretProtection: 'os-protected', revocable: true },
    limitations: [],
  },
  fieldMap: [TITLE],
  delivery: {
    idempotency: {
      scope: 'connection',
      import: 'source-record-version',
      export: 'stable-operation-key',
    },
    retry: { mode: 'none' },
    cursor: { import: 'none', export: 'none' },
  },
  importGroups: [],
  exportGroups: ['tasks-actions'],
  exportBatch: async () => ({ acceptedKeys: [], rejected: [], nextCursor: null }),
  checkHealth: async () => ({ state: 'healthy', groups: [], error: null }),
};

test('an adapter that keeps its word is taken as it is', () => {
  expect(defineConnectorAdapter(SOUND)).toBe(SOUND);
});

const retry = {
  mode: 'bounded-exponential',
  maxAttempts: 3,
  baseDelayMs: 2_000,
  maxDelayMs: 60_000,
  respectRetryAfter: true,
} as const;
const importPage = async () => ({ changes: [], nextCursor: null, complete: true });
const group = 'household-contact-identifiers' as const;

test.each<[Partial<ConnectorAdapter>, string]>([
  [
    { delivery: { ...SOUND.delivery, retry: { ...retry, maxDelayMs: 1_000 } } },
    'sample has an invalid retry policy',
  ],
  [
    { delivery: { ...SOUND.delivery, retry: { ...retry, maxAttempts: 0 } } },
    'sample has an invalid retry policy',
  ],
  [
    { exportGroups: ['tasks-actions', 'tasks-actions'] },
    'sample declares tasks-actions more than once for export',
  ],
  [
    { fieldMap: [TITLE, { ...TITLE, group: 'plan-workflow' }] },
    'sample maps task.title more than once',
  ],
  [
    { fieldMap: [{ ...TITLE, group: 'plan-workflow' }] },
    'sample maps task.title to plan-workflow, expected tasks-actions',
  ],
  [
    { fieldMap: [{ ...TITLE, providerField: ' ' }] },
    'sample is missing providerField for task.title',
  ],
  [
    { exportGroups: [] },
    'sample maps task.title for export but does not implement export for tasks-actions',
  ],
  [{ importGroups: [group] }, 'sample imports fields but has no importPage'],
  [{ importPage }, 'sample implements importPage without mapped import fields'],
  [
    { exportGroups: ['tasks-actions', 'plan-workflow'] },
    'sample implements exportBatch without mapped export fields for plan-workflow',
  ],
  [
    { delivery: { ...SOUND.delivery, cursor: { import: 'none' } as never } },
    'sample is missing an export cursor policy',
  ],
  [
    { delivery: { ...SOUND.delivery, idempotency: { scope: 'connection' } as never } },
    'sample is missing an export idempotency policy',
  ],
  [{ delivery: { ...SOUND.delivery, retry: {} as never } }, 'sample is missing a retry policy'],
])('%j is refused', (change, message) => {
  expect(() => defineConnectorAdapter({ ...SOUND, ...change })).toThrow(message);
});
