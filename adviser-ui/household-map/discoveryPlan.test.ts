/*
 * Checks which plan an intake leads to: the approved one, else the refreshed one, else the
 * client's first readable plan.
 */
import { expect, test } from 'vitest';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { discoveryPlanIdForIntakeRow } from './discoveryPlan.ts';

/**
 * The order matters: `unreadable` precedes `first`, so a fallback that did not skip it would be
 * noticed.
 */
const PLANS = [
  { id: 'of-others', clientId: 'kim' },
  { id: 'unreadable', clientId: 'lee', corrupted: true },
  { id: 'first', clientId: 'lee' },
  { id: 'second', clientId: 'lee' },
] as unknown as readonly PlanSummary[];

test.each([
  [{ approvedPlanId: 'second' }, 'second'],
  [{ approvedPlanId: 'unreadable', refresh: { targetPlanId: 'second' } }, 'second'],
  [{ approvedPlanId: 'of-others' }, 'first'],
  [{}, 'first'],
])('an intake with %o leads to the map of the plan “%s”', (intake, planId) => {
  expect(discoveryPlanIdForIntakeRow({ clientId: 'lee', ...intake }, PLANS)).toBe(planId);
});

// The slice leaves another client's plan and Lee's unreadable one.
test('a client without a readable plan has no map', () => {
  expect(discoveryPlanIdForIntakeRow({ clientId: 'lee' }, PLANS.slice(0, 2))).toBeUndefined();
});
