import { Link } from 'react-router';
import { usePlan } from '../form/planContext.ts';
import { useEntryInSight } from '../kit/useEntryInSight.ts';
import { useOpenPlanPage, usePages } from '../routes/pages.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import styles from './SectionRail.module.css';

/** The navigation of a plan: beside its pages, or above them if the window is narrow. */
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
