import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { CaptureRecordFlow } from './CaptureRecordFlow.tsx';
import { PlanRecordsScreen } from './PlanRecordsScreen.tsx';
import { PlanRecordViewer } from './PlanRecordViewer.tsx';
import { useRecordLists } from './useRecordLists.ts';

/**
 * The page for plan records: the list of all, the record in the address, or the form for a new one.
 */
export function RecordsPage({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { recordId } = useParams();
  // The `key` makes each screen read the lists anew.
  return desktop && <RecordsRoute key={recordId ?? ''} desktop={desktop} recordId={recordId} />;
}

interface RecordsRouteProps {
  readonly desktop: NonNullable<SitePageProps['desktop']>;
  readonly recordId: string | undefined;
}

function RecordsRoute({ desktop, recordId }: RecordsRouteProps) {
  const lists = useRecordLists(desktop.adviser);
  if (recordId === undefined) return <PlanRecordsScreen lists={lists} />;
  if (recordId === 'new') return <CaptureRecordFlow lists={lists} adviser={desktop.adviser} />;
  return <PlanRecordViewer recordId={recordId} lists={lists} />;
}
