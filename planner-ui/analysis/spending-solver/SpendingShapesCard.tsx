import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import { fmtMoney, fmtSignedMoney } from '#report-model/moneyFormats.ts';
import { Bar } from '../../kit/Bar.tsx';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import { QuestionStatus } from '../../plannerWorker/QuestionStatus.tsx';
import { runSpendingSolve } from '../../plannerWorker/spendingClient.ts';
import { type QuestionRun, useAnswer } from '../../plannerWorker/useAnswer.ts';
import {
  planWithSpendingShape,
  type SolvedShape,
  SPENDING_SHAPE_COMPARISON,
  type SpendingShapeRow,
  spendingShapeRows,
} from './spendingShapes.ts';

interface ShapeComparison {
  readonly rows: readonly SpendingShapeRow[];
  /** Years in which the premium tax credit cannot be calculated for at least one of the shapes. */
  readonly unpricedYears: readonly number[];
  /**
   * Whether the credit could either raise or lower the amounts. If this is false, it would probably
   * raise them.
   */
  readonly isUncertain: boolean;
}

/** Shows how much a household can spend if its spending changes with age. */
export function SpendingShapesCard({ plan, startYear }: AskedPlan) {
  const question = useAnswer({
    inputs: [plan, startYear],
    ask: (run) => compareShapes(plan, startYear, run),
  });
  const { answer, isOutdated, isRunning, run } = question;
  const shown = isOutdated ? null : answer;
  return (
    <Card
      title="If spending changes with age"
      hint="Most people spend less as they grow older. The same question, for three ways of spending."
      action={
        <Button working="Comparing…" isWorking={isRunning} onClick={run}>
          {answer ? 'Compare again' : 'Compare'}
        </Button>
      }
    >
      {isOutdated && !isRunning && <p>Your plan has changed. Compare again.</p>}
      {shown && <ShapesTable {...shown} />}
      <QuestionStatus
        question={question}
        doing="Trying amounts for each way of spending…"
        done="The three ways of spending are compared."
      />
    </Card>
  );
}

async function compareShapes(
  plan: Plan,
  startYear: number,
  { signal, onProgress }: QuestionRun,
): Promise<ShapeComparison> {
  const solved: SolvedShape[] = [];
  const unpricedYears: number[] = [];
  let isUncertain = false;
  for (const shape of SPENDING_SHAPE_COMPARISON) {
    onProgress(solved.length / SPENDING_SHAPE_COMPARISON.length);
    const shaped = planWithSpendingShape(plan, shape);
    const answer = await runSpendingSolve({ plan: shaped, startYear }, signal);
    solved.push({ ...answer, shape });
    unpricedYears.push(...answer.acaGrossPremiumYears);
    isUncertain ||= answer.acaGrossPremiumDirection === 'uncertain';
  }
  return { rows: spendingShapeRows(solved), unpricedYears, isUncertain };
}

function ShapesTable({ rows, unpricedYears, isUncertain }: ShapeComparison) {
  const most = Math.max(...rows.map(({ maxBaseAnnual }) => maxBaseAnnual ?? 0));
  return (
    <>
      <DataTable
        quiet
        label="The most for each way of spending"
        columns={[
          { title: 'Spending', isText: true, cell: ({ label }) => label },
          {
            title: 'a year at most',
            cell: ({ maxBaseAnnual }) =>
              maxBaseAnnual === null ? (
                'none lasts'
              ) : (
                <Bar share={maxBaseAnnual / most}>{fmtMoney(maxBaseAnnual)}</Bar>
              ),
          },
          {
            title: 'against constant',
            cell: ({ deltaVsFlatDollars }) =>
              deltaVsFlatDollars !== null && fmtSignedMoney(deltaVsFlatDollars),
          },
        ]}
        rows={rows}
        rowKey={({ id }) => id}
      />
      {unpricedYears.length > 0 && (
        <p>
          The premium tax credit isn't counted in {formatYearRuns(unpricedYears)}: with one, these
          amounts {isUncertain ? 'could be higher or lower' : 'would likely be somewhat higher'}.
        </p>
      )}
    </>
  );
}
