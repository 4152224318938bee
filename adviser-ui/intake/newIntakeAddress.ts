/** Where an intake for a client is begun. */
export function newIntakeAddress(clientId: string): string {
  return `/intake?${new URLSearchParams({ clientId })}`;
}
