import type { ConnectorServices } from './connectorServices.ts';

/**
 * Takes all that connections keep of a client. Answers false where a damaged file may still name
 * it, and throws where another try may help.
 */
export async function removeClientConnections(
  services: ConnectorServices,
  clientId: string,
): Promise<boolean> {
  const { credentials, health, records, receipts, documents, runs, mutations } = services;
  await Promise.all([records.whenLoaded(), documents.whenLoaded()]);
  const states = [records.recordStoreState(), documents.receiptStoreState()];
  if (states.includes('unavailable')) throw new Error('What connections keep cannot be opened now');

  const isOfClient = (row: { readonly clientId: string | null }) => row.clientId === clientId;
  const connectionIds = new Set([
    ...mutations.cancel(isOfClient),
    ...records.listConnections().filter(isOfClient).map(({ id }) => id),
  ]);
  await Promise.all([...connectionIds].map((id) => runs.stop(id)));
  for (const id of connectionIds) {
    const { deleted } = credentials.revoke(id, '');
    if (!deleted) throw new Error('The token of a connection could not be deleted');
    receipts.forgetConnection(id);
    health.forgetConnection(id);
  }
  if (documents.receiptStoreState() === 'ok') await documents.forgetClient(clientId);
  // Last, since a removal that is repeated finds the others by it.
  for (const id of connectionIds) records.forgetConnection(id);
  return states.every((state) => state === 'ok');
}

/** Syncs end at once, and write nothing more. */
export function endSyncs({ runs }: Pick<ConnectorServices, 'runs'>): Promise<void> {
  return runs.stop();
}
