/*
 * Takes a plan or a client from the address, has the household read by `useScenarioWorkspace`, and
 * hands the result to the workbench. The routes set one of the two parameters, and the other
 * becomes null. Without a desktop nothing is rendered.
 */
import { useParams } from 'react-router';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { HouseholdWorkbench } from './HouseholdWorkbench.tsx';
import type { WorkspaceSubject } from './readWorkspace.ts';
import { useScenarioWorkspace } from './useScenarioWorkspace.ts';

const TITLE = 'Meeting workspace';

/**
 * The page for locking and copying a household's baselines, and for opening meetings about them.
 */
export function ScenarioWorkspaceScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { planId = null, clientId = null } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title={TITLE}>
        <Workspace
          // Otherwise the household of the previous address would stay on the screen.
          key={`${planId}|${clientId}`}
          planId={planId}
          clientId={clientId}
          library={desktop.library}
        />
      </AsksWhoIsWorking>
    )
  );
}

interface WorkspaceProps extends WorkspaceSubject {
  readonly library: LibraryApi;
}

/**
 * A component of its own, because the key set by the screen must sit above the hook: another
 * address mounts it anew, with fresh state.
 */
function Workspace({ library, ...subject }: WorkspaceProps) {
  const workspace = useScenarioWorkspace(library, subject);
  const { read } = workspace;
  // Before the read has ended, `read` is empty and only the frame below is shown. If it failed,
  // the frame also tells the error.
  if (read?.ok) {
    return (
      <HouseholdWorkbench
        household={read}
        planId={subject.planId}
        workspace={workspace}
        library={library}
      />
    );
  }
  return (
    <Workbench left="rows" above={<PlanLine planId={subject.planId} />}>
      <Pane label="Locked baselines" head={<h1>{TITLE}</h1>}>
        {read && <EmptyState>{read.error}</EmptyState>}
      </Pane>
    </Workbench>
  );
}
