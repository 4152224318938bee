import type { ConnectorServices } from './connectorServices.ts';

/**
 * Deletes what connections store about a client. Returns false if a damaged file may still name the
 * client, and throws if another attempt may succeed.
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
  // There is no `await` from here on, so that no other change can intervene.
  for (const id of [...mutations.cancel(isOfClient), ...connected()]) {
    credentials.restoreStoredBytes(id, null);
    receipts.forgetConnection(id);
    health.forgetConnection(id);
    // Deleted last, because a repeated removal needs these records to find the rest.
    records.forgetConnection(id);
  }
  // Receipts are 'unavailable' once there is no room for another one, but can still be deleted.
  const receiptState = receipts.receiptStoreState();
  const areReceiptsRead = receiptState === 'ok' || receiptState === 'unavailable';
  return areReceiptsRead && states.every((state) => state === 'ok');
}
