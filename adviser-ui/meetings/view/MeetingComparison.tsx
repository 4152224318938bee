import { Fold } from '#planner-ui/kit/Fold.tsx';
import { LiveStatus } from '#planner-ui/kit/LiveStatus.tsx';
import { Alert } from './Alert.tsx';
import { ComparedTable } from './ComparedTable.tsx';
import type { CalculationPhase } from './calculationPhase.ts';
import { capacityRow, headlineRows, riskRow, rowIn } from './comparedRows.ts';
import { meetingTimelineRows } from './comparisonSummaries.ts';
import { IncomeTable } from './IncomeTable.tsx';
import styles from './MeetingComparison.module.css';
import { PHASES } from './meetingFigures.ts';
import { phaseStatusLabel } from './meetingFormats.ts';
import type { MeetingMonteCarloRuns } from './meetingPaths.ts';
import type { RiskRunView } from './riskTexts.ts';
import type { MeetingPhases } from './useMeetingFigures.ts';

interface MeetingComparisonProps {
  /** The label of the chosen card, or a notice while other records are being read. */
  readonly title: string;
  readonly phases: MeetingPhases;
  readonly riskView: RiskRunView;
  readonly completedPaths: number;
}

/** The figures that the client may see. Their rows appear before the figures are calculated. */
export function MeetingComparison({
  title,
  phases,
  riskView,
  completedPaths,
}: MeetingComparisonProps) {
  const { comparison, capacity, risk } = phases;
  const errors = [...new Set(PHASES.flatMap((phase) => phases[phase].error ?? []))];
  return (
    <>
      <header className={styles['head']}>
        <h2>{title}</h2>
        <p>
          {PHASES.map((phase) => `${PHASE_NAMES[phase]} ${statusOf(phases[phase])}`).join(' · ')}
        </p>
      </header>
      <LiveStatus message={liveText(title, phases)} />
      {errors.length > 0 && (
        <Alert>
          {errors.map((error) => (
            <p key={error}>{error}</p>
          ))}
          <p>Choose another scenario and come back to try again.</p>
        </Alert>
      )}
      <ComparedTable
        label="Comparison"
        rows={[
          {
            ...rowIn(risk, riskRow(risk.value, riskView)),
            progress: risk.status === 'running' && (
              <progress
                aria-label="Market paths done"
                max={pathsOf(riskView.runs)}
                value={completedPaths}
              />
            ),
          },
          rowIn(capacity, capacityRow(capacity.value)),
          ...headlineRows(comparison.value).map((row) => rowIn(comparison, row)),
        ]}
      />
      <p className={styles['dollars']}>
        Spending capacity is the most that lasts if markets stay steady, in today’s dollars. The
        success rate is that of the planned spending. Totals and milestones are in each year’s own
        dollars.
      </p>
      <Fold title="Income milestones">
        {comparison.value && (
          <IncomeTable
            caption="Income milestones"
            rows={meetingTimelineRows(comparison.value.annual)}
          />
        )}
      </Fold>
    </>
  );
}

const PHASE_NAMES = { comparison: 'Comparison', capacity: 'Spending', risk: 'Success' };

const statusOf = (phase: CalculationPhase<unknown>): string =>
  phaseStatusLabel(phase).toLowerCase();

function liveText(title: string, phases: MeetingPhases): string {
  const isOf = (status: CalculationPhase<unknown>['status']) => (phase: keyof MeetingPhases) =>
    phases[phase].status === status;
  if (PHASES.every(isOf('current'))) return `All figures of “${title}” are current.`;
  if (PHASES.every(isOf('idle'))) return title;
  return PHASES.some(isOf('running')) ? `Working out “${title}”…` : '';
}

const pathsOf = ({ baseline, proposal }: MeetingMonteCarloRuns): number =>
  baseline.pathCount + proposal.pathCount;
