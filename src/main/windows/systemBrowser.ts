import type { OutsideAddresses } from '#platform/system.ts';

/** Shows an outside page in the person's own browser, and tells whether that browser took it. */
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
