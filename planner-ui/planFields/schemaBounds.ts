import * as z from 'zod';
import { planObjectSchema } from '#engine/model/plan.ts';

/** The limits of a number field. Each side has one kind of limit at most. */
export interface FieldBounds {
  readonly min?: number;
  readonly max?: number;
  /** Values must be greater than this. */
  readonly exclusiveMin?: number;
  /** Values must be less than this. */
  readonly exclusiveMax?: number;
}

type Schema = z.core.$ZodType;

/**
 * The limits that the plan's schema sets for the number at a path, with "N" for positions. If
 * records of several kinds have a member of this name, returns the limits of the first kind: for
 * "accounts.N.startAge", those of a pension. An annuity may start later, and its field has limits
 * of its own.
 */
export function boundsInSchema(key: string): FieldBounds | null {
  const found = key
    .split('.')
    .reduce<readonly Schema[]>(
      (schemas, name) => schemas.flatMap((schema) => membersOf(schema, name)),
      [planObjectSchema],
    );
  const [number] = found.flatMap(withoutWrapping).filter(({ _zod }) => _zod.def.type === 'number');
  return number ? limitsOf(number) : null;
}

function membersOf(schema: Schema, name: string): readonly Schema[] {
  return withoutWrapping(schema).flatMap((inner) => {
    const { def } = (inner as z.core.$ZodTypes)._zod;
    if (def.type === 'array') return def.element;
    if (def.type === 'record') return def.valueType;
    return def.type === 'object' && Object.hasOwn(def.shape, name) ? (def.shape[name] ?? []) : [];
  });
}

/**
 * The schemas that `schema` wraps if it is optional, nullable or a union, for example. Otherwise
 * `schema` itself.
 */
function withoutWrapping(schema: Schema): readonly Schema[] {
  const { def } = (schema as z.core.$ZodTypes)._zod;
  if (def.type === 'union') return def.options.flatMap(withoutWrapping);
  if (def.type === 'pipe') return withoutWrapping(def.in);
  return 'innerType' in def ? withoutWrapping(def.innerType) : [schema];
}

function limitsOf(number: Schema): FieldBounds | null {
  const { minimum, maximum, exclusiveMinimum, exclusiveMaximum } = z.toJSONSchema(number);
  const limits = {
    min: minimum,
    // `toJSONSchema` gives whole numbers this maximum if the schema sets none.
    max: maximum === Number.MAX_SAFE_INTEGER ? undefined : maximum,
    exclusiveMin: exclusiveMinimum,
    exclusiveMax: exclusiveMaximum,
  };
  const set = Object.entries(limits).filter(([, limit]) => limit !== undefined);
  return set.length === 0 ? null : Object.fromEntries(set);
}
