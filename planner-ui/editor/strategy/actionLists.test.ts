/*
 * Checks the order in which scheduled gifts are listed, and what makes the retirement actions card
 * appear. The only account in these plans is cash, so each case depends on its actions alone.
 */
import { expect, test } from 'vitest';
import { sampleQcd } from '#engine/actions/testing/sampleRequests.ts';
import type { Plan } from '#engine/model/plan.ts';
import { householdPlan } from '#engine/projection/simulate/testing/projected.ts';
import { namedQcdActions, retirementActionsCardParts } from './actionLists.ts';

/** A plan without an IRA, so that only the actions give the card something to show. */
const planWith = (...retirementActions: readonly object[]): Plan =>
  householdPlan({
    accounts: [{ id: 'ira', type: 'cash', balance: 100, annualContribution: 0 }],
    strategies: { retirementActions },
  });

// Each gift settles one step of the comparison: "undated" leads its year in spite of sequence 3,
// "a" and "b" differ only in id, "second" follows them by its sequence, and 2027 comes last.
test('lists gifts by year, date, sequence and id, those without a date first', () => {
  const plan = planWith(
    sampleQcd({ actionId: 'next year', year: 2027, executionDate: '2027-01-01' }),
    sampleQcd({ actionId: 'b' }),
    sampleQcd({ actionId: 'second', executionSequence: 2 }),
    sampleQcd({ actionId: 'a' }),
    sampleQcd({ actionId: 'undated', executionDate: undefined, executionSequence: 3 }),
  );
  const listed = namedQcdActions(plan).map(({ actionId }) => actionId);
  expect(listed).toEqual(['undated', 'a', 'b', 'second', 'next year']);
  // The gift recorded first is still first in the plan, so the sorting was done on a copy.
  expect(plan.strategies.retirementActions[0]?.actionId).toBe('next year');
});

const migratedGift = {
  actionId: 'migrated',
  kind: 'legacyAggregateQcd',
  year: 2026,
  requestedAmount: 500,
  provenance: { source: 'migration' },
  legacyField: 'qcdAnnual',
};

test.each([
  ['nothing to show', planWith(), { mounts: false }],
  [
    'a migrated gift',
    planWith(migratedGift),
    { mounts: true, actions: [migratedGift], hasFacts: false, hasGifts: false },
  ],
  [
    'a scheduled gift',
    planWith(sampleQcd()),
    { mounts: true, actions: [], hasFacts: false, hasGifts: true },
  ],
])('tells what a plan with %s shows of retirement actions', (_, plan, parts) => {
  // Only the members given are compared, so the first case checks nothing but `mounts`.
  expect(retirementActionsCardParts(plan, 2026)).toMatchObject(parts);
});
