/** What the window is called on each page that is not a plan's. */
export const SECTION_TITLES: Readonly<Record<string, string>> = {
  '/': 'Client library',
  '/intake': 'Client intake',
  '/intake/migrations': 'Migration service',
  '/scan': 'Fleet screening',
  '/review-queue': 'Review queue',
  '/annual-review': 'Annual reviews',
  '/firm': 'Firm settings',
  '/settings': 'Settings',
  '/settings/offboarding': 'Offboarding',
  '/settings/integrations': 'Integrations',
  '/records': 'Records',
  '/packet': 'Client packet',
  '/examples': 'Examples',
  '/learn': 'Learn',
  '/disclaimer': 'Disclaimer',
  '/how-tested': 'How Corvanta is tested',
  '/compare': 'Compare plans',
};

const PREFIX_TITLES: readonly (readonly [prefix: string, title: string])[] = [
  ['/meeting/', 'Meeting workspace'],
  ['/cockpit/', 'Tax cockpit'],
  ['/household-map/', 'Household discovery'],
  ['/rollover/', 'Annual rollover review'],
  ['/memo/', 'CPA memo'],
];

const PRODUCT = 'Corvanta Kestrix';

export function sectionTitleFor(pathname: string): string | null {
  if (Object.hasOwn(SECTION_TITLES, pathname)) return SECTION_TITLES[pathname] ?? null;
  const byPrefix = PREFIX_TITLES.find(([prefix]) => pathname.startsWith(prefix));
  if (byPrefix) return byPrefix[1];
  const around = Object.keys(SECTION_TITLES)
    .filter((path) => path !== '/' && pathname.startsWith(`${path}/`))
    .sort((a, b) => b.length - a.length);
  return SECTION_TITLES[around[0] ?? ''] ?? null;
}

/** Null for a plan, which names its window itself. */
export function documentTitleFor(pathname: string): string | null {
  if (pathname.startsWith('/plan/')) return null;
  const section = sectionTitleFor(pathname);
  return section === null ? PRODUCT : `${section} · ${PRODUCT}`;
}

export function planIdFromPathname(pathname: string): string | null {
  return /^\/plan\/([^/]+)/.exec(pathname)?.[1] ?? null;
}
