/*
 * Renders the adviser's follow-ups, two compared rows, credit notes and folded details for a
 * baseline and a proposal while their figures may still be calculating. It keeps no state:
 * everything is derived from the props on each render, so a calculation that finishes fills in its
 * own parts and leaves the others waiting. A phase holds a null value until its result is there,
 * and the code here either passes that null on to helpers that accept it or leaves the part out.
 * One merged list of changed paths serves both the follow-ups and a fold at the end.
 */
import { AnnualLedgerComparison } from '#planner-ui/analysis/scenarios/detail/AnnualLedger.tsx';
import { MetricTable } from '#planner-ui/analysis/scenarios/detail/MetricTable.tsx';
import {
  ESTATE_METRICS,
  HEADLINE_METRICS,
  INCOME_METRICS,
  IRMAA_METRICS,
  metricRows,
  SPENDING_METRICS,
  WITHDRAWAL_METRICS,
} from '#planner-ui/analysis/scenarios/detail/metricRows.ts';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { displayChangedPath } from '../workspace/baselineTexts.ts';
import { ComparedTable } from './ComparedTable.tsx';
import type { CalculationPhase } from './calculationPhase.ts';
import { unpricedCreditNotes } from './capacityTexts.ts';
import { moneyLastsRow, rowIn, slackRow } from './comparedRows.ts';
import { buildMeetingActions, spendingPolicyLabel } from './comparisonSummaries.ts';
import type { MeetingSelection } from './meetingSelection.ts';
import styles from './PrivateFigures.module.css';
import type { MeetingData } from './readMeeting.ts';
import { marketModelLabel, type RiskRunView, riskBasisNote, riskPathCell } from './riskTexts.ts';
import type { MeetingPhases } from './useMeetingFigures.ts';

interface PrivateFiguresProps {
  readonly data: MeetingData;
  readonly selection: MeetingSelection;
  readonly phases: MeetingPhases;
  readonly riskView: RiskRunView;
}

/**
 * Details of the comparison for the adviser. What the client sees comes from
 * `clientPresentationPayload`, not from here.
 */
export function PrivateFigures({ data, selection, phases, riskView }: PrivateFiguresProps) {
  // Both plans come from the selection, so the notes and the spending policies below describe the
  // same pair of plans.
  const { card, baselinePlan: baseline, selectedPlan: proposal } = selection;
  const { comparison, capacity } = phases;
  const changedPaths = changedInputPaths(data, selection);
  // Runs on every render, also before any figure is known, so the two values passed here may be
  // null. The texts serve as React keys in the list below and therefore have to differ from one
  // another.
  const actions = buildMeetingActions(card, comparison.value, capacity.value, changedPaths);
  // Needs both plans besides the capacity, because the reasons in a note depend on each plan's
  // healthcare expenses. Without a capacity result there are no notes.
  const notes = capacity.value ? unpricedCreditNotes(capacity.value, { baseline, proposal }) : [];
  return (
    <section aria-labelledby="only-here" className={styles['private']}>
      <h3 id="only-here">Only in this window</h3>
      {data.structuralComparisonError && <p>{data.structuralComparisonError}</p>}
      <ul aria-label="Suggested follow-ups">
        {actions.map((action) => (
          <li key={action}>{action}</li>
        ))}
      </ul>
      <ComparedTable
        quiet
        label="Only in this window"
        rows={[
          rowIn(comparison, moneyLastsRow(comparison.value)),
          rowIn(capacity, slackRow(capacity.value)),
        ]}
      />
      {notes.map((note) => (
        <p key={note}>{note}</p>
      ))}
      <Fold title="What the figures rest on">
        <p>{riskBasisNote(riskView)}</p>
        <Facts
          items={[
            { term: 'Market paths', value: riskPathCell(riskView) },
            { term: 'Baseline markets', value: marketModelLabel(riskView.runs.baseline) },
            { term: 'Proposal markets', value: marketModelLabel(riskView.runs.proposal) },
            { term: 'Compared from', value: selection.startYear },
            { term: 'Baseline spending policy', value: spendingPolicyLabel(baseline) },
            { term: 'Proposal spending policy', value: spendingPolicyLabel(proposal) },
            { term: 'Comparison', value: sourceText(comparison) },
            { term: 'Spending capacity', value: sourceText(capacity) },
            { term: 'Success rates', value: sourceText(phases.risk) },
          ]}
        />
      </Fold>
      {changedPaths.length > 0 && (
        <Fold title={`Changed input paths (${changedPaths.length})`}>
          <ul>
            {changedPaths.map((path) => (
              <li key={path}>{displayChangedPath(path)}</li>
            ))}
          </ul>
        </Fold>
      )}
      <Fold isLate title="All compared figures">
        {comparison.value && <DrillDown comparison={comparison.value} />}
      </Fold>
    </section>
  );
}

function changedInputPaths({ proposalChangedPaths }: MeetingData, { card }: MeetingSelection) {
  // The two sources can name the same path. The set drops such repeats, which would otherwise give
  // duplicate React keys and raise the count in the fold's title. Spreading into a new array also
  // means that the sort leaves the arrays in the props as they are. With ['b', 'a'] and ['a', 'c']
  // the result is ['a', 'b', 'c'].
  return [...new Set([...proposalChangedPaths, ...card.operationPaths])].sort((a, b) =>
    a.localeCompare(b),
  );
}

/**
 * Accepts a phase of any value type, since it reads how the result was obtained and not the result
 * itself.
 */
function sourceText({ status, source, elapsedMs }: CalculationPhase<unknown>): string {
  // Covers idle, running and failed phases alike: without a current result there is no origin to
  // tell.
  if (status !== 'current') return '—';
  // The cache is tested first because a cached result has an elapsed time of 0 and would read as
  // "Worked out in 0.0 s". A computed result that took 2345 ms gives "Worked out in 2.3 s".
  return source === 'cache' ? 'From before' : `Worked out in ${(elapsedMs / 1000).toFixed(1)} s`;
}

/**
 * Excludes null, so DrillDown can destructure the result without checks. Its caller has to test
 * the value first.
 */
type Comparison = NonNullable<MeetingPhases['comparison']['value']>;

function DrillDown({ comparison }: { readonly comparison: Comparison }) {
  const { headline, spending, income, withdrawals, irmaa, estate, annual } = comparison;
  // Tells the sign convention of the metric tables: a positive difference means that the proposal
  // has the higher figure.
  const basis = 'nominal dollars; proposal minus baseline';
  return (
    <>
      <MetricTable
        caption="Headline and spending"
        basis={basis}
        rows={[
          ...metricRows(HEADLINE_METRICS, headline),
          ...metricRows(SPENDING_METRICS, spending),
        ]}
      />
      <MetricTable
        caption="Lifetime income"
        basis={basis}
        rows={metricRows(INCOME_METRICS, income)}
      />
      <MetricTable
        caption="Lifetime withdrawals"
        basis={basis}
        rows={metricRows(WITHDRAWAL_METRICS, withdrawals)}
      />
      <MetricTable
        caption="Medicare surcharge and estate"
        basis={basis}
        rows={[...metricRows(IRMAA_METRICS, irmaa), ...metricRows(ESTATE_METRICS, estate)]}
      />
      <AnnualLedgerComparison annual={annual} />
    </>
  );
}
