/*
 * Reads the discovery data for the plan in the address and hands it to the workbench once that
 * succeeds. Until then a plain pane stands in its place, which shows the error text if the read
 * fails. The outer component waits for `desktop` and puts the question of who is working around
 * the page; the inner one owns the result of the read.
 */
import { useEffect, useState } from 'react';
import { useParams } from 'react-router';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { AsksWhoIsWorking } from '../shell/AsksWhoIsWorking.tsx';
import { DiscoveryWorkbench } from './DiscoveryWorkbench.tsx';
import { readDiscovery } from './readDiscovery.ts';

/**
 * The page on which advisers note what they know about a household, and what they still have to
 * ask.
 */
export function HouseholdMapDiscoveryScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  // Without a plan in the address this is empty, which `readDiscovery` answers with "No plan was
  // selected."
  const { planId = '' } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Household discovery">
        <DiscoveryOfPlan key={planId} planId={planId} library={desktop.library} />
      </AsksWhoIsWorking>
    )
  );
}

interface DiscoveryOfPlanProps {
  readonly planId: string;
  readonly library: LibraryApi;
}

/**
 * The caller uses the plan id as `key`, so another plan mounts a new component with `read` back at
 * null. Without it, the previous household would stay on screen until the new read ends.
 */
function DiscoveryOfPlan({ planId, library }: DiscoveryOfPlanProps) {
  const [read, setRead] = useState<Awaited<ReturnType<typeof readDiscovery>> | null>(null);
  useEffect(() => {
    // Cleared on unmount and when the inputs change, so that a slow, outdated read cannot
    // overwrite a newer one.
    let isWanted = true;
    readDiscovery(library, planId).then((discovery) => {
      if (isWanted) setRead(discovery);
    });
    return () => {
      isWanted = false;
    };
  }, [library, planId]);
  if (read?.ok) return <DiscoveryWorkbench discovery={read} library={library} />;
  return (
    <Workbench left="sheet" above={<PlanLine planId={planId} />}>
      <Pane label="Household" head={<h1>Household discovery</h1>}>
        {read && <EmptyState>{read.error}</EmptyState>}
      </Pane>
    </Workbench>
  );
}
