/** Where a new scan is begun, of one household alone. */
export function newScanAddress(clientId: string): string {
  return `/scan?${new URLSearchParams({ clientId })}`;
}
