import type { SitePage } from './pageRecord.ts';

/** The page that an address under a plan was meant for, though it is no part of the plan. */
export function siteLevelEscapeOf(
  /** What follows the plan's id in an address that names no section. */
  splat: string,
  pages: readonly SitePage[],
): SitePage | undefined {
  const root = splat.split('/').find((segment) => segment !== '');
  return pages.find(({ address }) => address === `/${root}`);
}
