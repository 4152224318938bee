import { type ReactNode, Suspense } from 'react';
import { Navigate, Outlet, Route, Routes, useParams } from 'react-router';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { PlanProvider } from '../workspace/PlanProvider.tsx';
import { WorkspaceInner } from '../workspace/WorkspaceInner.tsx';
import styles from './PlanRoutes.module.css';
import { ANALYSIS_PAGES, EDITOR_SECTIONS } from './planScreens.ts';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';
import { RouteFallback } from './RouteFallback.tsx';
import { WorkspaceNotFound } from './WorkspaceNotFound.tsx';

/** What is shown at each address of a plan, below "/plan/". */
export function PlanRoutes() {
  return (
    <Routes>
      <Route path=":planId" element={<PlanWorkspace />}>
        <Route index element={<Navigate to="household" replace />} />
        <Route
          element={
            <EditableFieldset>
              <Outlet />
            </EditableFieldset>
          }
        >
          {Object.entries(EDITOR_SECTIONS).map(([section, Section]) => (
            <Route key={section} path={section} element={<Section />} />
          ))}
        </Route>
        {Object.entries(ANALYSIS_PAGES).map(([section, Page]) => (
          <Route
            key={section}
            path={section}
            element={
              <RouteErrorBoundary key={section}>
                <Suspense fallback={<RouteFallback />}>
                  <Page />
                </Suspense>
              </RouteErrorBoundary>
            }
          />
        ))}
        <Route path="*" element={<WorkspaceNotFound />} />
      </Route>
    </Routes>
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
