import * as z from 'zod';
import { isJsonScalar, isPlainRecord } from '../../foundation/jsonValues.ts';
import { actionReasonSchema } from '../../model/actionReasons.ts';
import { idSchema, variants } from '../../model/fieldKinds.ts';
import { readStored } from '../../model/readStored.ts';
import { fingerprintSchema } from '../../scenarios/contract.ts';
import { ANNUAL_VALUE_KEYS } from '../annualRows.ts';
import type { ScenarioPlanComparison } from '../compareScenarioPlans.ts';
import { comparisonSideSchema } from './actionShape.ts';
import { METRIC_GROUPS } from './tradeoffMetrics.ts';

/**
 * Whether a value is a comparison on which tax documents can rest. Its sections may have further
 * figures, because another version of the program may have stored it.
 */
export function isScenarioPlanComparisonShape(value: unknown): value is ScenarioPlanComparison {
  return readStored(comparisonSchema, value).ok && isFiniteJson(value);
}

const record = z.looseObject({});
const text = z.string();

/** Any whole number: comparisons do not limit years, so documents made from them must not. */
export const anyWhole = z.number().refine(Number.isInteger, 'Must be a whole number');

const scalar = z.looseObject({ baseline: z.number(), proposal: z.number(), delta: z.number() });
const nullableScalar = z.looseObject({
  baseline: z.number().nullable(),
  proposal: z.number().nullable(),
  delta: z.number().nullable(),
});

/**
 * The schema of one section of a comparison, with the figures of `METRIC_GROUPS` that documents
 * read.
 */
function figures<Kind extends z.ZodType>(group: keyof typeof METRIC_GROUPS, kind: Kind) {
  const names = Object.keys(METRIC_GROUPS[group].metrics);
  return z.looseObject(Object.fromEntries(names.map((name) => [name, kind])));
}

const scalars = z.record(text, scalar);

const scheduleDiagnosticSchema = variants('kind', [
  z.looseObject({
    kind: z.literal('actionYearMismatch'),
    actionId: idSchema,
    expectedYear: anyWhole,
    actualYear: anyWhole,
  }),
  z.looseObject({
    kind: z.literal('duplicateActionId'),
    actionId: idSchema,
    inputIndexes: z.array(anyWhole).min(2),
  }),
  z.looseObject({
    kind: z.literal('executionSequenceConflict'),
    actionId: idSchema,
    year: anyWhole,
    scheduledDate: text.nullable(),
    executionSequence: anyWhole,
    collidingActionIds: z.array(idSchema).min(2),
    reason: actionReasonSchema.refine(({ code }) => code === 'action-sequence-conflict'),
  }),
]);

const actionRowSchema = z
  .looseObject({
    actionId: idSchema,
    baseline: comparisonSideSchema.nullable(),
    proposal: comparisonSideSchema.nullable(),
    baselineScheduleDiagnostics: z.array(scheduleDiagnosticSchema),
    proposalScheduleDiagnostics: z.array(scheduleDiagnosticSchema),
  })
  .refine(({ actionId, baseline, proposal, ...diagnostics }) => {
    const told = [
      ...(baseline === null ? [] : [baseline]),
      ...(proposal === null ? [] : [proposal]),
      ...diagnostics.baselineScheduleDiagnostics,
      ...diagnostics.proposalScheduleDiagnostics,
    ];
    return told.length > 0 && told.every((entry) => entry.actionId === actionId);
  });

const annualSchema = z
  .array(
    z.looseObject({
      year: anyWhole,
      values: z.looseObject(
        Object.fromEntries(ANNUAL_VALUE_KEYS.map((key) => [key, nullableScalar])),
      ),
    }),
  )
  .refine((rows) =>
    rows.every(({ year }, index) => index === 0 || year > (rows[index - 1]?.year ?? 0)),
  );

const comparisonSchema = z.looseObject({
  // Any text: the evaluation checks which convention it is, because it can report what is wrong.
  moneyBasis: z.looseObject({ deltaConvention: text }),
  provenance: z.looseObject({
    startYear: anyWhole,
    baselineSnapshotHash: fingerprintSchema,
    proposalSnapshotHash: fingerprintSchema,
  }),
  headline: figures('lifetimeTax', record),
  spending: figures('afterTaxSpending', scalar),
  income: scalars,
  withdrawals: scalars,
  irmaa: figures('medicareIrmaa', scalar),
  aca: figures('acaPremiumTaxCredit', scalar),
  estate: figures('estate', scalar).extend({ byCategory: scalars }),
  annual: annualSchema,
  actionRows: z.array(actionRowSchema),
  spendingCapacity: figures('afterTaxSpending.capacity', nullableScalar)
    .extend({
      baselineConverged: z.boolean(),
      proposalConverged: z.boolean(),
      baselineSimulationCount: anyWhole,
      proposalSimulationCount: anyWhole,
      baselineLimitingConstraint: z.enum(['depletion', 'estate-floor']).nullable(),
      proposalLimitingConstraint: z.enum(['depletion', 'estate-floor']).nullable(),
      baselineDiagnostics: z.array(text),
      proposalDiagnostics: z.array(text),
    })
    .nullable(),
  risk: figures('successAdjustments', record)
    .extend({
      ...figures('estate.percentiles', record).shape,
      provenance: record,
      depletionProbabilityByYear: z.array(
        z.looseObject({ year: anyWhole, cumulativeProbability: record }),
      ),
    })
    .nullable(),
});

/**
 * Whether a value is JSON with finite numbers, even in parts unknown to `comparisonSchema`. Members
 * may be undefined. Goes through a list instead of recursing, because a stored value may be nested
 * deeply.
 */
function isFiniteJson(root: unknown): boolean {
  const open = [root];
  for (const value of open) {
    if (Array.isArray(value) || isPlainRecord(value)) {
      for (const inner of Object.values(value)) open.push(inner);
    } else if (value !== undefined && !isJsonScalar(value)) {
      return false;
    }
  }
  return true;
}
