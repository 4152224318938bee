import { expect, test, vi } from 'vitest';
import { storedPlan } from '#engine/migration/testing/storedPlan.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { parseStoredPlan } from './storedPlan.ts';

const plan = createEmptyPlan();

test.each<[string, object]>([
  ['', { kind: 'unparseable', message: 'The proposal is not valid plan JSON.' }],
  ['{"schemaVersion":', { kind: 'unparseable' }],
  [
    JSON.stringify({ ...plan, schemaVersion: 999 }),
    {
      kind: 'schema',
      message: 'The proposal does not match the current plan schema (newer_than_app).',
    },
  ],
])('%.20s is no plan, and says why', (json, failure) => {
  expect(() => parseStoredPlan(json, 'The proposal')).toThrow(expect.objectContaining(failure));
});

test('only repairs are noted, by their kinds', () => {
  const info = vi.spyOn(console, 'info').mockReturnValue();
  expect(parseStoredPlan(JSON.stringify(plan), 'The proposal')).toEqual(plan);
  expect(info).not.toHaveBeenCalled();
  const withoutOwners = { ira: { ownerPersonId: null }, roth: { ownerPersonId: null } };
  const damaged = storedPlan({ accounts: withoutOwners });
  expect(parseStoredPlan(JSON.stringify(damaged), 'The locked baseline').id).toBe(damaged['id']);
  expect(info.mock.calls).toEqual([
    [
      '[corvanta] The locked baseline loaded with repairs: accountOwnerBackFilled, accountOwnerBackFilled',
    ],
  ]);
});
