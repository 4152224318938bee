import type { OutsideAddresses } from '#platform/system.ts';

/**
 * Opens an https address in the user's own browser. Returns false for any other address, and if the
 * browser could not be started.
 */
export async function openSystemBrowser(url: string, opener: OutsideAddresses): Promise<boolean> {
  if (!isOpenExternalUrl(url)) return false;
  return opener.open(url).then(
    () => true,
    () => false,
  );
}

export function isOpenExternalUrl(url: string): boolean {
  return URL.parse(url)?.protocol === 'https:';
}
