/*
 * Reports the portfolio thresholds of risk-based guardrails and lets the user solve them. It draws
 * on two sources: `guardrailThresholdDollars` reads what the plan holds, and `thresholds`, passed
 * in by the parent, carries the progress, error and answer of a solve. The stored status decides
 * which text `ThresholdStatus` shows. The extra notes depend on `solution` alone, so they
 * disappear once that is cleared, while the text about the stored thresholds stays.
 */
import type { Plan } from '#engine/model/plan.ts';
import {
  type GuardrailThresholdDollars,
  guardrailThresholdDollars,
  guardrailThresholdSeedBasis,
} from '#engine/montecarlo/guardrailThresholds.ts';
import type { RiskBasedGuardrailSolution } from '#engine/montecarlo/riskBasedGuardrails.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import styles from './ThresholdsCallout.module.css';
import { successBandOf, type ThresholdSolve } from './thresholdSolve.ts';

interface RiskBasedThresholdsCalloutProps {
  readonly thresholds: ThresholdSolve;
}

/** Shows the thresholds of risk-based guardrails, and the button that computes them. */
export function RiskBasedThresholdsCallout({ thresholds }: RiskBasedThresholdsCalloutProps) {
  const { plan } = usePlan();
  const stored = guardrailThresholdDollars(plan);
  // Null means that there is nothing to report for this plan, so the button goes as well.
  // `SpendingPolicyCard` renders this callout in every mode and relies on this.
  if (stored === null) return null;
  const { solving, error, solution, solve } = thresholds;
  // Thresholds solved without a starting portfolio count as solved, so they get the label for
  // solving again.
  const idleLabel =
    stored.status === 'unsolved' ? 'Solve dollar thresholds' : 'Re-solve dollar thresholds';
  // The element with the role `status` is rendered even without an error. Screen readers announce
  // changes inside a live region that is already there, and may miss one that arrives together
  // with its text.
  return (
    <>
      <Notice
        kind="info"
        action={
          <Button disabled={solving} onClick={solve}>
            {solving ? 'Solving thresholds…' : idleLabel}
          </Button>
        }
      >
        <div className={styles['paragraphs']}>
          <SeedNote plan={plan} />
          <ThresholdStatus plan={plan} stored={stored} />
          {solution && <AnswerNotes {...solution} />}
        </div>
      </Notice>
      <div role="status">{error !== null && <Notice kind="bad">{error}</Notice>}</div>
    </>
  );
}

function SeedNote({ plan }: { readonly plan: Plan }) {
  const seed = guardrailThresholdSeedBasis(plan);
  // Without a seed, or with the standard one, solving again would bring no better draw, so nothing
  // is said.
  if (seed === null || seed.basis === 'default') return null;
  // Shared ending of both messages. It starts in lower case because it follows a semicolon in
  // each.
  const again =
    'solve again to use the standard draw, the one the Monte Carlo page uses. The thresholds may move slightly.';
  // Only `other` names the seed. Whatever else remains gets the text about the old draw, so a
  // further basis added to the engine would need its own branch here.
  return seed.basis === 'other' ? (
    <p>
      <strong>Found with a different draw.</strong> These thresholds were found with a different
      random draw (seed {seed.seed}); {again}
    </p>
  ) : (
    <p>
      <strong>Found with an older draw.</strong> These thresholds were found with the old per-plan
      random draw; {again}
    </p>
  );
}

interface ThresholdStatusProps {
  readonly plan: Plan;
  readonly stored: GuardrailThresholdDollars;
}

/**
 * Each early return rules out one status. The order matters to the types too: `lower`, `upper` and
 * `acts` can be read only once the other two are excluded.
 */
function ThresholdStatus({ plan, stored }: ThresholdStatusProps) {
  if (stored.status === 'unsolved') {
    return (
      <p>
        No dollar thresholds solved yet. Until they are computed, this policy holds spending steady
        (it behaves like fixed target). Solving runs a bounded Monte Carlo search in the background
        under the standard smooth-randomness market model.
      </p>
    );
  }
  // The band comes from the policy as it is now, not from the stored result.
  const band = successBandOf(plan.expenses.spendingPolicy);
  const bandText = `${band.lower}–${band.upper}% success band:`;
  if (stored.status === 'no-starting-portfolio') {
    // Here the thresholds are percentages of a portfolio that does not exist yet, so no dollar
    // amount can be given. Either side may be missing by itself.
    const { lowerPct, upperPct } = stored;
    return (
      <p>
        Solved guardrails for the {bandText}{' '}
        {lowerPct === null ? 'no cut threshold' : `cut below ${lowerPct}%`} and{' '}
        {upperPct === null ? 'no raise threshold' : `raise above ${upperPct}%`} of the portfolio.
        This plan has no investable balance today, so those percents apply to the portfolio in the
        first year it has a balance: in the projection, the first year the projection gives it one,
        and in Monte Carlo, the first year each simulated path does. There is no dollar figure to
        show. Re-solve after adding balances.
      </p>
    );
  }
  // Either threshold may be null while the other exists, so each half of the sentence is chosen
  // separately. With 800,000 and 1,500,000 it reads as a cut below the first and a raise above the
  // second. The comparison is with null, so a threshold of 0 would still be printed. When `acts`
  // is false, the closing sentence says that the rule holds spending.
  const { lower, upper, acts } = stored;
  return (
    <p>
      Solved dollar guardrails for the {bandText}{' '}
      {lower === null ? (
        'no cut threshold was solved for this band'
      ) : (
        <>
          cut spending if the portfolio falls below <strong>{fmtMoney(lower)}</strong>
        </>
      )}
      ;{' '}
      {upper === null ? (
        'no raise threshold was solved for this band'
      ) : (
        <>
          raise if it rises above <strong>{fmtMoney(upper)}</strong>
        </>
      )}
      . Thresholds are in {startYearDollarsWord(plan)} dollars, solved under the standard
      smooth-randomness market model (12% return volatility, 60/40 weighting) with your plan's
      inflation, custom Monte Carlo page model settings are not reflected here. Re-solve after
      meaningful plan changes.
      {!acts &&
        ' The cut threshold is not below the raise threshold, so the rule holds spending every year until you re-solve.'}
    </p>
  );
}

/** Explains a missing cut threshold, and suggests changes in spending at the thresholds found. */
function AnswerNotes({
  lowerOutcome,
  lowerBandPct,
  suggestedCut,
  suggestedRaise,
}: RiskBasedGuardrailSolution) {
  // The two outcomes are opposite reasons for having no cut threshold: the plan never gets up to
  // the band, or it never falls out of it. Any other outcome shows neither text. The suggestions
  // are independent of each other, and their paragraph is left out when both are missing.
  return (
    <>
      {lowerOutcome === 'never-reaches-band' && (
        <p>
          <strong>Heads up:</strong> the plan's success probability stays below your {lowerBandPct}%
          cut edge even with several times the current portfolio, so no cut threshold exists. The
          plan is underfunded for this band, not safe. Consider lower target spending or a lower
          band.
        </p>
      )}
      {lowerOutcome === 'always-above-band' && (
        <p>
          The plan stays above the {lowerBandPct}% cut edge even at very low balances (guaranteed
          income carries it), so no cut trigger is needed.
        </p>
      )}
      {(suggestedCut || suggestedRaise) && (
        <p>
          {suggestedCut && (
            <>
              At the cut threshold, trimming about{' '}
              <strong>{fmtMoney(suggestedCut.monthlyDollars)}/mo</strong> restores the middle of the
              band.{' '}
            </>
          )}
          {suggestedRaise && (
            <>
              At the raise threshold, roughly{' '}
              <strong>{fmtMoney(suggestedRaise.monthlyDollars)}/mo</strong> of extra spending still
              keeps the plan above the middle of the band.
            </>
          )}
        </p>
      )}
    </>
  );
}
