/*
 * Checks that healthcare settings come through parsing whole and in order, that a half-answered
 * `ssa44` is refused, and that the generated JSON schema describes the fields of marketplace
 * contracts.
 */
import { expect, test } from 'vitest';
import * as z from 'zod';
import { healthcareConfigSchema } from './healthcare.ts';

const healthcare = {
  pre65MonthlyPremiumPerPerson: 720,
  applyAcaCredit: true,
  acaYears: [],
  acaYearsRemoved: [{ edit: 'exampleNoLongerMatched', years: [2026, 2027] }],
  medicareExtrasMonthlyPerPerson: 190,
  ssa44: { survivorYears: true, retirementYears: false },
};

test('all that is known of healthcare is kept, in its order', () => {
  const shuffled = Object.fromEntries(Object.entries(healthcare).reverse());
  expect(JSON.stringify(healthcareConfigSchema.parse(shuffled))).toBe(JSON.stringify(healthcare));
});

test('an answer is needed for both events after which surcharges are redetermined', () => {
  const ssa44 = { survivorYears: true };
  const { error } = healthcareConfigSchema.safeParse({ ...healthcare, ssa44 });
  expect(error?.issues.map(({ path }) => path)).toEqual([['ssa44', 'retirementYears']]);
});

test('every field of a marketplace contract explains itself to readers of the schema', () => {
  const { acaYears, acaYearsRemoved } = z.toJSONSchema(healthcareConfigSchema).properties ?? {};
  // Wrapping the two fields in `properties` makes the walk yield them as well as what lies below
  // them.
  const fields = [...fieldsOf({ properties: { acaYears, acaYearsRemoved } })];
  // Without this, the next check would also pass if the walk found nothing.
  expect(fields).toContainEqual(['slcspBenchmarkPremiumByMonth', expect.any(String)]);
  expect(fields.filter(([, description]) => !description)).toEqual([]);
});

/** The names and descriptions of all fields, however deep. */
function* fieldsOf(schema: unknown): Generator<[name: string, description: unknown]> {
  if (typeof schema !== 'object' || schema === null) return;
  for (const [key, value] of Object.entries(schema)) {
    // The keys below `properties` are field names, and their values are schemas. The recursion
    // after this block enters each value, so fields inside list items or unions are found too.
    if (key === 'properties') {
      for (const [name, field] of Object.entries(value)) {
        yield [name, Object(field).description];
      }
    }
    yield* fieldsOf(value);
  }
}
