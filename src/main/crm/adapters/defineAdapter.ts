import { CONNECTOR_FIELD_GROUP, CONNECTOR_FIELD_GROUPS } from '#window-bridge/connectorFields.ts';
import type { ConnectorAdapter, RetryPolicy } from './adapterContract.ts';

export const CONNECTOR_CONTRACT_VERSION = 1;
export const CONNECTOR_RETRY_MAX_ATTEMPTS = 10;
export const CONNECTOR_RETRY_MAX_DELAY_MS = 15 * 60_000;

/** An adapter breaks a rule. This is a fault of the program, which is found when it starts. */
export class ConnectorRegistryError extends Error {
  override readonly name = 'ConnectorRegistryError';
}

/** Returns the adapter unchanged. Throws if it breaks a rule that runs and screens rely on. */
export function defineConnectorAdapter(adapter: ConnectorAdapter): ConnectorAdapter {
  for (const fault of faultsOf(adapter)) throw new ConnectorRegistryError(fault);
  return adapter;
}

const IDENTIFIER = /^[a-z][a-z0-9-]{0,63}$/;
const ADAPTER_VERSION = /^\d+\.\d+\.\d+(-[a-z0-9.]+)?$/;

/** Only the first fault is reported, so each rule may assume that those before it hold. */
function* faultsOf(adapter: ConnectorAdapter): Generator<string> {
  const { declaration, fieldMap, delivery } = adapter;
  const { id, vendor, version } = declaration;
  if (!IDENTIFIER.test(id)) yield `invalid connector id: ${id}`;
  if (!IDENTIFIER.test(vendor.id)) yield `invalid vendor id: ${vendor.id}`;
  if (version.contract !== CONNECTOR_CONTRACT_VERSION) {
    yield `wrong contract version for ${id}: ${version.contract}`;
  }
  if (!ADAPTER_VERSION.test(version.adapter)) yield `invalid adapter version for ${id}`;
  if (!adapter.checkHealth) yield `${id} is missing checkHealth`;
  if (delivery.idempotency.scope !== 'connection') {
    yield `${id} idempotency must be connection-scoped`;
  }
  if (!isSoundRetry(delivery.retry)) yield `${id} has an invalid retry policy`;
  yield* groupFaults(adapter, 'import');
  yield* groupFaults(adapter, 'export');
  yield* bindingFaults(adapter);

  if (fieldMap.length === 0) yield `${id} has no executable field directions`;
  for (const direction of ['import', 'export'] as const) {
    const operation = operationOf(direction);
    const isMapped = fieldMap.some(({ directions }) => directions.includes(direction));
    if (groupsOf(adapter, direction).length > 0 && !adapter[operation]) {
      yield `${id} ${direction}s fields but has no ${operation}`;
    }
    if (adapter[operation] && !isMapped) {
      yield `${id} implements ${operation} without mapped ${direction} fields`;
    }
  }
  yield* unmappedGroupFaults(adapter, 'import');
  yield* unmappedGroupFaults(adapter, 'export');
  yield* deliveryFaults(adapter);
}

function isSoundRetry(retry: RetryPolicy): boolean {
  if (retry.mode !== 'bounded-exponential') return true;
  const { maxAttempts, baseDelayMs, maxDelayMs } = retry;
  return (
    Number.isInteger(maxAttempts) &&
    maxAttempts >= 1 &&
    maxAttempts <= CONNECTOR_RETRY_MAX_ATTEMPTS &&
    baseDelayMs >= 0 &&
    maxDelayMs >= baseDelayMs &&
    maxDelayMs <= CONNECTOR_RETRY_MAX_DELAY_MS
  );
}

type Direction = 'import' | 'export';

const groupsOf = (adapter: ConnectorAdapter, direction: Direction) =>
  direction === 'import' ? adapter.importGroups : adapter.exportGroups;
const operationOf = (direction: Direction) =>
  direction === 'import' ? 'importPage' : 'exportBatch';

function* groupFaults(adapter: ConnectorAdapter, direction: Direction): Generator<string> {
  const { id } = adapter.declaration;
  const groups = groupsOf(adapter, direction);
  if (!groups) yield `${id} is missing ${direction}Groups`;
  for (const [index, group] of groups.entries()) {
    if (!CONNECTOR_FIELD_GROUPS.includes(group)) {
      yield `${id} declares unknown ${direction} group ${group}`;
    }
    if (groups.indexOf(group) !== index) {
      yield `${id} declares ${group} more than once for ${direction}`;
    }
  }
}

function* bindingFaults(adapter: ConnectorAdapter): Generator<string> {
  const { id } = adapter.declaration;
  const mapped = new Set<string>();
  for (const { field, group, providerField, directions } of adapter.fieldMap) {
    if (mapped.has(field)) yield `${id} maps ${field} more than once`;
    mapped.add(field);
    const expected = CONNECTOR_FIELD_GROUP[field];
    if (group !== expected) yield `${id} maps ${field} to ${group}, expected ${expected}`;
    if (!providerField.trim()) yield `${id} is missing providerField for ${field}`;
    if (directions.length === 0) yield `${id} maps ${field} with no directions`;
    for (const direction of directions) {
      const operation = operationOf(direction);
      if (!adapter[operation]) yield `${id} ${direction}s fields but has no ${operation}`;
      if (!groupsOf(adapter, direction).includes(group)) {
        yield `${id} maps ${field} for ${direction} but does not implement ${direction} for ${group}`;
      }
    }
  }
}

function* unmappedGroupFaults(adapter: ConnectorAdapter, direction: Direction): Generator<string> {
  for (const group of groupsOf(adapter, direction)) {
    const isMapped = adapter.fieldMap.some(
      (binding) => binding.group === group && binding.directions.includes(direction),
    );
    if (!isMapped) {
      const { id } = adapter.declaration;
      yield `${id} implements ${operationOf(direction)} without mapped ${direction} fields for ${group}`;
    }
  }
}

function* deliveryFaults(adapter: ConnectorAdapter): Generator<string> {
  const { id } = adapter.declaration;
  const { cursor, idempotency, retry } = adapter.delivery;
  const moved = (['import', 'export'] as const).filter((way) => adapter[operationOf(way)]);
  for (const direction of moved) {
    if (!CURSOR_POLICIES.includes(cursor[direction])) {
      yield `${id} is missing an ${direction} cursor policy`;
    }
  }
  for (const direction of moved) {
    if (idempotency[direction] !== IDEMPOTENCY_POLICIES[direction]) {
      yield `${id} is missing an ${direction} idempotency policy`;
    }
  }
  if (!RETRY_MODES.includes(retry.mode)) yield `${id} is missing a retry policy`;
}

const CURSOR_POLICIES: readonly string[] = ['none', 'opaque-per-connection'];
const IDEMPOTENCY_POLICIES = { import: 'source-record-version', export: 'stable-operation-key' };
const RETRY_MODES: readonly string[] = ['none', 'bounded-exponential'];
