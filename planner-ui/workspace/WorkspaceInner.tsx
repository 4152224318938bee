import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { Link, Outlet, useLocation } from 'react-router';
import { usePlan } from '../form/planContext.ts';
import hidden from '../kit/hidden.module.css';
import { planNameForTitle } from '../plans/planNames.ts';
import { useOpenPlanPage } from '../routes/pages.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import { DuplicatePlan } from './DuplicatePlan.tsx';
import { ExamplePreviewBanner } from './ExampleBanner.tsx';
import { KpiBar } from './KpiBar.tsx';
import { PlanName } from './PlanName.tsx';
import { PrivacyProvider } from './privacy.tsx';
import { PlanRepairNotice } from './RepairNotice.tsx';
import { SaveIndicator } from './SaveIndicator.tsx';
import { SectionRail } from './SectionRail.tsx';
import styles from './WorkspaceInner.module.css';

/** The frame around every section of an open plan. */
export function WorkspaceInner() {
  const { plan } = usePlan();
  const { homeLabel } = usePlannerEdition();
  const workspace = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLElement>(null);
  const { pathname } = useLocation();
  const section = useOpenPlanPage()?.title ?? null;
  useWorkspaceTitle(section, plan.name);
  useSectionStart(content, pathname);
  return (
    <PrivacyProvider>
      <div ref={workspace} className={styles['workspace']}>
        <div className={styles['notices']}>
          <ExamplePreviewBanner />
          <PlanRepairNotice />
        </div>
        <header className={styles['head']}>
          <div className={styles['title']}>
            <nav aria-label="Breadcrumb">
              <Link to="/">{homeLabel}</Link> / <span aria-current="page">{plan.name}</span>
            </nav>
            <PlanName key={plan.id} />
          </div>
          <SaveIndicator workspace={workspace} />
          <DuplicatePlan />
        </header>
        <KpiBar />
        <a className={styles['skip']} href="#plan-content">
          Skip section navigation
        </a>
        <div className={styles['columns']}>
          <SectionRail />
          <main ref={content} id="plan-content" className={styles['content']} tabIndex={-1}>
            <h1 className={hidden['hidden']}>
              {section === null ? plan.name : `${section}: ${plan.name}`}
            </h1>
            <Outlet />
          </main>
        </div>
      </div>
    </PrivacyProvider>
  );
}

/** Whoever has scrolled down in one section begins the next at its top. */
function useSectionStart(content: RefObject<HTMLElement | null>, pathname: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address is another section
  useLayoutEffect(() => {
    const before = scrollY;
    content.current?.scrollIntoView();
    // Upwards only: what stands above the section stays in sight for whoever has not scrolled.
    if (scrollY > before) scrollTo(0, before);
  }, [content, pathname]);
}

function useWorkspaceTitle(section: string | null, planName: string): void {
  useEffect(() => {
    const name = planNameForTitle(planName);
    document.title = [section, name, 'Corvanta'].filter(Boolean).join(' · ');
  }, [section, planName]);
  useEffect(
    () => () => {
      document.title = 'Corvanta';
    },
    [],
  );
}
