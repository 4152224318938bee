import { useLayoutEffect, useRef } from 'react';
import { Link, useLocation } from 'react-router';
import { PLAN_SECTION_TITLES, type PlanSectionKey } from '../editor/fields/sectionTitles.ts';
import { usePlan } from '../form/planContext.ts';
import { EDITOR_SECTIONS, hasScreen } from '../routes/planScreens.ts';
import { usePlannerEdition } from '../shell/edition.tsx';
import styles from './SectionRail.module.css';

const GROUPS: readonly { readonly title: string; readonly sections: readonly PlanSectionKey[] }[] =
  [
    {
      title: 'Enter',
      sections: EDITOR_SECTIONS,
    },
    {
      title: 'Optimize',
      sections: ['insights', 'optimize', 'spending-solver', 'social-security-analysis'],
    },
    {
      title: 'Explore',
      sections: ['results', 'monte-carlo', 'scenarios', 'household-map', 'survivor', 'relocation'],
    },
  ];

/** The way through a plan. Where it has no room, it is one line that scrolls sideways. */
export function SectionRail() {
  const { plan } = usePlan();
  const { homeLabel } = usePlannerEdition();
  const { pathname } = useLocation();
  const rail = useCenteredEntry();
  const { filingStatus, people } = plan.household;
  const isCouple = filingStatus === 'marriedFilingJointly' && people.length === 2;
  const isListed = (section: PlanSectionKey) =>
    hasScreen(section) && (section !== 'survivor' || isCouple);
  return (
    <nav ref={rail} className={styles['rail']} aria-label="Plan sections">
      <Link to="/">← {homeLabel}</Link>
      {GROUPS.map(({ title, sections }) => {
        const listed = sections.filter(isListed);
        if (listed.length === 0) return null;
        return (
          <section key={title} aria-label={title}>
            <h2>{title}</h2>
            {listed.map((section) => (
              <Link
                key={section}
                to={`/plan/${plan.id}/${section}`}
                aria-current={isCurrent(section, pathname) ? 'page' : undefined}
              >
                {PLAN_SECTION_TITLES[section]}
              </Link>
            ))}
          </section>
        );
      })}
    </nav>
  );
}

function isCurrent(section: PlanSectionKey, pathname: string): boolean {
  const current = pathname.split('/')[3];
  return current === section || (current === 'assumptions-card' && section === 'assumptions');
}

/** Keeps the current entry in the middle where the rail scrolls sideways. */
function useCenteredEntry() {
  const rail = useRef<HTMLElement>(null);
  const { pathname, search } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address has another current entry
  useLayoutEffect(() => {
    const shown = rail.current;
    if (!shown) return;
    const center = () => {
      const entry = shown.querySelector<HTMLElement>('[aria-current="page"]');
      if (!entry || shown.scrollWidth <= shown.clientWidth) return;
      const left =
        entry.getBoundingClientRect().left - shown.getBoundingClientRect().left + shown.scrollLeft;
      // The browser keeps it between the ends.
      shown.scrollLeft = left - (shown.clientWidth - entry.offsetWidth) / 2;
    };
    const sizes = new ResizeObserver(center);
    for (const element of [shown, ...shown.querySelectorAll('a')]) sizes.observe(element);
    center();
    return () => sizes.disconnect();
  }, [pathname, search]);
  return rail;
}
