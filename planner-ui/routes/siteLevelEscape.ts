import { SECTION_TITLES } from '../shell/titles.ts';

/** A page that an address under a plan was meant for, though it is no part of the plan. */
export interface Escape {
  readonly to: string;
  readonly label: string;
}

const SITE_PAGES: ReadonlySet<string> = new Set(['examples', 'disclaimer', 'settings']);

/** Takes what follows the plan's id in an address that names no section. */
export function siteLevelEscapeOf(splat: string): Escape | null {
  const root = splat.split('/').find((segment) => segment !== '');
  if (root === undefined || !SITE_PAGES.has(root)) return null;
  return { to: `/${root}`, label: SECTION_TITLES[`/${root}`] ?? root };
}
