import type { ConnectorAdapter } from './adapterContract.ts';
import type { AdapterOptions } from './adapterOptions.ts';
import { ConnectorRegistryError, defineConnectorAdapter } from './defineAdapter.ts';
import { createRedtailAdapter } from './redtail/adapter.ts';
import { createWealthboxAdapter } from './wealthbox/adapter.ts';

/** The adapters by connector id, in the order in which the user sees them. */
export type ConnectorRegistry = ReadonlyMap<string, ConnectorAdapter>;

/** The CRMs that a client can be connected with. Settings and links are read from `records`. */
export function createBoundConnectorRegistry(
  records: NonNullable<AdapterOptions['records']>,
  options: Omit<AdapterOptions, 'records'>,
): ConnectorRegistry {
  const bound = { ...options, records };
  return createConnectorRegistry([createRedtailAdapter(bound), createWealthboxAdapter(bound)]);
}

export function createConnectorRegistry(adapters: readonly ConnectorAdapter[]): ConnectorRegistry {
  const registry = new Map<string, ConnectorAdapter>();
  const vendorIds = new Set<string>();
  for (const adapter of adapters) {
    const { id, vendor } = defineConnectorAdapter(adapter).declaration;
    if (registry.has(id)) throw new ConnectorRegistryError(`duplicate connector id: ${id}`);
    if (vendorIds.has(vendor.id)) {
      throw new ConnectorRegistryError(`duplicate vendor id: ${vendor.id}`);
    }
    vendorIds.add(vendor.id);
    registry.set(id, adapter);
  }
  return registry;
}
