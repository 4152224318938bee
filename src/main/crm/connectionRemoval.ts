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
  const documentState = documents.receiptStoreState();
  const states = [records.recordStoreState(), documentState];
  if (states.includes('unavailable')) throw new Error('What connections keep cannot be opened now');

  if (documentState === 'ok') await documents.forgetClient(clientId);
  const isOfClient = (row: { readonly clientId: string | null }) => row.clientId === clientId;
  const connected = () =>
    records
      .listConnections()
      .filter(isOfClient)
      .map(({ id }) => id);
  await Promise.all(connected().map((id) => runs.stop(id)));
  // Nothing waits from here on, so no other change can come between.
  for (const id of [...mutations.cancel(isOfClient), ...connected()]) {
    credentials.restoreStoredBytes(id, null);
    receipts.forgetConnection(id);
    health.forgetConnection(id);
    // Last, since a removal that is repeated finds the others by it.
    records.forgetConnection(id);
  }
  return states.every((state) => state === 'ok');
}
