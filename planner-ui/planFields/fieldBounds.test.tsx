import { expect, test } from 'vitest';
import * as z from 'zod';
import { planObjectSchema } from '#engine/model/plan.ts';
import {
  boundsForPath,
  checkRange,
  type FieldBounds,
  notKeptNote,
  SCHEMA_FIELD_BOUNDS,
  shiftBounds,
} from './fieldBounds.ts';

const inWords = ({
  min,
  max,
  exclusiveMin,
  exclusiveMax,
}: { readonly [Side in keyof FieldBounds]?: unknown }) =>
  JSON.stringify({ min, max, exclusiveMin, exclusiveMax });

/** What the plan's schema lets each number be: several things where records of a list differ. */
function schemaBounds(): ReadonlyMap<string, ReadonlySet<string>> {
  const found = new Map<string, Set<string>>();
  const visit = (schema: z.core.JSONSchema.JSONSchema, path: readonly string[]) => {
    const { anyOf = [], oneOf = [], items, properties = {} } = schema;
    for (const choice of [...anyOf, ...oneOf]) visit(choice as typeof schema, path);
    if (items) visit(items as typeof schema, [...path, 'N']);
    for (const [name, member] of Object.entries(properties)) {
      visit(member as typeof schema, [...path, name]);
    }
    if (schema.type !== 'number') return;
    const bounds = inWords({
      min: schema.minimum,
      // Whole numbers without a limit of their own.
      max: schema.maximum === Number.MAX_SAFE_INTEGER ? undefined : schema.maximum,
      exclusiveMin: schema.exclusiveMinimum,
      exclusiveMax: schema.exclusiveMaximum,
    });
    found.getOrInsertComputed(path.join('.'), () => new Set()).add(bounds);
  };
  visit(z.toJSONSchema(planObjectSchema, { unrepresentable: 'any' }), []);
  return found;
}

test('fields have the limits of the plan’s schema', () => {
  const schema = schemaBounds();
  const others = [...SCHEMA_FIELD_BOUNDS].filter(([key, bounds]) => {
    const allowed = schema.get(key);
    return allowed?.size !== 1 || !allowed.has(inWords(bounds));
  });
  expect(others).toEqual([['accounts.N.startAge', { min: 40, max: 80 }]]);
  expect(schema.get('accounts.N.startAge')).toContain(inWords({ min: 40, max: 80 }));
});

test.each([
  ['household.people.1.longevity.planningAge', { min: 60, max: 120 }],
  ['accounts.0.allocation.stages.2027.fromYear', { min: 1900, max: 2200 }],
  // The plan keeps 0 to 1.
  ['accounts.12.qualifiedRatio', { min: 0, max: 100 }],
  ['household.people.0.name', null],
  ['constructor', null],
  ['', null],
  [undefined, null],
])('the limits of %s', (path, bounds) => {
  expect(boundsForPath(path)).toEqual(bounds);
});

test.each([
  [130, { min: 60, max: 120 }, 'at most 120', 'is above the highest allowed, 120'],
  [59, { min: 60, max: 120 }, 'at least 60', 'is below the lowest allowed, 60'],
  [0, { exclusiveMin: 0 }, 'more than 0', 'must be more than 0'],
  [1000, { exclusiveMin: -100, exclusiveMax: 1000 }, 'less than 1000', 'must be less than 1000'],
])('%d is refused and not kept: %j', (value, bounds, rule, reason) => {
  const { side, message } = checkRange(value, bounds);
  expect(message).toBe(`Must be ${rule}`);
  expect(notKeptNote(String(value), side, bounds)).toBe(`Not kept: ${value} ${reason}`);
});

test('a value at its limit passes, and one without limits', () => {
  const passed = { side: null, message: null };
  expect(checkRange(120, { min: 60, max: 120 })).toEqual(passed);
  expect(checkRange(-1e9, null)).toEqual(passed);
});

test('an age that is shown as a calendar year has its limits as years', () => {
  const bounds = boundsForPath('incomes.0.disability.onsetAge');
  expect(shiftBounds(bounds, 1961)).toEqual({ min: 2001, max: 2036 });
  expect(shiftBounds(null, 1961)).toBeNull();
});
