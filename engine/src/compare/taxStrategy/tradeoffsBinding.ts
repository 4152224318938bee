import { objectivePolicies } from '../../decisions/objectivePolicies.ts';
import { isSameJson } from '../../foundation/canonicalJson.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { same } from '../../foundation/plainData.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';
import { parseTaxStrategyEvaluation, type TaxStrategyEvaluation } from './evaluationSchema.ts';
import { verifyDerivedProvenance } from './provenanceBinding.ts';
import { buildSurvivorDimension, survivorMetrics } from './survivor.ts';
import { METRIC_GROUPS, type MetricGroupName } from './tradeoffMetrics.ts';
import { comparedMetrics } from './tradeoffs.ts';
import {
  parseTaxStrategyTradeoffs,
  type SurvivorDimension,
  type TaxStrategyTradeoffs,
  type TradeoffMetric,
} from './tradeoffsSchema.ts';

export interface LedgerYears {
  readonly baselineYears?: readonly YearResult[];
  readonly proposalYears?: readonly YearResult[];
}

/**
 * Proves that tradeoffs were made from an evaluation. Without `years`, it cannot check everything
 * about the surviving spouse. Throws `TaxDocumentMismatchError` at the first difference.
 */
export function verifyTaxStrategyTradeoffsBinding(
  document: unknown,
  source: unknown,
  years?: LedgerYears,
): void {
  const tradeoffs = parseTaxStrategyTradeoffs(document);
  const evaluation = parseTaxStrategyEvaluation(source);
  verifyDerivedProvenance(OPERATION, tradeoffs.provenance, evaluation);
  verifyObjective(tradeoffs, evaluation);
  verifyAlternatives(tradeoffs, evaluation);
  verifyComparedMetrics(tradeoffs, evaluation);
  verifySurvivorMetrics(tradeoffs, evaluation);
  if (years !== undefined) verifySurvivorYears(tradeoffs, evaluation, years);
}

const OPERATION = 'verifyTaxStrategyTradeoffsBinding';

const mismatch = (what: string, options?: ErrorOptions) =>
  new TaxDocumentMismatchError(`${OPERATION}: ${what}`, options);

function verifyObjective(
  { objective: { scope: _, ...objective } }: TaxStrategyTradeoffs,
  evaluation: TaxStrategyEvaluation,
): void {
  const policy = Object.values(objectivePolicies).find(({ id }) => id === objective.policyId);
  if (
    !same(objective, evaluation.objective) ||
    objective.label !== policy?.label ||
    objective.primaryMetricLabel !== policy.primaryMetricLabel
  ) {
    throw mismatch('objective diverges from evaluation.objective');
  }
}

function verifyAlternatives(
  { alternatives }: TaxStrategyTradeoffs,
  evaluation: TaxStrategyEvaluation,
): void {
  const diverging = 'alternatives diverge from evaluation';
  if (alternatives.length !== evaluation.alternatives.length) throw mismatch(diverging);
  const evaluated = new Map(evaluation.alternatives.map((entry) => [entry.candidateId, entry]));
  for (const alternative of alternatives) {
    const { candidateId } = alternative;
    if (!isSameJson(alternative, evaluated.get(candidateId))) {
      throw mismatch(`${diverging} (candidate ${candidateId})`);
    }
  }
}

function verifyComparedMetrics(
  { dimensions }: TaxStrategyTradeoffs,
  { comparison }: TaxStrategyEvaluation,
): void {
  for (const group of Object.keys(METRIC_GROUPS) as MetricGroupName[]) {
    const told = group
      .split('.')
      .reduce<unknown>((section, name) => (section as JsonRecord)[name], dimensions);
    const derived = comparedMetrics(comparison, group);
    if ((told === null) !== (derived === null)) throw divergingMetric(group);
    verifyMetrics(group, told as Metrics, derived ?? {});
  }
}

type Metrics = Readonly<Record<string, TradeoffMetric>>;

function verifyMetrics(group: string, told: Metrics, derived: Metrics): void {
  for (const [name, metric] of Object.entries(derived)) {
    if (!isSameJson(told[name], metric)) throw divergingMetric(`${group}.${name}`);
  }
}

const divergingMetric = (path: string) =>
  mismatch(`dimension metric ${path} diverges from evaluation.comparison`);

function verifySurvivorMetrics(
  { dimensions: { survivor } }: TaxStrategyTradeoffs,
  evaluation: TaxStrategyEvaluation,
): void {
  if (survivor.status === 'absent') return;
  const { firstSurvivorYear, status: _, filingStatusPath: __, ...metrics } = survivor;
  if (!evaluation.comparison.annual.some(({ year }) => year === firstSurvivorYear)) {
    throw mismatch('survivor.firstSurvivorYear is not present in evaluation.comparison.annual');
  }
  verifyMetrics('survivor', metrics, survivorMetrics(evaluation, firstSurvivorYear));
}

function verifySurvivorYears(
  { dimensions }: TaxStrategyTradeoffs,
  evaluation: TaxStrategyEvaluation,
  { baselineYears, proposalYears }: LedgerYears,
): void {
  let derived: SurvivorDimension;
  try {
    derived = buildSurvivorDimension(evaluation, baselineYears, proposalYears);
  } catch (cause) {
    throw mismatch(cause instanceof Error ? cause.message : String(cause), { cause });
  }
  if (!isSameJson(dimensions.survivor, derived)) {
    throw mismatch('survivor section diverges from derivation from supplied ledger years');
  }
}
