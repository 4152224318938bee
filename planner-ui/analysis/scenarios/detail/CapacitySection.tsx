import {
  compareScenarioSpendingCapacityResults,
  type SpendingCapacityComparison,
} from '#engine/compare/spendingCapacity.ts';
import { diagnosticsWithoutUnpricedCreditSentence } from '#engine/decisions/spendingSolverDiagnostics.ts';
import type { Plan } from '#engine/model/plan.ts';
import { unpricedCreditSpendingNote } from '../../../explain/unpricedCreditTexts.ts';
import { Button } from '../../../kit/Button.tsx';
import { CardPart, CardText } from '../../../kit/Card.tsx';
import { DataTable } from '../../../kit/DataTable.tsx';
import { startYearDollarsWord } from '../../../planFields/startYearWords.ts';
import { QuestionStatus } from '../../../plannerWorker/QuestionStatus.tsx';
import { runSpendingSolve } from '../../../plannerWorker/spendingClient.ts';
import { useAnswer } from '../../../plannerWorker/useAnswer.ts';
import { MetricTable } from './MetricTable.tsx';

const NOT_CALCULATED =
  'Not calculated. This runs two full year-by-year solves in the background and reports whether each answer converged, is only a feasible lower bound, or is unavailable.';

export interface CapacitySectionProps {
  readonly plan: Plan;
  readonly proposal: Plan;
  readonly startYear: number;
}

/** Calculates on request how much each of the two plans lets the household spend. */
export function CapacitySection({ plan, proposal, startYear }: CapacitySectionProps) {
  const question = useAnswer({
    inputs: [plan, proposal, startYear],
    ask: async ({ signal }) => {
      const [baseline, changed] = await Promise.all([
        runSpendingSolve({ plan, startYear }, signal),
        runSpendingSolve({ plan: proposal, startYear }, signal),
      ]);
      return compareScenarioSpendingCapacityResults(baseline, changed);
    },
  });
  const { answer, isOutdated, isRunning, run } = question;
  const capacity = isOutdated || isRunning ? null : answer;
  const dollars = `${startYearDollarsWord(plan)} dollars`;
  return (
    <CardPart title="Sustainable spending capacity">
      <CardText notes={capacity ? [] : [NOT_CALCULATED]}>
        The most base spending a year, in {dollars}, that lasts on the full year-by-year projection,
        rounded down to the nearest $100. The slack is measured from that amount, so current
        spending may hold with a slack just below zero.
      </CardText>
      <Button working="Calculating…" isWorking={isRunning} onClick={run}>
        {capacity ? 'Recalculate' : 'Calculate capacity'}
      </Button>
      <QuestionStatus
        question={question}
        doing="Trying amounts on both plans…"
        done="The sustainable spending of both plans is calculated."
      />
      {capacity && (
        <>
          <MetricTable
            caption="Sustainable spending capacity"
            basis={`${dollars}; proposal minus baseline`}
            rows={[
              { label: 'Solved annual base spending', compared: capacity.maxBaseAnnual },
              { label: 'Slack vs. current base spending', compared: capacity.spendingSlack },
            ]}
          />
          <SolveStatus capacity={capacity} />
          <Diagnostics texts={diagnosticsOf(capacity, plan, proposal)} />
        </>
      )}
    </CardPart>
  );
}

function SolveStatus({ capacity }: { readonly capacity: SpendingCapacityComparison }) {
  const { maxBaseAnnual } = capacity;
  return (
    <DataTable
      grow
      label="Capacity solve status"
      columns={[
        { title: 'Plan', cell: ({ plan }) => plan },
        { title: 'Status', isText: true, cell: ({ status }) => status },
        { title: 'Simulations', cell: ({ simulations }) => simulations },
        {
          title: 'Limiting constraint',
          isText: true,
          cell: ({ limit }) => limit ?? 'Not identified',
        },
        { title: 'Current base spending', isText: true, cell: ({ verdict }) => verdict },
      ]}
      rows={[
        {
          plan: 'Baseline',
          status: spendingCapacityStatus(maxBaseAnnual.baseline, capacity.baselineConverged),
          simulations: capacity.baselineSimulationCount,
          limit: capacity.baselineLimitingConstraint,
          verdict: currentBaseVerdict(capacity.baselineSustainsCurrentBase),
        },
        {
          plan: 'Proposal',
          status: spendingCapacityStatus(maxBaseAnnual.proposal, capacity.proposalConverged),
          simulations: capacity.proposalSimulationCount,
          limit: capacity.proposalLimitingConstraint,
          verdict: currentBaseVerdict(capacity.proposalSustainsCurrentBase),
        },
      ]}
      rowKey={({ plan }) => plan}
    />
  );
}

function spendingCapacityStatus(maximum: number | null, hasConverged: boolean): string {
  if (maximum === null) return 'Unavailable';
  return hasConverged ? 'Converged maximum' : 'Feasible lower bound';
}

function currentBaseVerdict(sustains: boolean | null): string {
  if (sustains === null) return 'Not judged';
  return sustains ? 'Sustained' : 'Not sustained';
}

function Diagnostics({ texts }: { readonly texts: readonly string[] }) {
  return (
    texts.length > 0 && (
      <ul>
        {texts.map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    )
  );
}

/**
 * The solver's remarks about each plan. The one about the premium tax credit appears only once if
 * it is the same for both.
 */
function diagnosticsOf(capacity: SpendingCapacityComparison, plan: Plan, proposal: Plan): string[] {
  const baselineNote = unpricedCreditSpendingNote(
    {
      acaGrossPremiumYears: capacity.baselineAcaGrossPremiumYears,
      acaGrossPremiumReasons: capacity.baselineAcaGrossPremiumReasons,
      acaGrossPremiumDirection: capacity.baselineAcaGrossPremiumDirection,
    },
    capacity.maxBaseAnnual.baseline !== null,
    plan.expenses.healthcare,
  );
  const proposalNote = unpricedCreditSpendingNote(
    {
      acaGrossPremiumYears: capacity.proposalAcaGrossPremiumYears,
      acaGrossPremiumReasons: capacity.proposalAcaGrossPremiumReasons,
      acaGrossPremiumDirection: capacity.proposalAcaGrossPremiumDirection,
    },
    capacity.maxBaseAnnual.proposal !== null,
    proposal.expenses.healthcare,
  );
  const of = (side: string, texts: readonly (string | null)[]) =>
    texts.flatMap((text) => (text === null ? [] : `${side}: ${text}`));
  const { baselineDiagnostics, proposalDiagnostics } = capacity;
  return [
    ...of('Baseline', diagnosticsWithoutUnpricedCreditSentence(baselineDiagnostics)),
    ...of('Proposal', diagnosticsWithoutUnpricedCreditSentence(proposalDiagnostics)),
    ...(baselineNote === proposalNote
      ? of('Baseline and proposal', [baselineNote])
      : [...of('Baseline', [baselineNote]), ...of('Proposal', [proposalNote])]),
  ];
}
