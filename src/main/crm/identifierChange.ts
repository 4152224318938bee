import type { ConnectorContext, ImportChange } from './adapterContract.ts';
import { importCanonicalKey } from './deliveryKeys.ts';
import type { ProviderRow } from './providerRows.ts';

interface ReadRecord {
  readonly connectorId: string;
  readonly entityType: 'household' | 'contact';
  readonly row: ProviderRow;
  /** Differs whenever the record has changed, and only then. */
  readonly version: string;
  readonly name: string | null;
  /** When its page was read. */
  readonly observedAtIso: string;
  readonly localId: string | undefined;
}

/** A household or a person of the CRM, for a reviewer to say which client it is. */
export function identifierChange(
  { connectionId }: ConnectorContext,
  { connectorId, entityType, row, version, name, observedAtIso, localId }: ReadRecord,
): ImportChange {
  const field = `${entityType}.external-id` as const;
  const { id: providerRecordId, updated_at: changedAt } = row;
  // CRMs write times in ways of their own, and a row is stored only with a time that can be read.
  const asOf = new Date(typeof changedAt === 'string' ? changedAt : observedAtIso);
  return {
    idempotencyKey: importCanonicalKey({
      connectorId,
      entityType,
      providerRecordId,
      providerVersion: version,
      field,
    }),
    group: 'household-contact-identifiers',
    field,
    entity: {
      kind: 'client',
      ...(localId !== undefined && { localId }),
      sourceRecordKey: providerRecordId,
    },
    normalizedValue: providerRecordId,
    source: {
      connectorId,
      connectionId,
      asOfIso: Number.isNaN(asOf.getTime()) ? observedAtIso : asOf.toISOString(),
      observedAtIso,
      ...(name && { locator: { name } }),
    },
    ownership: 'provider',
    conflictPolicy: 'stage-for-review',
    decision: { state: 'pending' },
  };
}
