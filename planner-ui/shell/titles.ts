import type { SitePage } from '../routes/pageRecord.ts';

type TitledPage = Pick<SitePage, 'address' | 'title'>;

export const PRODUCT = 'Corvanta Kestrix';

/** The title of the window. Null for a plan, which sets the title itself. */
export function documentTitleFor(pathname: string, pages: readonly TitledPage[]): string | null {
  if (pathname.startsWith('/plan/')) return null;
  const section = sectionTitleFor(pathname, pages);
  return section === null ? PRODUCT : `${section} · ${PRODUCT}`;
}

/**
 * The title of the page at an address, or else of the nearest page above it, but not of "/". Null
 * if there is neither.
 */
export function sectionTitleFor(pathname: string, pages: readonly TitledPage[]): string | null {
  const around = pages
    .map(({ address, title }) => ({ root: rootOf(address), title }))
    .filter(({ root }) => pathname === root || (root !== '/' && pathname.startsWith(`${root}/`)))
    .sort((a, b) => b.root.length - a.root.length);
  return around[0]?.title ?? null;
}

/** An address up to its first part that may vary: "/scan" of "/scan/:sessionId?". */
export function rootOf(address: string): string {
  const parts = address.split('/');
  const varying = parts.findIndex((part) => /[:*?]/.test(part));
  return (varying === -1 ? parts : parts.slice(0, varying)).join('/');
}

export function planIdFromPathname(pathname: string): string | null {
  return /^\/plan\/([^/]+)/.exec(pathname)?.[1] ?? null;
}
