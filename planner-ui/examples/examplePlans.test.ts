/*
 * Holds the example library to its rules without projecting any money: the list matches the
 * household files, builds repeat without sharing objects, texts quote real titles, and each
 * scenario changes its plan. The parametrised tests take their cases from `EXAMPLE_PLANS`, so a
 * new example is covered as soon as it is listed. The last three tests pin what single scenarios
 * remove or leave alone.
 */
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { EXAMPLE_FIXED_NOW_ISO } from './exampleClock.ts';
import { EXAMPLE_PLANS, getExampleById } from './examplePlans.ts';
import { exampleOf } from './testing/exampleOf.ts';

test('lists every household once', () => {
  // Loads each household module at once, so an export there that is not a listed entry fails the
  // comparison.
  const households = import.meta.glob('./households/*.ts', { eager: true });
  const entries = Object.values(households).flatMap((file) => Object.values(file as object));
  expect(new Set(EXAMPLE_PLANS)).toEqual(new Set(entries));
  // The sets above hide repeats, so this count is what catches an entry listed twice or an id used
  // twice.
  expect(new Set(EXAMPLE_PLANS.map(({ id }) => id)).size).toBe(EXAMPLE_PLANS.length);
});

test('finds an example by its id only', () => {
  for (const example of EXAMPLE_PLANS) expect(getExampleById(example.id)).toBe(example);
  expect(getExampleById('coast')).toBeUndefined();
});

test.each(EXAMPLE_PLANS)('$id is built anew and alike each time', ({ id, build }) => {
  const plan = build();
  const again = build();
  expect(again).toStrictEqual(plan);
  // No object or array may be shared between two builds, or an edit to one plan would show up in
  // the next.
  expect(recordsIn(again).intersection(recordsIn(plan)).size).toBe(0);
  expect(plan).toMatchObject({
    id: `${id}--seq-1`,
    createdAtIso: EXAMPLE_FIXED_NOW_ISO,
    updatedAtIso: EXAMPLE_FIXED_NOW_ISO,
  });
  for (const record of recordsIn(plan)) {
    if ('id' in record) expect(record.id).toMatch(new RegExp(`^${id}--`));
  }
});

test.each(EXAMPLE_PLANS)('$id names an article, and other examples by their titles', (example) => {
  const { id, learnSlug, teaches, lookFor = '' } = example;
  // `barista-fire` needs the slug `example-barista-fire`, while an id that already starts with
  // `example-` is its own slug.
  expect(learnSlug).toBe(id.startsWith('example-') ? id : `example-${id}`);
  const titles = EXAMPLE_PLANS.map(({ title }) => title);
  // Quotation marks in these texts are reserved for titles, so renaming an example also means
  // changing the texts that quote it.
  for (const [, title] of `${teaches} ${lookFor}`.matchAll(/"(.+?)"/g)) {
    expect(titles).toContain(title);
  }
});

test.each(
  EXAMPLE_PLANS.flatMap(({ build }) => {
    const plan = build();
    return plan.scenarios.map((scenario) => ({ id: scenario.id, plan }));
  }),
)('$id changes the plan', ({ id, plan }) => {
  expect(variantOf(plan, id)).not.toEqual(plan);
});

test('without guardrails, the extra spending and the flexible goals stay', () => {
  const { plan, variant } = planAndVariant('guardrails-flex-goals', 'no-guard');
  const { requiredAnnual, spendingPolicy, ...otherExpenses } = plan.expenses;
  // Strict equality also rejects keys that remain with the value undefined, so both fields have to
  // be gone.
  expect(variant.expenses).toStrictEqual(otherExpenses);
});

test('with a single return, no account keeps an allocation', () => {
  const { plan, variant } = planAndVariant('glidepath-allocation', 'single-return');
  expect(variant.accounts.map(({ annualReturnPct }) => annualReturnPct)).toEqual([5, 5, 5]);
  expect(variant.accounts.filter((account) => 'allocation' in account)).toEqual([]);
  expect(variant.assumptions).toEqual(plan.assumptions);
});

test('without conversions, the gifts to charity stay', () => {
  const { variant } = planAndVariant('annuity-purchases-estate', 'no-conversion');
  // The patch names `rothConversion` alone, so this shows that it is merged into `strategies` and
  // does not replace them.
  expect(variant.strategies).toMatchObject({ rothConversion: { mode: 'none' }, qcdAnnual: 5_000 });
});

function planAndVariant(exampleId: string, scenario: string) {
  const plan = exampleOf(exampleId);
  return { plan, variant: variantOf(plan, `${exampleId}--${scenario}`) };
}

function variantOf(plan: Plan, scenarioId: string): Plan {
  const scenario = plan.scenarios.find(({ id }) => id === scenarioId);
  const result = applyScenarioPatch(plan, scenario?.patch ?? {});
  if (!result.ok) throw new Error(result.issues.join('; '));
  return result.plan;
}

/**
 * Collects the value and every object or array below it, by identity. The recursion adds to one
 * shared set and ends at primitives and null. It needs data without cycles, as objects already
 * found are walked again.
 */
function recordsIn(value: unknown, found = new Set<object>()): Set<object> {
  if (typeof value !== 'object' || value === null) return found;
  found.add(value);
  for (const member of Object.values(value)) recordsIn(member, found);
  return found;
}
