import { type ComponentType, createContext, lazy, type ReactNode, use } from 'react';
import { matchPath, parsePath, useLocation } from 'react-router';
import {
  NAVIGATION_GROUPS,
  type PageRecord,
  type Place,
  type PlanPage,
  RAIL_GROUPS,
  type SitePage,
  type SitePageProps,
} from './pageRecord.ts';

/** All pages of the window. */
export interface Pages {
  readonly plan: readonly ShownPlanPage[];
  readonly site: readonly ShownSitePage[];
  /** What the rail beside a plan lists. */
  readonly rail: readonly PageGroup<PageRecord>[];
  /** What the bar at the top of the window lists. */
  readonly navigation: readonly PageGroup<SitePage>[];
  /** What the plan line lists after the plan itself. */
  readonly planWays: readonly PlanWay[];
}

type PlanWay = SitePage & Required<Pick<SitePage, 'planWay'>>;

interface ShownPlanPage extends PlanPage {
  /** Loads at the latest when it is first shown. */
  readonly Screen: ComponentType;
}

interface ShownSitePage extends SitePage {
  readonly Screen: ComponentType<SitePageProps>;
}

interface PageGroup<Page> {
  readonly title: string;
  readonly pages: readonly Page[];
}

/** Collects the pages. If several records have the same address, the last one counts. */
export function collectPages(records: readonly PageRecord[]): Pages {
  const pages = [...new Map(records.map((record) => [record.address, record])).values()];
  const plan = pages.filter((page) => page.kind !== 'site');
  const site = pages.filter((page) => page.kind === 'site');
  return {
    plan: plan.map((page) => ({ ...page, Screen: screenOf(page.load) })),
    site: site.map((page) => ({ ...page, Screen: screenOf(page.load) })),
    rail: groupsOf(RAIL_GROUPS, pages, ({ rail }) => rail),
    navigation: groupsOf(NAVIGATION_GROUPS, site, ({ navigation }) => navigation),
    planWays: site
      .filter((page): page is PlanWay => page.planWay !== undefined)
      .sort((a, b) => a.planWay.place - b.planWay.place),
  };
}

/**
 * Leaves out the pages that need a client library. They stay only in `planWays`, which a window
 * without a library does not show.
 */
export function withoutLibraryPages(pages: Pages): Pages {
  const isShown = ({ needsLibrary }: SitePage) => !needsLibrary;
  return {
    ...pages,
    site: pages.site.filter(isShown),
    navigation: pages.navigation.flatMap((group) => {
      const listed = group.pages.filter(isShown);
      return listed.length === 0 ? [] : { ...group, pages: listed };
    }),
  };
}

/**
 * Returns all pages, with the `SitePage` at this path already loaded if possible, so that it can be
 * shown at once.
 */
export async function loadPageAt(path: string, pages: Pages): Promise<Pages> {
  const site = pages.site.map((page) => {
    if (!matchPath(page.address, path)) return page;
    return page.load().then(
      (Screen) => ({ ...page, Screen }),
      // A page that cannot be loaded now is loaded again when it is opened, and can then show an
      // error.
      () => page,
    );
  });
  return { ...pages, site: await Promise.all(site) };
}

function screenOf<Props>(load: () => Promise<ComponentType<Props>>) {
  return lazy(async () => ({ default: await load() }));
}

function groupsOf<Group extends string, Page>(
  groups: readonly Group[],
  pages: readonly Page[],
  placeOf: (page: Page) => Place<Group> | undefined,
): readonly PageGroup<Page>[] {
  const order = (page: Page) => placeOf(page)?.place ?? 0;
  return groups.flatMap((title) => {
    const listed = pages.filter((page) => placeOf(page)?.group === title);
    return listed.length === 0 ? [] : { title, pages: listed.sort((a, b) => order(a) - order(b)) };
  });
}

const PagesContext = createContext<Pages>(collectPages([]));

interface PagesProviderProps {
  readonly pages: Pages;
  readonly children: ReactNode;
}

/**
 * Gives screens access to all pages. They cannot import the collection, because it imports the
 * screens.
 */
export function PagesProvider({ pages, children }: PagesProviderProps) {
  return <PagesContext value={pages}>{children}</PagesContext>;
}

export function usePages(): Pages {
  return use(PagesContext);
}

/**
 * The page at an address within the plan. Undefined if there is none, so that links to it can be
 * left out.
 */
export function usePlanPage(address: string): PlanPage | undefined {
  return usePages().plan.find((page) => page.address === address);
}

/** The `SitePage` at an address, which may contain a query. */
export function useSitePage(address: string): SitePage | undefined {
  const { site } = usePages();
  return site.find((page) => matchPath(page.address, parsePath(address).pathname ?? ''));
}

/**
 * The plan's page that is open now. Undefined outside a plan, and if the plan has no page at the
 * current address.
 */
export function useOpenPlanPage(): PlanPage | undefined {
  const { pathname } = useLocation();
  const [, root, , address = ''] = pathname.split('/');
  const page = usePlanPage(address);
  return root === 'plan' ? page : undefined;
}
