import { Button } from '../../kit/Button.tsx';
import { CardActions } from '../../kit/Card.tsx';
import { askPlanner } from '../../plannerWorker/askPlanner.ts';
import { QuestionStatus } from '../../plannerWorker/QuestionStatus.tsx';
import { useAnswer } from '../../plannerWorker/useAnswer.ts';
import type { useApplyClaims } from './applyClaims.ts';
import type { SweptPlan } from './claimSweep.ts';
import { fmtObjectiveDelta } from './claimTexts.ts';
import { claimsInWords, type NameOf } from './sweepTexts.ts';

interface MonthSearchProps {
  readonly swept: SweptPlan;
  readonly personName: NameOf;
  readonly onApply: ReturnType<typeof useApplyClaims>;
}

/** Looks on request for better months around the best claim ages. */
export function MonthSearch({ swept, personName, onApply }: MonthSearchProps) {
  const { plan, startYear, sweep } = swept;
  const question = useAnswer({
    inputs: [swept],
    ask: ({ signal }) => {
      const { objectivePolicyId, winner } = sweep;
      const asked = { plan, startYear, sweep: { objectivePolicyId, winner } };
      return askPlanner('claimMonths', asked, { signal });
    },
  });
  const { answer, isOutdated, isRunning, run } = question;
  const found = isOutdated ? null : answer;
  const sentence = found && monthSentence(found);
  return (
    <>
      <CardActions>
        {found?.moved ? (
          <Button
            small
            disabled={onApply === null}
            onClick={() => onApply?.(found.claimByPersonId)}
          >
            Use these months
          </Button>
        ) : (
          <Button small working="Looking…" isWorking={isRunning} onClick={run}>
            Look at single months
          </Button>
        )}
        {sentence ?? 'Looks for a better month around the best ages.'}
      </CardActions>
      <QuestionStatus
        question={question}
        doing="Trying the months around the best ages…"
        done={sentence ?? ''}
      />
    </>
  );

  function monthSentence({
    moved,
    claimByPersonId,
    primaryChangeVsWinner,
  }: NonNullable<typeof answer>) {
    if (!moved) return 'No single month does better.';
    const who = claimsInWords(claimByPersonId, sweep.personIds, personName);
    const change = fmtObjectiveDelta(sweep.primaryMetricLabel, primaryChangeVsWinner);
    return `Better still (${change}): ${who}.`;
  }
}
