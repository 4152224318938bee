/** The key by which the address names the connection that is open. */
export const CONNECTION_KEY = 'connectionId';

/** Where a connection is shown. */
export function connectionAddress(connectionId: string): string {
  return `/settings/integrations?${new URLSearchParams({ [CONNECTION_KEY]: connectionId })}`;
}
