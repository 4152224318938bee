import { useParams } from 'react-router';
import { recallRate } from '#planner-ui/headline/keptRate.ts';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { usePlanStore } from '#planner-ui/plans/PlanStoreProvider.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useReadFor } from '../library/useReadFor.ts';
import { PacketWorkbench } from './PacketWorkbench.tsx';
import { readPacket } from './readPacket.ts';

/**
 * The page for a plan's packet: a report with the firm's letterhead that the household takes home.
 */
export function PacketScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { planId = '' } = useParams();
  return desktop && <PacketOfPlan planId={planId} desktop={desktop} />;
}

interface PacketOfPlanProps {
  readonly planId: string;
  readonly desktop: DesktopApi;
}

function PacketOfPlan({ planId, desktop }: PacketOfPlanProps) {
  const store = usePlanStore();
  const packet = useReadFor(planId, async (id) => {
    const read = await readPacket(desktop.library, id);
    if (read.ok) await recallRate(read.plan, store);
    return read;
  });
  if (packet?.ok) return <PacketWorkbench packet={packet} desktop={desktop} />;
  return (
    <Workbench left="sheet" above={<PlanLine planId={planId} />}>
      <Pane label="Packet" head={<h1>Client packet</h1>}>
        {packet && <EmptyState>{packet.error}</EmptyState>}
      </Pane>
    </Workbench>
  );
}
