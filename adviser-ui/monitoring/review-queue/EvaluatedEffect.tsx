import { useEffect, useRef, useState } from 'react';
import { Link } from 'react-router';
import { refuse } from '#archive-parser/records/answers.ts';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import type { ReviewEvaluationResultDto } from '#engine/insights/reviewResult.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { Signed } from '#planner-ui/kit/Toned.tsx';
import { fmtSignedMoney } from '#report-model/moneyFormats.ts';
import styles from './ReviewQueue.module.css';
import { evaluateReviewQueueWorkItem } from './reviewEvaluation.ts';
import { EVALUATION_FAILURES, queueRefusalNotice } from './reviewQueueTexts.ts';
import type { ReviewQueue, ReviewQueueApi } from './useReviewQueue.ts';

interface EvaluatedEffectProps {
  readonly item: ReviewQueueItemSummary;
  readonly api: ReviewQueueApi;
  readonly queue: ReviewQueue;
}

/**
 * Calculates how acting on a finding would change the plan. The result is shown, and nothing is
 * stored.
 */
export function EvaluatedEffect({ item, api, queue: { tell, reload } }: EvaluatedEffectProps) {
  const [result, setResult] = useState<ReviewEvaluationResultDto | null>(null);
  const [isRunning, setRunning] = useState(false);
  const running = useRef<AbortController | null>(null);
  useEffect(() => () => running.current?.abort(), []);

  const evaluate = async () => {
    const own = new AbortController();
    running.current = own;
    setRunning(true);
    setResult(null);
    const notice = await workOut(own.signal);
    if (own.signal.aborted) return;
    tell(notice);
    setRunning(false);
  };
  /** Calculates the effect and shows it. Returns why there is nothing to show, or null. */
  const workOut = async (signal: AbortSignal): Promise<string | null> => {
    const prepared = await api.prepareEvaluation(item.id).catch(() => refuse('storage_error'));
    if (!prepared.ok) return queueRefusalNotice(prepared.reason);
    const evaluated = await evaluateReviewQueueWorkItem(prepared.value, { signal });
    if (!evaluated.ok) return EVALUATION_FAILURES[evaluated.reason];
    const now = signal.aborted ? null : await reload();
    if (!now || !isResultOf(now, evaluated.value)) {
      return 'This finding changed while it was being evaluated. The result was not displayed.';
    }
    setResult(evaluated.value);
    return null;
  };

  return (
    <>
      <Button
        small
        working="Working it out…"
        isWorking={isRunning}
        disabled={item.validity.state !== 'current'}
        onClick={evaluate}
      >
        Work out the effect
      </Button>
      <div role="status" className={styles['effect']}>
        {result && isResultOf(item, result) && (
          <Effect result={result} planId={item.sourcePlanId} />
        )}
      </div>
    </>
  );
}

/** Whether the result was calculated for the finding as it is now. */
function isResultOf(item: ReviewQueueItemSummary, result: ReviewEvaluationResultDto): boolean {
  const { card, validity, planDocumentSha256, scanEngineVersion, projectionStartYear } = item;
  return (
    validity.state === 'current' &&
    planDocumentSha256 === result.planDocumentSha256 &&
    scanEngineVersion === result.engineVersion &&
    projectionStartYear === result.projectionStartYear &&
    card.state === 'valid' &&
    card.detectorId === result.detectorId &&
    card.detectorVersion === result.detectorVersion
  );
}

interface EffectProps {
  readonly result: ReviewEvaluationResultDto;
  readonly planId: string | null;
}

function Effect({ result: { impact, narrative, impactKind }, planId }: EffectProps) {
  const { endingAfterTaxEstateDelta: estate, lifetimeTaxDelta: tax } = impact;
  const figures = [
    ...(estate === undefined
      ? []
      : [{ term: 'Left in the end', value: estate, better: 'more' as const }]),
    ...(tax === undefined
      ? []
      : [{ term: 'Tax over a lifetime', value: tax, better: 'less' as const }]),
  ];
  return (
    <>
      {impactKind === 'no-impact' && <p>Acting on it would change no figure of the plan.</p>}
      {narrative.scenarioLabel && <p>{narrative.scenarioLabel}</p>}
      {narrative.qualitative && <p>{narrative.qualitative}</p>}
      {figures.length > 0 && (
        <Facts
          items={figures.map(({ term, value, better }) => ({
            term,
            value: (
              <Signed value={value} better={better}>
                {fmtSignedMoney(value)}
              </Signed>
            ),
          }))}
        />
      )}
      {figures.length === 0 && narrative.scenarioLabel && planId !== null && (
        <p>
          <Link to={`/plan/${planId}/insights`}>The plan’s insights</Link> preview it in dollars.
        </p>
      )}
    </>
  );
}
