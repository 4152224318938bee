import type { ClaimAgeSweepRow } from '#engine/decisions/claimAgeSweep.ts';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { runMonteCarlo } from '../../plannerWorker/monteCarloClient.ts';
import { QuestionStatus } from '../../plannerWorker/QuestionStatus.tsx';
import { type QuestionRun, useAnswer } from '../../plannerWorker/useAnswer.ts';
import { useApplyClaims } from './applyClaims.ts';
import type { SweptPlan } from './claimSweep.ts';
import { planWithClaimAges } from './planWithClaimAges.ts';
import { type NameOf, wholeAges } from './sweepTexts.ts';

interface RobustnessCardProps {
  readonly swept: SweptPlan;
  readonly isOutdated: boolean;
  readonly personName: NameOf;
}

const COMPARED = 5;
const PATHS = 500;

/** Shows how often the money lasts with each of the best claim ages, in markets that vary. */
export function RobustnessCard({ swept, isOutdated, personName }: RobustnessCardProps) {
  const { sweep } = swept;
  // If the ages do equally well for the aim, those with the lowest unpaid expenses come first.
  const ranked =
    sweep.verdict === 'flat' ? sweep.ranked.toSorted((a, b) => a.unpaid - b.unpaid) : sweep.ranked;
  const rows = ranked.filter(({ eligible }) => eligible).slice(0, COMPARED);
  const question = useAnswer({
    inputs: [swept],
    ask: (run) => successRates(swept, rows, run),
  });
  const onApply = useApplyClaims(isOutdated ? null : swept.plan);
  const rates = question.isOutdated ? null : question.answer;
  const agesOf = ({ claimByPersonId }: ClaimAgeSweepRow) =>
    sweep.personIds.map((id) => claimByPersonId[id]).join(' / ');
  return (
    <Card
      title={`Do the best ${IN_WORDS[rows.length] ?? rows.length} hold up in varied markets?`}
      hint={`Each in the same ${PATHS} markets.`}
      action={
        <Button
          working="Checking…"
          isWorking={question.isRunning}
          disabled={isOutdated}
          onClick={question.run}
        >
          {rates ? 'Check again' : 'Check'}
        </Button>
      }
    >
      <DataTable
        label="The best claim ages in varied markets"
        grow
        columns={[
          {
            title: sweep.personIds.map(personName).join(' / '),
            isText: true,
            cell: (row) => `${agesOf(row)}${row.isCurrent ? ' (current)' : ''}`,
          },
          {
            title: 'Left to heirs',
            cell: ({ endingAfterTaxEstate }) => fmtMoneyCompact(endingAfterTaxEstate),
          },
          {
            title: 'Lifetime tax',
            cell: ({ lifetimeTaxesAndPenalties }) => fmtMoneyCompact(lifetimeTaxesAndPenalties),
          },
          {
            title: 'Money lasts in',
            cell: (row) => {
              const rate = rates?.get(row);
              return rate === undefined ? '—' : `${Math.round(rate * 100)}%`;
            },
          },
          {
            title: 'apply',
            isTitleHidden: true,
            cell: (row) => (
              <Button
                small
                disabled={row.isCurrent || onApply === null}
                aria-label={`Use ${agesOf(row)}`}
                onClick={() => onApply?.(wholeAges(row.claimByPersonId))}
              >
                Use
              </Button>
            ),
          },
        ]}
        rows={rows}
        rowKey={agesOf}
        isMarked={({ isCurrent }) => isCurrent}
      />
      <QuestionStatus
        question={question}
        doing={`Simulating ${PATHS} market paths for each…`}
        done="The best claim ages are checked in varied markets."
      />
    </Card>
  );
}

const IN_WORDS = ['none', 'one', 'two', 'three', 'four', 'five'];

async function successRates(
  { plan, startYear }: SweptPlan,
  rows: readonly ClaimAgeSweepRow[],
  { signal, onProgress }: QuestionRun,
): Promise<ReadonlyMap<ClaimAgeSweepRow, number>> {
  const rates = new Map<ClaimAgeSweepRow, number>();
  for (const row of rows) {
    const { successRate } = await runMonteCarlo(
      {
        plan: planWithClaimAges(plan, row.claimByPersonId),
        startYear,
        pathCount: PATHS,
        seed: DEFAULT_MONTE_CARLO_SEED,
        model: buildLognormalModelConfigForPlan(plan),
      },
      {
        signal,
        onProgress: (done, total) => onProgress((rates.size + done / total) / rows.length),
      },
    );
    rates.set(row, successRate);
  }
  return rates;
}
