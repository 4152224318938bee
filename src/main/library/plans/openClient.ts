import type { StorePort } from '../database/libraryCore.ts';

/**
 * Returns why a client's records cannot be added or changed: the client is missing or archived.
 * Null if they can.
 */
export function clientRefusal(
  port: StorePort,
  clientId: string,
): 'not_found' | 'invalid_state' | null {
  const client = port.row<{ archived: number }>(
    'SELECT archived FROM clients WHERE id = ?',
    clientId,
  );
  if (!client) return 'not_found';
  return client.archived === 0 ? null : 'invalid_state';
}
