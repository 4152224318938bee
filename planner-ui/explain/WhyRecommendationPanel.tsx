import { Link } from 'react-router';
import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { DataTable } from '../kit/DataTable.tsx';
import { Fold } from '../kit/Fold.tsx';
import { Signed } from '../kit/Toned.tsx';
import { acaVetoExplanation } from './acaTexts.ts';
import {
  type Alternative,
  alternativesConsidered,
  isRankedByEstate,
  marginOverRunnerUp,
} from './alternativesConsidered.ts';
import { retirementActionReadinessVetoExplanation } from './promotionTexts.ts';

interface WhyRecommendationPanelProps {
  readonly tournament: TrimmedTournament;
  readonly objectiveLabel: string;
}

/** Shows what the optimizer compared, and how it came to its recommendation. */
export function WhyRecommendationPanel({
  tournament,
  objectiveLabel,
}: WhyRecommendationPanelProps) {
  const {
    acaActionabilityVeto: acaVeto,
    retirementActionReadinessVeto: veto,
    retirementActionPromotion,
  } = tournament;
  return (
    <Fold title="Why this recommendation?">
      <p>
        Every candidate below was re-run through your full year-by-year projection and ranked by{' '}
        <strong>{objectiveLabel}</strong>
        {!isRankedByEstate(tournament) &&
          ' (the estate deltas shown are context, not the ranking metric)'}
        . <Verdict {...tournament} />
      </p>
      {acaVeto && (
        <p>
          <strong>Why nothing qualified.</strong> {acaVetoExplanation(acaVeto)}
        </p>
      )}
      {veto && (
        <p>
          <strong>Why the calculated winner was withheld.</strong>{' '}
          {retirementActionReadinessVetoExplanation(veto, retirementActionPromotion)}
        </p>
      )}
      <AlternativesTable rows={alternativesConsidered(tournament)} />
      <p>
        Deltas are versus your current plan, measured on the full projection (heir tax on pre-tax
        balances included). Candidates that shorten how long the money lasts, or lower what you
        spend or give, are rejected regardless of estate gain. The solver's own schedule competes
        too; it only supplies the recommendation when nothing simpler beats it (and appears above
        when it wins). See <Link to="/how-tested">how Corvanta is tested</Link> for the tests behind
        this pipeline.
      </p>
    </Fold>
  );
}

function Verdict(tournament: TrimmedTournament) {
  const { winnerSource, marginOverMilpDollars, searchRefined, searchSimulations } = tournament;
  if (tournament.retirementActionReadinessVeto) {
    return (
      <strong>
        A calculated winner cleared the selected objective but was withheld pending account
        allocation.
      </strong>
    );
  }
  if (winnerSource === 'none') {
    return (
      <>
        <strong>None cleared the recommendation threshold</strong>, so no schedule is recommended.
        The table shows what was considered and why nothing won.
      </>
    );
  }
  const margin = marginOverRunnerUp(tournament);
  return (
    <>
      No candidate is recommended off the solver's simplified model alone. The winner is{' '}
      <strong>{winnerPhrase(tournament)}</strong>
      {margin !== null && (
        <>
          , ahead of the next-best eligible alternative by <strong>{fmtMoney(margin)}</strong> of
          projected after-tax estate
        </>
      )}
      {winnerSource === 'candidate' &&
        marginOverMilpDollars > 0 &&
        `, and it beat the solver's own schedule by ${fmtMoney(marginOverMilpDollars)}`}
      .
      {searchRefined &&
        ` A bounded local search (${searchSimulations} extra full-projection runs) then fine-tuned the winning schedule's per-year amounts.`}
    </>
  );
}

const winnerPhrase = ({ winnerSource, winnerLabel }: TrimmedTournament): string =>
  winnerSource === 'milp' ? "the solver's schedule" : (winnerLabel ?? 'the recommendation');

function AlternativesTable({ rows }: { readonly rows: readonly Alternative[] }) {
  return (
    <DataTable
      grow
      label="Alternatives considered"
      columns={[
        {
          title: 'Alternative considered',
          isText: true,
          cell: ({ label, isWinner, notes }) => (
            <>
              {label}
              {isWinner && <strong> (winner)</strong>}
              {notes.map((note) => ` (${note})`)}
            </>
          ),
        },
        {
          title: 'Conversions executed',
          cell: ({ figures }) => (figures ? fmtMoneyCompact(figures.executedConversionTotal) : '—'),
        },
        {
          title: 'After-tax estate',
          cell: ({ figures }) => signedMoney(figures?.afterTaxEstateDelta, 'more'),
        },
        {
          title: 'Lifetime tax',
          cell: ({ figures }) => signedMoney(figures?.lifetimeTaxDelta, 'less'),
        },
        {
          title: 'Money lasts',
          cell: ({ figures }) => (figures ? yearsChanged(figures.moneyLastsYearsDelta) : '—'),
        },
      ]}
      rows={rows}
      rowKey={({ id }) => id}
      isMarked={({ isWinner }) => isWinner}
    />
  );
}

function signedMoney(delta: number | undefined, better: 'more' | 'less') {
  if (delta === undefined) return '±$0';
  return (
    <Signed value={delta} better={better}>
      {delta < 0 ? '−' : '+'}
      {fmtMoney(Math.abs(delta))}
    </Signed>
  );
}

function yearsChanged(years: number): string {
  if (years === 0) return 'unchanged';
  return `${years > 0 ? '+' : ''}${years} yr`;
}
