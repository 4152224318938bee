import type { StorePort } from '../database/libraryCore.ts';

/**
 * Returns `not_found` for a missing client, `invalid_state` for an archived one, and null for any
 * other.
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
