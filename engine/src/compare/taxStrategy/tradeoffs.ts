import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deepFreeze } from '../../foundation/plainData.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import type { ScenarioPlanComparison } from '../compareScenarioPlans.ts';
import type { NullableScalarComparison } from '../figures.ts';
import { parseTaxStrategyEvaluation } from './evaluationSchema.ts';
import { derivedProvenance } from './provenanceBinding.ts';
import {
  CURRENT_TAX_STRATEGY_TRADEOFFS_VERSION,
  TAX_STRATEGY_TRADEOFFS_KIND,
} from './storedFormat.ts';
import { buildSurvivorDimension } from './survivor.ts';
import { METRIC_GROUPS, type MetricGroupName } from './tradeoffMetrics.ts';
import {
  metricFromComparison,
  parseTaxStrategyTradeoffs,
  type TaxStrategyTradeoffs,
  type TradeoffMetric,
} from './tradeoffsSchema.ts';

/**
 * Compares the two plans of an evaluation. Figures about the surviving spouse need the projected
 * years of both plans.
 */
export function buildTaxStrategyTradeoffs(input: {
  readonly evaluation: unknown;
  readonly baselineYears?: readonly YearResult[];
  readonly proposalYears?: readonly YearResult[];
}): TaxStrategyTradeoffs {
  const evaluation = parseTaxStrategyEvaluation(input.evaluation);
  const metricsOf = (group: MetricGroupName) => comparedMetrics(evaluation.comparison, group);
  return deepFreeze(
    parseTaxStrategyTradeoffs({
      kind: TAX_STRATEGY_TRADEOFFS_KIND,
      version: CURRENT_TAX_STRATEGY_TRADEOFFS_VERSION,
      provenance: derivedProvenance(evaluation),
      objective: { ...evaluation.objective, scope: 'single-objective' },
      dimensions: {
        presentationContract: 'all-dimensions-always-present-no-cross-dimension-ranking',
        lifetimeTax: metricsOf('lifetimeTax'),
        afterTaxSpending: {
          ...metricsOf('afterTaxSpending'),
          capacity: metricsOf('afterTaxSpending.capacity'),
        },
        medicareIrmaa: metricsOf('medicareIrmaa'),
        acaPremiumTaxCredit: metricsOf('acaPremiumTaxCredit'),
        successAdjustments: metricsOf('successAdjustments'),
        estate: { ...metricsOf('estate'), percentiles: metricsOf('estate.percentiles') },
        survivor: buildSurvivorDimension(evaluation, input.baselineYears, input.proposalYears),
      },
      alternatives: evaluation.alternatives.toSorted((a, b) =>
        compareCodeUnits(a.candidateId, b.candidateId),
      ),
    }),
  );
}

/** The compared figures of a group. Null if the comparison was made without them. */
export function comparedMetrics(
  comparison: ScenarioPlanComparison,
  group: MetricGroupName,
): Readonly<Record<string, TradeoffMetric>> | null {
  const { source, metrics } = METRIC_GROUPS[group];
  const section = comparison[source] as Readonly<Record<string, NullableScalarComparison>> | null;
  if (section === null) return null;
  const told = Object.entries(metrics).map(([name, better]) => {
    const figures = section[name];
    if (figures === undefined) throw new Error(`a comparison has no ${source}.${name}`);
    return [name, metricFromComparison(figures, better)];
  });
  return Object.fromEntries(told);
}
