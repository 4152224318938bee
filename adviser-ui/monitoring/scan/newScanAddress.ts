/** The address of the page for a new scan, with only this client chosen. */
export function newScanAddress(clientId: string): string {
  return `/scan?${new URLSearchParams({ clientId })}`;
}
