import { type ReactNode, useEffect } from 'react';
import { Navigate, Route, Routes, useParams } from 'react-router';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { NotFoundScreen } from '../shell/NotFoundScreen.tsx';
import { PlanProvider } from '../workspace/PlanProvider.tsx';
import { WorkspaceInner } from '../workspace/WorkspaceInner.tsx';
import styles from './PlanRoutes.module.css';
import { usePages } from './pages.tsx';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';
import { WorkspaceNotFound } from './WorkspaceNotFound.tsx';

/** What is shown at each address of a plan, below "/plan/". */
export function PlanRoutes() {
  const pages = usePages().plan;
  useEditorAhead();
  return (
    <Routes>
      <Route path=":planId" element={<PlanWorkspace />}>
        <Route index element={<Navigate to="household" replace />} />
        {pages
          .filter(({ kind }) => kind !== 'sheet')
          .map(({ address, kind, Screen }) => (
            <Route
              key={address}
              path={address}
              element={
                <WorkspacePage key={address}>
                  {kind === 'editor' ? (
                    <EditableFieldset>
                      <Screen />
                    </EditableFieldset>
                  ) : (
                    <Screen />
                  )}
                </WorkspacePage>
              }
            />
          ))}
        <Route path="*" element={<WorkspaceNotFound />} />
      </Route>
      {pages
        .filter(({ kind }) => kind === 'sheet')
        .map(({ address, Screen }) => (
          <Route
            key={address}
            path={`:planId/${address}`}
            element={
              <RouteErrorBoundary key={address}>
                <Screen />
              </RouteErrorBoundary>
            }
          />
        ))}
      <Route path="*" element={<NotFoundScreen />} />
    </Routes>
  );
}

/**
 * Loads all sections in which the plan is entered, because people go from one to the next and
 * should not have to wait.
 */
function useEditorAhead(): void {
  const pages = usePages().plan;
  useEffect(() => {
    for (const { kind, load } of pages) {
      // If this fails, the page is loaded again when it is opened, and can then show an error.
      if (kind === 'editor') load().catch(() => {});
    }
  }, [pages]);
}

/**
 * A page with an error boundary of its own, so that the error of one page does not appear on the
 * next. It is also created anew for each plan: otherwise text typed for one plan would stay in the
 * fields of another.
 */
function WorkspacePage({ children }: { readonly children: ReactNode }) {
  const { plan } = usePlan();
  return <RouteErrorBoundary key={plan.id}>{children}</RouteErrorBoundary>;
}

function PlanWorkspace() {
  const { planId = '' } = useParams();
  return (
    <PlanProvider planId={planId}>
      <WorkspaceInner />
    </PlanProvider>
  );
}

/**
 * Holds all controls of a section, so that none takes an edit while the plan may not be changed.
 */
export function EditableFieldset({ children }: { readonly children: ReactNode }) {
  return (
    <fieldset className={styles['editable']} disabled={useWorkspaceReadOnly()}>
      {children}
    </fieldset>
  );
}
