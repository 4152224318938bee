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

/** Whoever enters a plan goes from section to section, and should wait for none. */
function useEditorAhead(): void {
  const pages = usePages().plan;
  useEffect(() => {
    for (const { kind, load } of pages) {
      // Where it fails, the page says so itself once it is opened.
      if (kind === 'editor') load().catch(() => {});
    }
  }, [pages]);
}

/**
 * With a key of its own, so that what one page failed at does not stand in place of the next. And new
 * for each plan, or what was half typed into one would stand in the fields of another.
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

/** Holds all controls of a section, so that none takes an edit while the plan may not be changed. */
export function EditableFieldset({ children }: { readonly children: ReactNode }) {
  return (
    <fieldset className={styles['editable']} disabled={useWorkspaceReadOnly()}>
      {children}
    </fieldset>
  );
}
