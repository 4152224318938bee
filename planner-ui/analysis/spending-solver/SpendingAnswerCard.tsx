import { useNavigate } from 'react-router';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { SolvedSpendingState } from '../../editor/spending/SolvedSpendingNotice.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button, ButtonLink } from '../../kit/Button.tsx';
import { Card, CardActions, CardText } from '../../kit/Card.tsx';
import { type Figure, Figures } from '../../kit/Figures.tsx';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import { QuestionStatus } from '../../plannerWorker/QuestionStatus.tsx';
import { useAnswer } from '../../plannerWorker/useAnswer.ts';
import { SectionLink } from '../../workspace/SectionLink.tsx';
import { useCanChange } from '../../workspace/useCanChange.ts';
import { useAddScenario } from '../scenarios/useAddScenario.ts';
import { findSpendingAnswer, type SpendingAnswer } from './spendingAnswer.ts';
import { spendingVerdict } from './spendingTexts.ts';

const TITLE = 'How much can I spend?';
/** Whoever types on is asked about once. */
const STARTS_AFTER_MS = 300;

export function SpendingAnswerCard(asked: AskedPlan) {
  const isAmortized = asked.plan.expenses.spendingPolicy?.mode === 'abw';
  return isAmortized ? <AmortizedSpending {...asked} /> : <MostSpending {...asked} />;
}

function AmortizedSpending({ plan }: AskedPlan) {
  return (
    <Card
      title={TITLE}
      answer="Your plan sets its spending anew each year"
      action={<ButtonLink to={`/plan/${plan.id}/spending`}>Go to Spending</ButtonLink>}
    >
      <p>
        With amortized spending, each year’s amount follows from the savings that are left. To see
        the most that you could spend in every year, choose another spending policy.
      </p>
    </Card>
  );
}

function MostSpending({ plan, startYear }: AskedPlan) {
  const question = useAnswer({
    inputs: [plan, startYear],
    ask: ({ signal }) => findSpendingAnswer(plan, startYear, signal),
    startsAfterMs: STARTS_AFTER_MS,
  });
  const { answer, isOutdated, isRunning, error, run } = question;
  const verdict = answer && spendingVerdict(answer);
  const isStopped = !isRunning && error === null && (answer === null || isOutdated);
  return (
    <Card
      title={TITLE}
      answer={verdict?.headline ?? '…'}
      isOutdated={isOutdated}
      action={
        isStopped ? (
          <Button onClick={run}>Work it out</Button>
        ) : (
          answer && <UseAsSpending answer={answer} isCurrent={!isOutdated} />
        )
      }
    >
      {verdict && (
        <CardText notes={verdict.notes}>
          {verdict.comparison} {answer?.maxBaseAnnual !== null && <PoorMarkets />}
        </CardText>
      )}
      <Figures items={figuresOf(answer, plan)} />
      <QuestionStatus
        question={question}
        doing="Trying amounts on the whole plan…"
        done={verdict?.headline ?? ''}
      />
      {answer && <AddAsScenario answer={answer} isCurrent={!isOutdated} />}
    </Card>
  );
}

function PoorMarkets() {
  return (
    <>
      Poor markets would cut it short: <SectionLink section="monte-carlo">Monte Carlo</SectionLink>{' '}
      shows how often an amount lasts.
    </>
  );
}

function figuresOf(answer: SpendingAnswer | null, plan: AskedPlan['plan']): readonly Figure[] {
  const dollars = `in ${startYearDollarsWord(plan)} dollars`;
  const share = answer?.initialWithdrawalRatePct;
  const estate = answer?.evidence?.endingAfterTaxEstateTodayDollars;
  const shown = (figure: string | undefined) => figure ?? (answer ? '—' : '…');
  return [
    {
      label: 'Your plan spends',
      value: fmtMoney(answer?.currentBaseAnnual ?? plan.expenses.baseAnnual),
      note: `a year, ${dollars}`,
    },
    {
      label: 'A year of it costs',
      value: shown(share == null ? undefined : `${share.toFixed(1)}%`),
      note: 'of today’s savings, before any income',
    },
    {
      label: 'Left to heirs, at least',
      value: shown(estate === undefined ? undefined : fmtMoneyCompact(estate)),
      note: `after tax, ${dollars}`,
    },
  ];
}

interface ChangeProps {
  readonly answer: SpendingAnswer;
  readonly isCurrent: boolean;
}

function UseAsSpending({ answer, isCurrent }: ChangeProps) {
  const { update } = usePlan();
  const navigate = useNavigate();
  const canChange = useCanChange(isCurrent ? answer.plan : null);
  const { maxBaseAnnual, plan } = answer;
  if (maxBaseAnnual === null) {
    return <ButtonLink to={`/plan/${plan.id}/spending`}>Go to Spending</ButtonLink>;
  }
  const apply = () => {
    update((draft) => {
      draft.expenses.baseAnnual = maxBaseAnnual;
    });
    const solvedSpending = { before: plan.expenses.baseAnnual, used: maxBaseAnnual };
    const state: SolvedSpendingState = { solvedSpending };
    navigate(`/plan/${plan.id}/spending`, { state });
  };
  return (
    <Button
      kind="main"
      disabled={!canChange || maxBaseAnnual === plan.expenses.baseAnnual}
      onClick={apply}
    >
      Use as my spending
    </Button>
  );
}

function AddAsScenario({ answer, isCurrent }: ChangeProps) {
  const addScenario = useAddScenario();
  const canChange = useCanChange(isCurrent ? answer.plan : null);
  const { maxBaseAnnual } = answer;
  if (maxBaseAnnual === null) return null;
  const add = () =>
    addScenario(() => ({
      name: `Spend ${fmtMoney(maxBaseAnnual)}/yr (max sustainable)`,
      patch: { expenses: { baseAnnual: maxBaseAnnual } },
    }));
  return (
    <CardActions>
      <Button small disabled={!canChange} onClick={add}>
        Add as scenario
      </Button>
      Compares it with your plan and changes nothing.
    </CardActions>
  );
}
