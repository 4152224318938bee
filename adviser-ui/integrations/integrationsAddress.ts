/** The URL parameter with the id of the open connection. */
export const CONNECTION_KEY = 'connectionId';

/** The address of the page that shows the connection. */
export function connectionAddress(connectionId: string): string {
  return `/settings/integrations?${new URLSearchParams({ [CONNECTION_KEY]: connectionId })}`;
}
