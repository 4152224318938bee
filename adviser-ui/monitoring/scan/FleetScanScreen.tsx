import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { FinishedScanDialog } from './FinishedScanDialog.tsx';
import { useFleetScanRun } from './fleetScanRun.ts';
import { NewScanView } from './NewScanView.tsx';
import { ScanSessionView } from './ScanSessionView.tsx';

/** Shows one scan, or the choice of households for a new one. */
export function FleetScanScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { sessionId } = useParams();
  const run = useFleetScanRun();
  if (!desktop) return null;
  const isNews = run?.isNews && (sessionId ?? run.session.id) === run.session.id;
  return (
    <>
      {sessionId === undefined ? (
        <NewScanView desktop={desktop} />
      ) : (
        <ScanSessionView key={sessionId} sessionId={sessionId} desktop={desktop} />
      )}
      {isNews && <FinishedScanDialog session={run.session} />}
    </>
  );
}
