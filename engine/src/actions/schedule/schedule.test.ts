import { expect, test } from 'vitest';
import { createActionReason } from '../../model/actionReasons.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import { part, sampleConversion, sampleQcd, sampleWithdrawal } from '../testing/sampleRequests.ts';
import { actionableDisposition, nonActionableDisposition } from './dispositions.ts';
import { evaluateRetirementActionSchedule, mergedRetirementActionSchedule } from './schedule.ts';

const legacy = {
  actionId: 'legacy',
  kind: 'legacyAggregateRothConversion',
  year: 2026,
  requestedAmount: 1,
  provenance: { source: 'migration' },
};

test('actions run by date, and withdrawals without one in the last hour of the year', () => {
  const { positions, scheduleIssues } = mergedRetirementActionSchedule(2026, [
    legacy,
    sampleQcd({ actionId: 'undated gift', executionDate: undefined }),
    sampleWithdrawal({ actionId: 'undated', executionDate: undefined }),
    sampleConversion({ actionId: 'last day', executionDate: '2026-12-31' }),
    sampleWithdrawal({ actionId: 'second', executionSequence: 10 }),
    sampleWithdrawal({ actionId: 'first', executionSequence: 9 }),
  ]);
  expect(scheduleIssues).toEqual([]);
  expect(
    positions.map(({ actionId, effectiveDate, order }) => [order, actionId, effectiveDate]),
  ).toEqual([
    [1, 'first', '2026-06-30'],
    [2, 'second', '2026-06-30'],
    [3, 'last day', '2026-12-31'],
    [4, 'undated', '2026-12-31'],
    [5, 'undated gift', null],
    [6, 'legacy', null],
  ]);
  expect(positions.map(({ scheduleValid }) => scheduleValid)).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
  ]);
});

test('what makes a year unsafe to run is told in the order of its text', () => {
  const { scheduleIssues } = evaluateRetirementActionSchedule(2026, [
    sampleWithdrawal({ actionId: 'b', executionSequence: 10 }),
    sampleWithdrawal({ actionId: 'a', executionSequence: 10 }),
    sampleWithdrawal({ actionId: 'c', executionSequence: 9 }),
    sampleWithdrawal({ actionId: 'a', executionSequence: 9 }),
    sampleWithdrawal({
      actionId: 'late',
      year: 2027,
      executionDate: '2027-06-30',
      executionSequence: 9,
    }),
    sampleWithdrawal({ actionId: 'd', executionDate: undefined }),
    sampleWithdrawal({ actionId: 'e', executionDate: undefined }),
  ]);
  expect(scheduleIssues).toMatchObject([
    { kind: 'actionYearMismatch', actionId: 'late', expectedYear: 2026, actualYear: 2027 },
    { kind: 'duplicateActionId', actionId: 'a', inputIndexes: [1, 3] },
    { scheduledDate: '2026-06-30', executionSequence: 10, collidingActionIds: ['a', 'b'] },
    { scheduledDate: '2026-06-30', executionSequence: 9, collidingActionIds: ['a', 'c'] },
    { scheduledDate: null, executionSequence: 1, collidingActionIds: ['d', 'e'] },
  ]);
});

test('each request comes back as it runs, and cannot be changed', () => {
  const parts = { allocations: [part('b', 'cash', 300), part('a', 'other', 200)] };
  const { requests } = evaluateRetirementActionSchedule(2026, [sampleWithdrawal(parts)]);
  expect(requests).toMatchObject([{ allocations: [{ allocationId: 'a' }, { allocationId: 'b' }] }]);
  expect(Object.isFrozen(requests[0])).toBe(true);
  expect(() => evaluateRetirementActionSchedule(0, [])).toThrow('Execution year must be');
  expect(() => evaluateRetirementActionSchedule(2026, [{}])).toThrow();
});

test('what moved, and what did not', () => {
  const of = (executed: number) => actionableDisposition(500 as UsdCents, executed as UsdCents);
  expect(of(500)).toMatchObject({ outcome: 'executed', unexecutedAmount: 0, reasons: [] });
  expect(of(200)).toMatchObject({
    outcome: 'partial',
    unexecutedAmount: 300,
    reasons: [{ code: 'source-balance-trimmed' }],
  });
  expect(of(0)).toMatchObject({
    outcome: 'refused',
    reasons: [{ code: 'source-balance-unavailable' }],
  });
  expect(() => of(501)).toThrow();

  const adjusted = createActionReason('qcd-person-limit-trimmed');
  const refused = createActionReason('person-not-found');
  const unsupported = createActionReason('required-facts-missing');
  const reasons = [adjusted, refused, unsupported, refused];
  expect(nonActionableDisposition(500 as UsdCents, reasons)).toMatchObject({
    outcome: 'unsupported',
    reasons: [unsupported, refused],
  });
  expect(() => nonActionableDisposition(500 as UsdCents, [adjusted])).toThrow(
    'requires a blocking reason',
  );
});
