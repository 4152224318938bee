/*
 * Describes the form of a tax action in zod schemas and joins it to the rules on how its members
 * must agree. The strict objects check each member and refuse unknown ones; `withIssues` then adds
 * the contradictions found by a function from `actionRefinements.ts`. Evaluations, views and
 * comparison sides share one base and differ in their limitations, their list of rules and the
 * balance check on allocations.
 */
import * as z from 'zod';
import { actionReasonSchema } from '../../model/actionReasons.ts';
import {
  idSchema,
  positiveUsdCentsSchema,
  usdCentsSchema,
  withRules,
} from '../../model/fieldKinds.ts';
import type { PlanIssue } from '../../model/planIssue.ts';
import {
  retirementActionKindSchema,
  retirementActionYearSchema,
} from '../../model/retirementActions.ts';
import type { ScenarioActionRow } from '../actionRows.ts';
import { conservesCents, evaluationActionIssues, viewActionIssues } from './actionRefinements.ts';

/**
 * A request must be for more than 0 cents, while a refused action has to be able to say that it
 * executed 0.
 */
const amounts = {
  requestedAmountCents: positiveUsdCentsSchema,
  executedAmountCents: usdCentsSchema,
  unexecutedAmountCents: usdCentsSchema,
};

const allocationSchema = z.strictObject({
  allocationId: idSchema,
  sourceAccountId: idSchema,
  resolution: z.enum(['resolved', 'unresolved']),
  ...amounts,
});

/**
 * `charityDesignationId` is plain text, so ' ' gets through here and is left to the rules: for a
 * gift, evaluations and comparison sides refuse it, and views accept it.
 */
const actionSchema = z.strictObject({
  actionId: idSchema,
  kind: retirementActionKindSchema,
  year: retirementActionYearSchema,
  personId: idSchema.nullable(),
  destinationAccountId: idSchema.nullable(),
  charityDesignationId: z.string().nullable(),
  ...amounts,
  readiness: z.enum(['actionable', 'nonActionable']),
  outcome: z.enum(['executed', 'partial', 'refused', 'unsupported']),
  sourceAllocations: z.array(allocationSchema),
  reasons: z.array(actionReasonSchema),
});

/** What a figure assumes or leaves out, for its reader. */
export const limitationSchema = z.strictObject({
  ruleId: idSchema,
  classification: z.string(),
  errorDirection: z.string(),
  note: z.string(),
});

const disclosedActionSchema = actionSchema.extend({ limitations: z.array(limitationSchema) });

/** An action that the proposal plans, and how far its projection carries it out. */
export const evaluationActionSchema = withIssues(disclosedActionSchema, evaluationActionIssues);
export const viewActionSchema = withIssues(disclosedActionSchema, viewActionIssues);

/** One plan's side of a compared action. */
export const comparisonSideSchema = withIssues(
  actionSchema.extend({ sourceAllocations: z.array(allocationSchema.refine(conservesCents)) }),
  evaluationActionIssues,
);

export type Limitation = z.output<typeof limitationSchema>;
export type EvaluationAction = z.output<typeof evaluationActionSchema>;

/**
 * Returns the type it was given, not a wider one, so `z.output` still finds the members that a
 * schema adds, such as `limitations`.
 */
function withIssues<Schema extends z.ZodType<ScenarioActionRow>>(
  schema: Schema,
  issuesOf: (action: ScenarioActionRow) => readonly PlanIssue[],
): Schema {
  return withRules(schema, (action, addIssue) => {
    for (const { path, message } of issuesOf(action)) addIssue(path, message);
  });
}
