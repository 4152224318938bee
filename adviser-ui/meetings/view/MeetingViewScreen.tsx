import { Link, useParams, useSearchParams } from 'react-router';
import { Card } from '#planner-ui/kit/Card.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { LOADING, MeetingTable } from './MeetingTable.tsx';
import type { MeetingRunners } from './meetingFigures.ts';
import { runMeetingComparison, runMeetingRisk, runMeetingSpending } from './meetingRunners.ts';
import { useMeetingData } from './useMeetingData.ts';

interface MeetingViewScreenProps extends Pick<SitePageProps, 'desktop'> {
  readonly runners?: MeetingRunners;
  readonly now?: () => Date;
}

/**
 * The page for meetings with clients. It compares the baseline that they agreed on with a proposal
 * and its variations, and records what they decide.
 */
export function MeetingViewScreen({
  desktop,
  runners = PLANNER_RUNNERS,
  now = clock,
}: MeetingViewScreenProps) {
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Meeting view">
        <Meeting desktop={desktop} runners={runners} now={now} />
      </AsksWhoIsWorking>
    )
  );
}

const PLANNER_RUNNERS: MeetingRunners = {
  comparison: runMeetingComparison,
  spending: runMeetingSpending,
  risk: runMeetingRisk,
};

const clock = () => new Date();

interface MeetingProps extends Required<Omit<MeetingViewScreenProps, 'desktop'>> {
  readonly desktop: DesktopApi;
}

function Meeting({ desktop: { library, presentation }, runners, now }: MeetingProps) {
  const { planId = '' } = useParams();
  const [query] = useSearchParams();
  const meeting = useMeetingData(library, planId, query.get('baseline'));
  const { isLoading, read } = meeting;
  // While another household is read, nothing of the last one may stay, neither here nor on the
  // client's display.
  const isOfHousehold = read?.ok && read.data.planOptions.some(({ id }) => id === planId);
  if (isOfHousehold) {
    return (
      <MeetingTable
        key={read.data.client.id}
        library={library}
        presentation={presentation}
        planId={planId}
        read={read}
        meeting={meeting}
        runners={runners}
        now={now}
      />
    );
  }
  return (
    <Workbench left="rows" above={<PlanLine planId={planId || null} />}>
      <Pane
        label="Meeting"
        head={
          <>
            {!isLoading && (
              <Link to={planId === '' ? '/' : `/meeting/${planId}`}>← Meeting records</Link>
            )}
            <h1>Meeting view</h1>
          </>
        }
      >
        {isLoading ? (
          <p role="status">{LOADING}</p>
        ) : (
          <Card title="Meeting view unavailable">
            <p>{read && !read.ok ? read.error : 'The selected comparison could not be loaded.'}</p>
          </Card>
        )}
      </Pane>
    </Workbench>
  );
}
