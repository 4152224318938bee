/*
 * Defines the form of a tax strategy evaluation and the rules that tie its parts to the comparison
 * inside it. Parsing first checks the shape, then runs rules that derive provenance, confidence
 * and actions from the comparison again and report each difference as an issue. The derivations
 * are exported because the builder fills the document with the same functions, so building and
 * checking cannot drift apart. The canonical text and the hash of an evaluation are also made
 * here, and documents derived from it share its provenance and objective shapes.
 */
import * as z from 'zod';
import { canonicalScenarioJson } from '../../foundation/canonicalJson.ts';
import { same } from '../../foundation/plainData.ts';
import { laterRepeats } from '../../model/checks/repeats.ts';
import { idSchema, wholeNumber, withRules } from '../../model/fieldKinds.ts';
import type { AddIssue } from '../../model/planIssue.ts';
import { fingerprintSchema } from '../../scenarios/contract.ts';
import { textFingerprint } from '../../scenarios/planSnapshotHash.ts';
import type { ScenarioActionRow } from '../actionRows.ts';
import type { ScenarioPlanComparison } from '../compareScenarioPlans.ts';
import { type EvaluationAction, evaluationActionSchema, limitationSchema } from './actionShape.ts';
import { anyWhole, isScenarioPlanComparisonShape } from './comparisonShape.ts';
import { parseTaxDocument } from './documentErrors.ts';
import {
  CURRENT_TAX_STRATEGY_EVALUATION_VERSION,
  type LawDataName,
  lawDataNames,
  PUBLISHED_INCOME_TAX_YEARS,
  TAX_STRATEGY_EVALUATION_KIND,
} from './storedFormat.ts';

/** Where the figures come from, in an evaluation and in the two kinds of documents made from it. */
export const provenanceShape = {
  startYear: anyWhole,
  baselineSnapshotHash: fingerprintSchema,
  proposalSnapshotHash: fingerprintSchema,
  engineVersion: z.string(),
  parameterBasis: z.strictObject({
    dataAsOf: z.enum(lawDataNames),
    basis: z.string(),
    /**
     * The compared years whose income-tax law the program did not contain, so that the law of other
     * years was used.
     */
    standInYears: z.array(anyWhole),
  }),
};

/** The objective by which the proposal is judged, with its names from `objectivePolicies`. */
export const objectiveShape = {
  policyId: z.string(),
  label: z.string(),
  primaryMetricLabel: z.string(),
};

/** Another candidate for the same objective. */
export const alternativeSchema = z.strictObject({
  candidateId: idSchema,
  label: z.string(),
  source: z.string(),
  category: z.string(),
  recommendationState: z.string(),
  primaryValue: z.number(),
  eligible: z.boolean(),
  lossReason: z.string().nullable(),
  deltas: z.strictObject({
    endingAfterTaxEstate: z.number(),
    endingNetWorth: z.number(),
    lifetimeTax: z.number(),
    moneyLastsYears: z.number(),
  }),
});

/** Keeps the value as it is. Its text is hashed, so nothing may be left out of it. */
const comparisonSchema = z.unknown().superRefine((input, context) => {
  // The cast below rests on this type guard alone. The schema itself accepts unknown input and
  // adds no conversion.
  if (isScenarioPlanComparisonShape(input)) return;
  const message = 'comparison is not a structurally valid ScenarioPlanComparison';
  // This code marks a wrong shape, so that `withRules` skips the rules that read the comparison.
  context.addIssue({ code: 'invalid_type', expected: 'object', input, message });
}) as z.ZodType<ScenarioPlanComparison>;

/**
 * Unknown members are refused at this level and in the nested strict objects, while the comparison
 * may carry further figures. A new member of the evaluation therefore has to be added here before
 * the builder can write it.
 */
const evaluationSchema = withRules(
  z.strictObject({
    kind: z.literal(TAX_STRATEGY_EVALUATION_KIND),
    version: z.literal(CURRENT_TAX_STRATEGY_EVALUATION_VERSION),
    provenance: z.strictObject(provenanceShape),
    objective: z.strictObject(objectiveShape),
    comparison: comparisonSchema,
    actions: z.array(evaluationActionSchema),
    constraints: z.array(z.string()),
    alternatives: z.array(alternativeSchema),
    limitations: z.array(limitationSchema),
    confidence: z.strictObject({
      basis: z.literal('exactLedger'),
      stochastic: z
        .strictObject({ pathCount: wholeNumber(1), seed: z.number(), model: z.string() })
        .nullable(),
    }),
  }),
  (evaluation, addIssue) => {
    // The checks add issues instead of throwing, so one failed parse can report problems from all
    // three. They may read the comparison freely, since they run only once its shape is known to
    // be right.
    checkProvenance(evaluation, addIssue);
    checkConfidence(evaluation, addIssue);
    checkActions(evaluation, addIssue);
  },
);

export type TaxStrategyEvaluation = z.output<typeof evaluationSchema>;

/** Reads a new or a stored evaluation. Throws `MalformedTaxDocumentError` if it is invalid. */
export function parseTaxStrategyEvaluation(value: unknown): TaxStrategyEvaluation {
  return parseTaxDocument('The tax strategy evaluation', evaluationSchema, value);
}

export const canonicalTaxStrategyEvaluationJson = (evaluation: TaxStrategyEvaluation): string =>
  canonicalScenarioJson(evaluation);

/**
 * Covers the whole evaluation, including the embedded comparison and the limitations, so a change
 * to a disclosed note counts as much as a change to a figure.
 */
export const taxStrategyEvaluationHash = (evaluation: TaxStrategyEvaluation): string =>
  textFingerprint(canonicalTaxStrategyEvaluationJson(evaluation));

/**
 * The compared years whose income-tax law is missing in the document's law data, which may be older
 * than the program's.
 */
export function standInYearsFromComparison(
  { annual }: ScenarioPlanComparison,
  lawData: LawDataName,
): number[] {
  // If the law data held 2025 and 2026, compared years 2025 to 2028 would give [2027, 2028]. The
  // result keeps the order of the annual rows, which matters because the stored list is compared
  // with it as a whole.
  const published: readonly number[] = PUBLISHED_INCOME_TAX_YEARS[lawData];
  return annual.map(({ year }) => year).filter((year) => !published.includes(year));
}

/** The actions that the proposal plans, in the order of the rows. */
export function proposalActionRows({ actionRows }: ScenarioPlanComparison): ScenarioActionRow[] {
  // A row whose proposal is null becomes an empty list and drops out, so positions here can differ
  // from positions in `actionRows`.
  return actionRows.flatMap(({ proposal }) => proposal ?? []);
}

export function confidenceFromComparison({
  risk,
}: ScenarioPlanComparison): TaxStrategyEvaluation['confidence'] {
  // A null `risk` means that no simulation accompanies the comparison, and the confidence then
  // rests on the ledger alone.
  if (risk === null) return { basis: 'exactLedger', stochastic: null };
  // The shape check proves only that `risk.provenance` is a record. The types of `pathCount` and
  // `seed` are enforced by the confidence schema when the evaluation is parsed.
  const { pathCount, seed, model } = risk.provenance;
  return {
    basis: 'exactLedger',
    stochastic: { pathCount, seed, model: canonicalScenarioJson(model) },
  };
}

function checkProvenance(
  { provenance, comparison }: TaxStrategyEvaluation,
  addIssue: AddIssue,
): void {
  if (provenance.startYear !== comparison.provenance.startYear) {
    addIssue(
      ['provenance', 'startYear'],
      'evaluation provenance.startYear must match comparison.provenance.startYear',
    );
  }
  for (const hash of ['baselineSnapshotHash', 'proposalSnapshotHash'] as const) {
    if (provenance[hash] !== comparison.provenance[hash]) {
      addIssue(['provenance', hash], `evaluation provenance.${hash} must match comparison`);
    }
  }
  // The annotation widens the type to any string, because the shape check accepts any text here.
  // The rule has to be able to meet another convention and report it.
  const { deltaConvention }: { readonly deltaConvention: string } = comparison.moneyBasis;
  if (deltaConvention !== 'proposal-minus-baseline') {
    addIssue(
      ['comparison', 'moneyBasis', 'deltaConvention'],
      "deltaConvention must be 'proposal-minus-baseline'",
    );
  }
  const { dataAsOf, standInYears } = provenance.parameterBasis;
  // Uses the law data named in the document, not the program's current one. A stored evaluation
  // thus stays valid after the program gains the law of further years.
  if (!same(standInYears, standInYearsFromComparison(comparison, dataAsOf))) {
    addIssue(
      ['provenance', 'parameterBasis', 'standInYears'],
      'provenance.parameterBasis.standInYears must match stand-in years derived from comparison.annual',
    );
  }
}

function checkConfidence(
  { confidence: { stochastic }, comparison }: TaxStrategyEvaluation,
  addIssue: AddIssue,
): void {
  // Null exactly when the comparison has no risk section, so the two branches below require both
  // sides to be absent or both to be present.
  const expected = confidenceFromComparison(comparison).stochastic;
  const refuse = (message: string, ...member: string[]) =>
    addIssue(['confidence', 'stochastic', ...member], message);
  if (expected === null) {
    if (stochastic !== null) {
      refuse('confidence.stochastic must be null when comparison.risk is null');
    }
    return;
  }
  if (stochastic === null) {
    refuse('confidence.stochastic is required when comparison.risk is present');
    return;
  }
  for (const member of ['pathCount', 'seed'] as const) {
    if (stochastic[member] !== expected[member]) {
      refuse(
        `confidence.stochastic.${member} must match comparison.risk.provenance.${member}`,
        member,
      );
    }
  }
  // The model is held as canonical JSON text, so a plain string comparison is enough even though
  // the source is a nested value.
  if (stochastic.model !== expected.model) {
    refuse(
      'confidence.stochastic.model must be the canonical JSON of comparison.risk.provenance.model',
      'model',
    );
  }
}

function checkActions({ actions, comparison }: TaxStrategyEvaluation, addIssue: AddIssue): void {
  const { actionRows } = comparison;
  for (const index of laterRepeats(actions, ({ actionId }) => [actionId])) {
    const id = actions[index]?.actionId;
    addIssue(['actions', index], `duplicate actionId "${id}" in evaluation.actions`);
  }
  // Checked apart from the actions, because a row without a proposal side never reaches
  // `evaluation.actions`, and a repeated id there would otherwise go unnoticed.
  for (const index of laterRepeats(actionRows, ({ actionId }) => [actionId])) {
    const id = actionRows[index]?.actionId;
    const path = ['comparison', 'actionRows', index];
    addIssue(path, `duplicate actionId "${id}" in comparison.actionRows`);
  }
  const rows = proposalActionRows(comparison);
  // Needed besides the loop below, which runs over the rows and so would never look at surplus
  // actions.
  if (actions.length !== rows.length) {
    addIssue(
      ['actions'],
      'evaluation.actions length must match the proposal-side comparison.actionRows length',
    );
  }
  for (const [index, row] of rows.entries()) {
    const action = actions[index];
    // A missing action is skipped because the length rule has already reported it: three rows and
    // no actions give one issue, not four. The others are matched by position, so the same actions
    // in another order are refused.
    if (action === undefined || evaluationActionMatchesProposalRow(action, row)) continue;
    addIssue(
      ['actions', index],
      'evaluation.actions[index] must match comparison.actionRows proposal-side row (actionId, kind, year, identities, readiness, outcome, amounts, sourceAllocations, reasons)',
    );
  }
}

/**
 * Whether an action of the evaluation equals a row of the comparison, apart from `limitations`,
 * which only the evaluation has.
 */
export const evaluationActionMatchesProposalRow = (
  { limitations: _, ...action }: EvaluationAction,
  row: ScenarioActionRow,
): boolean => same(action, row);
