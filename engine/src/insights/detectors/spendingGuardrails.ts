/*
 * Offers a spending floor and withdrawal-rate guardrails to plans with a fixed spending target.
 * `findFixedSpending` checks the projection, then asks the generator for a candidate and turns its
 * patch into the card's action, so the floor in the text and the floor that is previewed are the
 * same number. The preview passes that action on unchanged. The generator reads the plan's
 * expenses alone and answers a plan that it does not suit with an empty list.
 */
import type { DecisionCandidate } from '../../decisions/candidate.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import type { ExpensePlan, SpendingPolicy } from '../../model/expenses.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { DetectorContext } from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';

/**
 * Compared with the investable total at the end of the first projected year, not with today's
 * balances.
 */
const MIN_INVESTABLE_FOR_GUARDRAILS_DOLLARS = 100_000;

/** Shows people who spend a fixed amount what they gain by spending less in bad years. */
export const spendingGuardrails = previewableDetector({
  id: 'spending-guardrails',
  category: 'sequence-risk',
  version: 1,
  previewsMonteCarlo: true,
  name: 'Spending guardrails',
  find: findFixedSpending,
  // Nothing is left to solve here: the finding's action already carries the full patch, so the
  // context is ignored.
  preview: (_, { action }) => ({
    action,
    impact: {
      qualitative:
        'Exact preview applies the guardrail policy inside the same annual ledger used by Results and Monte Carlo.',
    },
  }),
});

function findFixedSpending({ plan, projection }: DetectorContext): Finding | null {
  const [first] = projection.result.years;
  const { depletionYear } = projection.summary;
  // A projection without years has no assets to judge.
  if (first === undefined) return null;
  const { year, investableTotal } = first;
  // Exactly 100,000 is still too little. With a depletion year the limit does not apply: a plan
  // with 60,000 that runs out in 2030 goes on to the generator.
  if (depletionYear === null && investableTotal <= MIN_INVESTABLE_FOR_GUARDRAILS_DOLLARS) {
    return null;
  }
  const [candidate] = probabilityBandSpendingGuardrailGenerator().generate({ plan });
  // There is no candidate if the plan uses another spending policy already or has no base
  // spending.
  if (candidate === undefined) return null;

  const { planPatch: patch } = candidate;
  const floor = wholeDollars(patch.expenses.requiredAnnual);
  return {
    title: 'Preview dynamic spending guardrails',
    rationale: `Your plan currently assumes fixed inflation-adjusted spending. Preview a rules-based guardrail scenario with a ${floor} required floor and 10% spending adjustments when the withdrawal-rate band is crossed.`,
    impact: {
      qualitative:
        'Preview to compare the projected and Monte Carlo impact of flexible spending rules.',
    },
    confidence: 'medium',
    severity: depletionYear === null ? 'info' : 'attention',
    evidence: [
      {
        label:
          plan.expenses.requiredAnnual === undefined
            ? 'Illustrative spending floor (80% of base spending, scenario-generated)'
            : 'Required spending floor',
        value: floor,
        year,
      },
      {
        label: 'Investable assets',
        value: `${wholeDollars(investableTotal)} at the end of ${year}`,
        year,
      },
      ...(depletionYear === null
        ? []
        : [
            {
              label: 'Projected depletion year',
              value: String(depletionYear),
              year: depletionYear,
            },
          ]),
    ],
    learnSlug: 'dynamic-spending-guardrails',
    plannerRoute: 'spending',
    action: { kind: 'preview-scenario', scenarioName: 'Dynamic spending guardrails', patch },
  };
}

interface GuardrailOptions {
  /** The floor in percent of the base spending, if the plan names none. */
  readonly requiredFloorPct?: number;
  /**
   * Both success percentages go into the candidate's id, label and metadata. The guardrails in the
   * patch do not depend on them.
   */
  readonly lowerSuccessPct?: number;
  readonly upperSuccessPct?: number;
}

/**
 * Narrows the patch so that the detector can read `requiredAnnual` without checking whether it is
 * there.
 */
interface GuardrailCandidate extends DecisionCandidate {
  readonly planPatch: {
    readonly expenses: {
      readonly requiredAnnual: number;
      readonly spendingPolicy: SpendingPolicy;
    };
  };
}

/** Proposes guardrails to a plan that spends a fixed amount. */
export function probabilityBandSpendingGuardrailGenerator({
  requiredFloorPct = 80,
  lowerSuccessPct = 70,
  upperSuccessPct = 95,
}: GuardrailOptions = {}) {
  return {
    id: 'probability-band-spending-guardrails',
    generate({ plan: { expenses } }: { readonly plan: Plan }): GuardrailCandidate[] {
      // A plan without a policy counts as one with a fixed target.
      const mode = expenses.spendingPolicy?.mode ?? 'fixedTarget';
      if (mode !== 'fixedTarget' || expenses.baseAnnual <= 0) return [];
      return [
        {
          id: `safe-spend-band-${lowerSuccessPct}-${upperSuccessPct}`,
          source: 'heuristic',
          category: 'spending',
          label: `Safe-spend guardrails (${lowerSuccessPct}-${upperSuccessPct}% band)`,
          explanation:
            'Adds a required spending floor and ledger-native withdrawal-rate guardrails as the modelable candidate for probability-band safe-spend comparisons.',
          planPatch: {
            expenses: {
              requiredAnnual: requiredFloor(expenses, requiredFloorPct),
              spendingPolicy: {
                mode: 'withdrawalRateGuardrails',
                upperGuardrailPct: 120,
                lowerGuardrailPct: 80,
                adjustmentPct: 10,
                allowRaisesAboveTarget: true,
              },
            },
          },
          metadata: {
            decisionRule: 'probabilityBandSafeSpend',
            lowerSuccessPct,
            upperSuccessPct,
            requiredFloorPct,
          },
        },
      ];
    },
  };
}

/**
 * An amount that the plan names wins over the percentage, even if it is 0, and neither may exceed
 * the base spending. With a base of 10,000 and 80%, no amount gives 8,000, an amount of 9,000
 * gives 9,000, and 12,000 is cut to 10,000.
 */
function requiredFloor({ baseAnnual, requiredAnnual }: ExpensePlan, floorPct: number): number {
  return Math.min(baseAnnual, requiredAnnual ?? Math.round((baseAnnual * floorPct) / 100));
}
