import { useState } from 'react';
import type { InsightCard } from '#engine/insights/card.ts';
import type { InsightPreview, PreviewedAction } from '#engine/insights/previewInsight.ts';
import { registry } from '#engine/insights/registry.ts';
import type { Plan } from '#engine/model/plan.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { insightPreviewErrorSentence } from '../../explain/runErrorTexts.ts';
import {
  guardrailPreviewUnpricedCreditRefusal,
  previewUnpricedCreditRefusal,
} from '../../explain/unpricedCreditTexts.ts';
import { headlineMcRunOptions } from '../../headline/headlineSettings.ts';
import { headlineMcRun } from '../../headline/successRate.ts';
import { askPlanner } from '../../plannerWorker/askPlanner.ts';
import { runMonteCarlo } from '../../plannerWorker/monteCarloClient.ts';
import { useAnswer } from '../../plannerWorker/useAnswer.ts';
import { compareMonteCarloSuccessRates } from './successRateChange.ts';

export interface Refusal {
  readonly text: string;
  /** Whether there is no preview because the marketplace credit cannot be calculated. */
  readonly needsCredit?: boolean;
}

export interface ShownPreview {
  readonly isExpanded: boolean;
  readonly toggle: () => void;
  readonly isRunning: boolean;
  /**
   * What the change brings. Null if it was not tried on this version of the plan, or could not be
   * compared.
   */
  readonly compared: Extract<InsightPreview, { readonly status: 'compared' }> | null;
  /**
   * How the change affects the success rate. Undefined if the card's preview includes no random
   * markets.
   */
  readonly markets: MarketsLine | undefined;
  readonly refusal: Refusal | null;
}

interface MarketsLine {
  readonly isRunning: boolean;
  /** How much the success rate changes. Null until the simulation ends, and after a failure. */
  readonly delta: number | null;
}

/** Tries a card's change on the whole plan as soon as the user opens the preview. */
export function useInsightPreview(card: InsightCard, plan: Plan, startYear: number): ShownPreview {
  const [isExpanded, setExpanded] = useState(false);
  const exact = useAnswer({
    inputs: [plan, startYear],
    ask: ({ signal }) =>
      askPlanner(
        'insightPreview',
        { plan, startYear, card },
        { signal, errorLabel: 'Insight preview failed' },
      ),
  });
  const found = exact.isOutdated ? null : exact.answer;
  const compared = found?.status === 'compared' ? found : null;

  const previewsMarkets = registry.find(({ id }) => id === card.id)?.previewsMonteCarlo ?? false;
  const markets = useAnswer({
    inputs: [compared],
    ask: ({ signal }) => successRateChange(plan, compared?.action, signal),
    startsAfterMs: compared && previewsMarkets ? 0 : null,
  });
  const delta = markets.isOutdated ? null : markets.answer;

  const toggle = () => {
    setExpanded(!isExpanded);
    if (isExpanded) return;
    if (!compared) exact.run();
    else if (markets.error) markets.run();
  };
  const error = exact.error ?? (compared && markets.error);
  return {
    isExpanded,
    toggle,
    isRunning: exact.isRunning,
    compared,
    markets: previewsMarkets ? { isRunning: delta === null && !error, delta } : undefined,
    refusal: error
      ? { text: insightPreviewErrorSentence(error) }
      : found && refusalOf(found, card, plan),
  };
}

/** Returns how much the change raises the success rate, in the markets of the plan's headline. */
async function successRateChange(
  plan: Plan,
  action: PreviewedAction | undefined,
  signal: AbortSignal,
): Promise<number> {
  const applied = applyScenarioPatch(plan, action?.patch ?? {});
  if (!applied.ok) throw new Error(applied.issues.join('; '));
  const baseline = await headlineMcRun(plan);
  const { pathCount, startYear } = baseline;
  const markets = headlineMcRunOptions(plan, pathCount, startYear);
  const changed = await runMonteCarlo({ ...markets, plan: applied.plan }, { signal });
  const proposal = { rate: changed.successRate, pathCount: changed.pathCount, startYear };
  return compareMonteCarloSuccessRates(baseline, proposal).delta;
}

function refusalOf(preview: InsightPreview, { id }: InsightCard, plan: Plan): Refusal | null {
  switch (preview.status) {
    case 'no-preview':
      return { text: 'This insight cannot be previewed yet.' };
    case 'not-applicable':
      return { text: notApplicable(preview.issues) };
    case 'not-comparable': {
      const { baselineYears, previewYears, diagnostics } = preview;
      const creditRefusal =
        id === 'spending-guardrails'
          ? guardrailPreviewUnpricedCreditRefusal
          : previewUnpricedCreditRefusal;
      const unpriced = creditRefusal(baselineYears, previewYears, plan.expenses.healthcare);
      if (unpriced !== null) return { text: unpriced, needsCredit: true };
      return {
        text: diagnostics.join(' ') || 'This insight could not be compared against the base plan.',
      };
    }
    default:
      return null;
  }
}

export const notApplicable = (issues: readonly string[]): string =>
  `This insight can't be applied to your plan: ${issues.join('; ')}`;
