/** The address of the page that starts an intake for this client. */
export function newIntakeAddress(clientId: string): string {
  return `/intake?${new URLSearchParams({ clientId })}`;
}
