import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { Navigate, Route, Routes, useParams } from 'react-router';
import { AccountsSection } from '../editor/accounts/AccountsSection.tsx';
import { AssumptionsSection } from '../editor/assumptions/AssumptionsSection.tsx';
import { HouseholdSection } from '../editor/household/HouseholdSection.tsx';
import { IncomeSection } from '../editor/income/IncomeSection.tsx';
import { IncomeFloorSection } from '../editor/income-floor/IncomeFloorSection.tsx';
import { InsuranceSection } from '../editor/insurance/InsuranceSection.tsx';
import { SocialSecuritySection } from '../editor/social-security/SocialSecuritySection.tsx';
import { SpendingSection } from '../editor/spending/SpendingSection.tsx';
import { StrategySection } from '../editor/strategy/StrategySection.tsx';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { NotFoundScreen } from '../shell/NotFoundScreen.tsx';
import { PlanProvider } from '../workspace/PlanProvider.tsx';
import { WorkspaceInner } from '../workspace/WorkspaceInner.tsx';
import styles from './PlanRoutes.module.css';
import type { ANALYSIS_PAGES, EDITOR_SECTIONS } from './planScreens.ts';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';
import { RouteFallback } from './RouteFallback.tsx';
import { WorkspaceNotFound } from './WorkspaceNotFound.tsx';

// They load with the workspace, so that going from one to the next is quick.
const EDITOR_SCREENS: Readonly<Record<(typeof EDITOR_SECTIONS)[number], ComponentType>> = {
  household: HouseholdSection,
  'social-security': SocialSecuritySection,
  accounts: AccountsSection,
  insurance: InsuranceSection,
  income: IncomeSection,
  'income-floor': IncomeFloorSection,
  spending: SpendingSection,
  strategy: StrategySection,
  assumptions: AssumptionsSection,
};

// Each loads when it is first shown.
const ANALYSIS_SCREENS: Readonly<Record<(typeof ANALYSIS_PAGES)[number], ComponentType>> = {
  results: lazy(async () => ({
    default: (await import('../results/ResultsPage.tsx')).ResultsPage,
  })),
};

/** What is shown at each address of a plan, below "/plan/". */
export function PlanRoutes() {
  return (
    <Routes>
      <Route path=":planId" element={<PlanWorkspace />}>
        <Route index element={<Navigate to="household" replace />} />
        {Object.entries(EDITOR_SCREENS).map(([section, Section]) => (
          <Route
            key={section}
            path={section}
            element={
              <PlanPage key={section}>
                <EditableFieldset>
                  <Section />
                </EditableFieldset>
              </PlanPage>
            }
          />
        ))}
        {Object.entries(ANALYSIS_SCREENS).map(([section, Page]) => (
          <Route
            key={section}
            path={section}
            element={
              <PlanPage key={section}>
                <Page />
              </PlanPage>
            }
          />
        ))}
        <Route path="*" element={<WorkspaceNotFound />} />
      </Route>
      <Route path="*" element={<NotFoundScreen />} />
    </Routes>
  );
}

/**
 * With a key of its own, so that what one page failed at does not stand in place of the next. And new
 * for each plan, or what was half typed into one would stand in the fields of another.
 */
function PlanPage({ children }: { readonly children: ReactNode }) {
  const { plan } = usePlan();
  return (
    <RouteErrorBoundary key={plan.id}>
      <Suspense fallback={<RouteFallback />}>{children}</Suspense>
    </RouteErrorBoundary>
  );
}

function PlanWorkspace() {
  const { planId = '' } = useParams();
  return (
    <PlanProvider planId={planId}>
      <WorkspaceInner />
    </PlanProvider>
  );
}

/** Holds all controls of a section, so that none takes an edit while the plan may not be changed. */
export function EditableFieldset({ children }: { readonly children: ReactNode }) {
  return (
    <fieldset className={styles['editable']} disabled={useWorkspaceReadOnly()}>
      {children}
    </fieldset>
  );
}
