import { useLayoutEffect, useRef } from 'react';
import { Link, useLocation } from 'react-router';
import { usePlan } from '../form/planContext.ts';
import { useOpenPlanPage, usePages } from '../routes/pages.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import styles from './SectionRail.module.css';

/** The way through a plan. Where it has no room, it is one line that scrolls sideways. */
export function SectionRail() {
  const { plan } = usePlan();
  const { homeLabel } = usePlannerEdition();
  const groups = usePages().rail;
  const open = useOpenPlanPage();
  const rail = useEntryInSight();
  return (
    <nav ref={rail} className={styles['rail']} aria-label="Plan sections">
      <Link to="/">← {homeLabel}</Link>
      {groups.map(({ title: group, pages }) => (
        <section key={group} aria-label={group}>
          <p>{group}</p>
          {pages
            .filter(({ rail }) => rail?.isFor?.(plan) ?? true)
            .map(({ kind, address, title }) => (
              <Link
                key={address}
                to={kind === 'site' ? address : `/plan/${plan.id}/${address}`}
                aria-current={address === (open?.partOf ?? open?.address) ? 'page' : undefined}
              >
                {title}
              </Link>
            ))}
        </section>
      ))}
    </nav>
  );
}

/** Keeps the current entry in sight, and in the middle where the rail scrolls sideways. */
function useEntryInSight() {
  const rail = useRef<HTMLElement>(null);
  const { pathname, search } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address has another current entry
  useLayoutEffect(() => {
    const shown = rail.current;
    if (!shown) return;
    const show = () => {
      const entry = shown.querySelector('[aria-current="page"]')?.getBoundingClientRect();
      if (!entry) return;
      const { left, top, width, bottom } = shown.getBoundingClientRect();
      // The browser keeps both between the ends.
      shown.scrollLeft += entry.left + entry.width / 2 - (left + width / 2);
      shown.scrollTop += Math.min(0, entry.top - top) + Math.max(0, entry.bottom - bottom);
    };
    const sizes = new ResizeObserver(show);
    for (const element of [shown, ...shown.querySelectorAll('a')]) sizes.observe(element);
    show();
    return () => sizes.disconnect();
  }, [pathname, search]);
  return rail;
}
