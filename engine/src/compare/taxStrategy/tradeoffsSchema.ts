import * as z from 'zod';
import { canonicalScenarioJson } from '../../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { laterRepeats } from '../../model/checks/repeats.ts';
import { variants, wholeNumber, withRules } from '../../model/fieldKinds.ts';
import type { AddIssue } from '../../model/planIssue.ts';
import { fingerprintSchema } from '../../scenarios/contract.ts';
import { textFingerprint } from '../../scenarios/planSnapshotHash.ts';
import type { NullableScalarComparison } from '../figures.ts';
import { parseTaxDocument } from './documentErrors.ts';
import { alternativeSchema, objectiveShape, provenanceShape } from './evaluationSchema.ts';
import {
  CURRENT_TAX_STRATEGY_TRADEOFFS_VERSION,
  isAdverse,
  TAX_STRATEGY_TRADEOFFS_KIND,
} from './storedFormat.ts';
import { type BetterDirection, METRIC_GROUPS, SURVIVOR_METRICS } from './tradeoffMetrics.ts';

/** A figure of two plans, with the better direction and whether the change is for the worse. */
function metricSchema<Side extends z.ZodType<number | null>>(side: Side, better: BetterDirection) {
  return withRules(
    z.strictObject({
      baseline: side,
      proposal: side,
      delta: side,
      betterDirection: z.literal(better),
      adverse: z.boolean().nullable(),
    }),
    (metric, addIssue) => refineMetricEntry(metric as TradeoffMetric, addIssue),
  );
}

const amount = z.number();
const amountOrNull = amount.nullable();

function metricSchemas<Name extends string, Side extends z.ZodType<number | null>>(
  side: Side,
  metrics: Readonly<Record<Name, BetterDirection>>,
) {
  const schemas = Object.entries<BetterDirection>(metrics).map(([name, better]) => [
    name,
    metricSchema(side, better),
  ]);
  return Object.fromEntries(schemas) as Record<Name, ReturnType<typeof metricSchema<Side>>>;
}

const dimensionsSchema = z.strictObject({
  presentationContract: z.literal('all-dimensions-always-present-no-cross-dimension-ranking'),
  lifetimeTax: z.strictObject({
    ...metricSchemas(amount, METRIC_GROUPS.lifetimeTax.metrics),
    // Null for a plan whose money lasts.
    depletionYear: metricSchema(amountOrNull, METRIC_GROUPS.lifetimeTax.metrics.depletionYear),
  }),
  afterTaxSpending: z.strictObject({
    ...metricSchemas(amount, METRIC_GROUPS.afterTaxSpending.metrics),
    capacity: z
      .strictObject(metricSchemas(amountOrNull, METRIC_GROUPS['afterTaxSpending.capacity'].metrics))
      .nullable(),
  }),
  medicareIrmaa: z.strictObject(metricSchemas(amount, METRIC_GROUPS.medicareIrmaa.metrics)),
  acaPremiumTaxCredit: z.strictObject(
    metricSchemas(amount, METRIC_GROUPS.acaPremiumTaxCredit.metrics),
  ),
  successAdjustments: z
    .strictObject(metricSchemas(amount, METRIC_GROUPS.successAdjustments.metrics))
    .nullable(),
  estate: z.strictObject({
    ...metricSchemas(amount, METRIC_GROUPS.estate.metrics),
    percentiles: z
      .strictObject(metricSchemas(amount, METRIC_GROUPS['estate.percentiles'].metrics))
      .nullable(),
  }),
  survivor: variants('status', [
    z.strictObject({
      status: z.literal('evidence'),
      firstSurvivorYear: wholeNumber(1, 9999),
      /** The proposal's filing statuses from `firstSurvivorYear` on, without repeats in a row. */
      filingStatusPath: z
        .array(z.enum(['single', 'marriedFilingJointly', 'qualifyingSurvivingSpouse']))
        .min(1),
      ...metricSchemas(amountOrNull, SURVIVOR_METRICS),
    }),
    z.strictObject({
      status: z.literal('absent'),
      reason: z.enum([
        'ledger-years-not-supplied',
        'no-survivor-phase',
        'survivor-window-mismatch',
      ]),
    }),
  ]),
});

const tradeoffsSchema = withRules(
  z.strictObject({
    kind: z.literal(TAX_STRATEGY_TRADEOFFS_KIND),
    version: z.literal(CURRENT_TAX_STRATEGY_TRADEOFFS_VERSION),
    provenance: z.strictObject({ ...provenanceShape, evaluationHash: fingerprintSchema }),
    objective: z.strictObject({ ...objectiveShape, scope: z.literal('single-objective') }),
    dimensions: dimensionsSchema,
    alternatives: z.array(alternativeSchema),
  }),
  checkAlternatives,
);

/** Two plans side by side in seven respects, none of which outranks another. */
export type TaxStrategyTradeoffs = z.output<typeof tradeoffsSchema>;
type TradeoffDimensions = TaxStrategyTradeoffs['dimensions'];
export type SurvivorDimension = TradeoffDimensions['survivor'];

export interface TradeoffMetric extends NullableScalarComparison {
  readonly betterDirection: BetterDirection;
  readonly adverse: boolean | null;
}

/** Reads new or stored tradeoffs. Throws `MalformedTaxDocumentError` if they are invalid. */
export function parseTaxStrategyTradeoffs(value: unknown): TaxStrategyTradeoffs {
  return parseTaxDocument('The tax strategy tradeoffs', tradeoffsSchema, value);
}

export const canonicalTaxStrategyTradeoffsJson = (tradeoffs: TaxStrategyTradeoffs): string =>
  canonicalScenarioJson(tradeoffs);

export const taxStrategyTradeoffsHash = (tradeoffs: TaxStrategyTradeoffs): string =>
  textFingerprint(canonicalTaxStrategyTradeoffsJson(tradeoffs));

/** Adds to a compared figure which direction is better, and whether the change is for the worse. */
export function metricFromComparison(
  { baseline, proposal, delta }: NullableScalarComparison,
  betterDirection: BetterDirection,
): TradeoffMetric {
  return { baseline, proposal, delta, betterDirection, adverse: isAdverse(delta, betterDirection) };
}

export function deltaOf(baseline: number | null, proposal: number | null): number | null {
  return baseline === null || proposal === null ? null : proposal - baseline;
}

function refineMetricEntry(
  { baseline, proposal, delta, betterDirection, adverse }: TradeoffMetric,
  addIssue: AddIssue,
): void {
  if (delta !== deltaOf(baseline, proposal)) {
    addIssue(
      ['delta'],
      'delta must equal proposal − baseline when both sides are non-null; else null',
    );
  }
  if (adverse !== isAdverse(delta, betterDirection)) {
    addIssue(['adverse'], 'adverse must match the sign rule for betterDirection and delta');
  }
}

function checkAlternatives(
  { alternatives }: { readonly alternatives: readonly { readonly candidateId: string }[] },
  addIssue: AddIssue,
): void {
  const repeats = laterRepeats(alternatives, ({ candidateId }) => [candidateId]);
  for (const [index, { candidateId }] of alternatives.entries()) {
    const before = alternatives[index - 1];
    if (repeats.has(index)) {
      addIssue(
        ['alternatives', index, 'candidateId'],
        `duplicate candidateId "${candidateId}" in alternatives`,
      );
    }
    if (before !== undefined && compareCodeUnits(before.candidateId, candidateId) >= 0) {
      addIssue(
        ['alternatives', index],
        'alternatives must be in ascending candidateId order by UTF-16 code-unit compare',
      );
    }
  }
}
