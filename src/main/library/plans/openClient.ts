import type { StorePort } from '../database/libraryCore.ts';

/** Why nothing may be added to a client or changed there; null for one that is being worked on. */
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
