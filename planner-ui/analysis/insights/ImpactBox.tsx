import type { InsightCard } from '#engine/insights/card.ts';
import { fmtMoneyCompact, fmtSignedMoney } from '#report-model/moneyFormats.ts';
import { countOf } from '../../explain/countOf.ts';
import { Progress } from '../../kit/Progress.tsx';
import { Signed, Toned } from '../../kit/Toned.tsx';
import styles from './InsightCardView.module.css';
import { formatMcDelta } from './successRateChange.ts';
import type { ShownPreview } from './useInsightPreview.ts';

interface ImpactBoxProps {
  readonly card: InsightCard;
  readonly preview?: ShownPreview;
}

/**
 * Shows the impact of a card's finding: the figures of the whole plan while a finished preview is
 * open, otherwise the card's own estimate.
 */
export function ImpactBox({ card, preview }: ImpactBoxProps) {
  const { isExpanded = false, isRunning = false, compared = null } = preview ?? {};
  if (isExpanded && compared && preview) return <ExactImpact {...preview} compared={compared} />;
  return (
    <>
      <p>
        <strong>Estimated impact:</strong> <Estimate {...card.impact} />
      </p>
      {isExpanded && isRunning && (
        <div role="status">
          <Progress>Re-simulating this plan…</Progress>
        </div>
      )}
    </>
  );
}

function Estimate({
  qualitative,
  endingAfterTaxEstateDelta: estate,
  lifetimeTaxDelta: tax,
}: InsightCard['impact']) {
  if (qualitative) return qualitative;
  return (
    <>
      {estate !== undefined && `≈ ${fmtMoneyCompact(estate)} estate delta `}
      {tax !== undefined && `≈ ${fmtMoneyCompact(tax)} tax savings `}
    </>
  );
}

type ExactImpactProps = ShownPreview & {
  readonly compared: NonNullable<ShownPreview['compared']>;
};

function ExactImpact({ compared, markets }: ExactImpactProps) {
  const { impact, baselineDepletionYear, moneyLastsYears } = compared;
  const beyondDollars = effectBeyondDollars(compared);
  const { endingAfterTaxEstateDelta: estate, lifetimeTaxDelta: tax, qualitative } = impact;
  const isFlat =
    estate === 0 &&
    tax === 0 &&
    moneyLastsYears === 0 &&
    (markets === undefined || (markets.delta !== null && formatMcDelta(markets.delta).flat));
  return (
    <>
      {qualitative && <p>{qualitative}</p>}
      {beyondDollars && (
        <p>
          <strong>{beyondDollars}</strong>
        </p>
      )}
      <dl className={styles['deltas']}>
        <dt>Ending estate delta:</dt>
        <dd>
          <Signed value={estate} better="more">
            {signedMoney(estate)}
          </Signed>
        </dd>
        <dt>Lifetime tax delta:</dt>
        <dd>
          <Signed value={tax} better="less">
            {signedMoney(tax)}
          </Signed>
        </dd>
        {markets && (
          <>
            <dt>Monte Carlo success:</dt>
            <dd>
              {markets.isRunning ? (
                <span role="status" aria-busy="true">
                  still simulating…
                </span>
              ) : (
                <SuccessRateChange delta={markets.delta} />
              )}
            </dd>
          </>
        )}
      </dl>
      {isFlat && baselineDepletionYear !== null && (
        <p>
          Every delta shown is zero. The base plan runs out of money in {baselineDepletionYear}.
        </p>
      )}
      <p className={styles['note']}>
        * Calculated by running a full plan re-simulation side-by-side. Amounts are in each year’s
        own dollars.
        {markets?.isRunning &&
          ' The Monte Carlo line is still running; the dollar deltas above are final.'}
      </p>
    </>
  );
}

/**
 * A change that saves at least this much lifetime tax, in dollars, can get a warning that it leaves
 * less in the end. The value is a choice.
 */
const NOTABLE_SAVING = 1_000;

/**
 * Says how many years longer or shorter the money lasts. If that does not change, warns of a change
 * that saves notable tax but leaves less in the end. Otherwise null.
 */
function effectBeyondDollars({
  impact: { endingAfterTaxEstateDelta: estate, lifetimeTaxDelta: tax },
  moneyLastsYears,
}: ExactImpactProps['compared']): string | null {
  if (moneyLastsYears !== 0) {
    const years = countOf(Math.abs(moneyLastsYears), 'year');
    return `With this change, the money ${moneyLastsYears > 0 ? `lasts ${years} longer` : `runs out ${years} sooner`}.`;
  }
  return estate < 0 && tax <= -NOTABLE_SAVING
    ? 'This saves tax, and still leaves less in the end.'
    : null;
}

function SuccessRateChange({ delta }: { readonly delta: number | null }) {
  if (delta === null) return '—';
  const change = formatMcDelta(delta);
  return change.flat ? (
    'no change'
  ) : (
    <Toned tone={change.good ? 'good' : 'bad'}>{change.text}</Toned>
  );
}

const signedMoney = (delta: number): string => (delta === 0 ? 'no change' : fmtSignedMoney(delta));
