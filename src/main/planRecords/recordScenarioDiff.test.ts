/*
 * Checks how a plan is compared with its predecessor record: which paths count as changed, which
 * repairs of the older plan are told, and when there is no comparison. The older plan is put into
 * a sample record as JSON text, so it is parsed like a stored one.
 */
import { expect, test } from 'vitest';
import { sampleBody } from '#archive-parser/records/testing/samplePlanRecord.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { buildScenarioDiff } from './recordScenarioDiff.ts';

const base = createEmptyPlan({ name: 'Before' });
/**
 * `stored` is `unknown` so that a test can store a plan that the type `Plan` would not admit.
 */
const diffTo = (plan: Plan, stored: unknown = base) => {
  const { payload } = sampleBody();
  const predecessor = { ...payload, plan: { ...payload.plan, json: JSON.stringify(stored) } };
  const capturedAtIso = '2026-02-01T00:00:00.000Z';
  return buildScenarioDiff(predecessor, { plan, documentSha256: 'sha256:', capturedAtIso });
};

test('another name is no change, and facts that no scenario holds are one', () => {
  // The time of the last update differs as well, and it must not count as a change either.
  const renamed = { ...base, name: 'After', updatedAtIso: '2027-01-01T00:00:00.000Z' };
  expect(diffTo(renamed)).toMatchObject({ changedPaths: [], predecessorLoadRepairs: [] });
  const personId = base.household.people[0]?.id ?? '';
  // The facts are compared as JSON, so an incomplete one is enough here, and the cast lets it
  // pass.
  const facts = { annualFederalTaxFacts: [{ taxYear: 2025, personId }] } as never;
  const withFacts = { ...base, ...(facts as Partial<Plan>) };
  expect(diffTo(withFacts)).toMatchObject({ changedPaths: ['/annualFederalTaxFacts'] });
});

test('what had to be mended in the older plan is told, and an unreadable one refused', () => {
  const expenses = { ...base.expenses, phases: [] };
  const joint = {
    id: 'cash',
    type: 'traditional',
    kind: 'ira',
    name: 'IRA\n1',
    ownerPersonId: null,
    balance: 1,
    annualContribution: 0,
    annualReturnPct: null,
  };
  // The missing owner is what gets repaired. The line break in the account's name must come back
  // as a space.
  const diff = diffTo(base, { ...base, expenses, accounts: [joint] });
  expect(diff).toMatchObject({
    predecessorLoadRepairs: ['An account without an owner was given one: “IRA 1”'],
  });
  // Null means that the older plan could not be read. Having no predecessor at all gives an
  // initial diff instead.
  expect(diffTo(base, { ...base, household: null })).toBeNull();
});
