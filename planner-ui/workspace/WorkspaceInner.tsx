import { useEffect, useRef } from 'react';
import { Link, Outlet, useLocation, useNavigate } from 'react-router';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { sectionTitleOf } from '../editor/fields/sectionTitles.ts';
import { usePlan } from '../form/planContext.ts';
import { Button } from '../kit/Button.tsx';
import hidden from '../kit/hidden.module.css';
import { usePlanStore, useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import {
  duplicateNameDefault,
  duplicateNameFor,
  PLAN_NAME_MAX_LENGTH,
  planNameForTitle,
} from '../plans/planNames.ts';
import { duplicatePlanVia } from '../plans/planStore.ts';
import { usePlannerEdition } from '../shell/edition.tsx';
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
  const section = sectionTitleOf(useLocation().pathname.split('/').slice(3).join('/'));
  useWorkspaceTitle(section, plan.name);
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
          <main id="plan-content" className={styles['content']} tabIndex={-1}>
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

function DuplicatePlan() {
  const { plan, discardPendingSave } = usePlan();
  const store = usePlanStore();
  const isReadOnly = useWorkspaceReadOnly();
  const navigate = useNavigate();
  const { prompt, alert, dialogs } = useDialogs();
  if (isReadOnly) return null;

  const duplicate = async () => {
    const entered = await prompt({
      title: 'Duplicate plan',
      label: 'Name for the duplicated plan',
      defaultValue: duplicateNameDefault(plan.name),
      maxLength: PLAN_NAME_MAX_LENGTH,
      confirmLabel: 'Duplicate',
    });
    if (entered === null) return;
    // What was changed in an example goes with the copy, and not into the example.
    if (plan.origin === 'example') discardPendingSave();
    const name = duplicateNameFor(entered, plan.name);
    const copy = await duplicatePlanVia(store, plan.id, { name, source: plan });
    if (copy.ok) {
      navigate(`/plan/${copy.plan.id}/results`);
      return;
    }
    const body = `Could not duplicate this plan: ${copy.issues.join('; ')}`;
    await alert({ title: 'Duplicate plan', body });
  };
  return (
    <>
      <Button onClick={duplicate}>Duplicate plan</Button>
      {dialogs}
    </>
  );
}
