import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { IntakeQueueScreen } from './IntakeQueueScreen.tsx';
import { IntakeReviewScreen } from './IntakeReviewScreen.tsx';

/** The page for client intakes: the list of all, or the intake in the address. */
export function IntakeScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { sessionId } = useParams();
  if (!desktop) return null;
  return sessionId === undefined ? (
    <IntakeQueueScreen desktop={desktop} />
  ) : (
    <IntakeReviewScreen key={sessionId} sessionId={sessionId} desktop={desktop} />
  );
}
