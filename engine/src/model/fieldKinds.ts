import * as z from 'zod';
import { CIVIL_ISO_DATE, isCivilIsoDate } from '../params/civilDates.ts';
import type { AddIssue } from './planIssue.ts';

// The pages' content policy forbids generated code. This must run before a schema is made.
z.config({ jitless: true });

export const idSchema = z.string().min(1);

const stableId = nonBlankText('Identifier must not be blank');
export const planIdSchema = stableId.brand<'PlanId'>();
export const personIdSchema = stableId.brand<'PersonId'>();
export const accountIdSchema = stableId.brand<'AccountId'>();
export const actionIdSchema = stableId.brand<'ActionId'>();
export const allocationIdSchema = stableId.brand<'AllocationId'>();

export type PersonId = z.output<typeof personIdSchema>;
export type AccountId = z.output<typeof accountIdSchema>;
export type ActionId = z.output<typeof actionIdSchema>;
export type AllocationId = z.output<typeof allocationIdSchema>;

/** `YYYY-MM-DD`, whether or not a calendar has the day. */
export const isoDate = z.string().regex(CIVIL_ISO_DATE, 'expected YYYY-MM-DD');
export const civilDate = isoDate.refine(isCivilIsoDate, 'expected a real canonical civil date');
export const isoTimestamp = z.string().min(1);

export const pct = z.number().gt(-100).lt(1000);
export const nonNegative = z.number().min(0);
export const calendarYear = wholeNumber(1900, 2200);

/** Two characters for a state, such as `KY`. Lower case is accepted, too. */
export const stateCode = z.string().length(2);

const cents = anyWholeNumber()
  .max(Number.MAX_SAFE_INTEGER)
  .refine((amount) => !Object.is(amount, -0), 'Amount must not be negative zero');
export const usdCentsSchema = cents.min(0).brand<'UsdCents'>();
export const positiveUsdCentsSchema = cents.gt(0).brand<'UsdCents' | 'PositiveUsdCents'>();

/** An exact amount of US cents; plan dollars are plain numbers. */
export type UsdCents = z.output<typeof usdCentsSchema>;
export type PositiveUsdCents = z.output<typeof positiveUsdCentsSchema>;

/** Who or what asserted a fact, and as of which day. */
export const assertedFactProvenanceSchema = z.object({
  source: nonBlankText(
    'provenance.source must be non-blank after trimming; provide the asserting source',
  ),
  asOf: z
    .string()
    .regex(CIVIL_ISO_DATE, 'provenance.asOf must be an ISO date (YYYY-MM-DD)')
    .refine(isCivilIsoDate, 'provenance.asOf must be a real calendar date (YYYY-MM-DD)'),
});

export const asPersonId = (value: unknown): PersonId => personIdSchema.parse(value);
export const asAccountId = (value: unknown): AccountId => accountIdSchema.parse(value);
export const asActionId = (value: unknown): ActionId => actionIdSchema.parse(value);
export const asAllocationId = (value: unknown): AllocationId => allocationIdSchema.parse(value);

/**
 * Returns a valid amount as it is. Runs the schema only for an invalid one, to throw its error,
 * because the schema takes much longer.
 */
export function asUsdCents(value: unknown): UsdCents {
  return isUsdCents(value) ? value : usdCentsSchema.parse(value);
}

export function asPositiveUsdCents(value: unknown): PositiveUsdCents {
  return positiveUsdCentsSchema.parse(value);
}

export function isUsdCents(value: unknown): value is UsdCents {
  return Number.isSafeInteger(value) && Number(value) >= 0 && !Object.is(value, -0);
}

/**
 * Adds rules to the schema of a record or list. They do not run if anything in it has the wrong
 * shape. They do run if a value is out of bounds or does not match its pattern, so they must
 * tolerate such values.
 */
export function withRules<Schema extends z.ZodType>(
  schema: Schema,
  rules: (value: z.output<Schema>, addIssue: AddIssue) => void,
): Schema {
  return schema.superRefine(
    (value, context) => {
      rules(value, (path, message) => {
        context.addIssue({ code: 'custom', path: [...path], message });
      });
    },
    { when: ({ issues }) => !issues.some(({ code }) => WRONG_SHAPE.has(code)) },
  );
}

const WRONG_SHAPE: ReadonlySet<string | undefined> = new Set([
  'invalid_type',
  'invalid_value',
  'invalid_union',
  'unrecognized_keys',
  'invalid_key',
  'invalid_element',
]);

/** A choice between records that differ in the value of `member`. */
export function variants<
  Member extends string,
  const Records extends readonly [z.core.$ZodTypeDiscriminable, ...z.core.$ZodTypeDiscriminable[]],
>(member: Member, records: Records) {
  return z.discriminatedUnion(member, records, {
    error: ({ code }) => (code === 'invalid_union' ? 'Invalid input' : undefined),
  });
}

export function wholeNumber(min: number, max = Number.MAX_SAFE_INTEGER) {
  return anyWholeNumber().min(min).max(max);
}

export function nonBlankText(message: string) {
  return z.string().refine((text) => text.trim() !== '', message);
}

/** Not `z.int()`: it calls a fraction a wrong type, and `withRules` would then skip its rules. */
function anyWholeNumber() {
  return z.number().refine(Number.isInteger, 'Must be a whole number');
}
