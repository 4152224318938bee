/*
 * Checks how fork entries in the history of an approved record decide its place in the lineage,
 * that a history can only be extended, and which closing time a record reports. The cases build on
 * one sample body and its approved lifecycle. They copy these instead of changing them, so the
 * tests can run in any order.
 */
import { expect, test } from 'vitest';
import { MAX_PLAN_RECORD_HISTORY } from '../recordLimits.ts';
import { ANN, sampleBody, sampleLifecycle, sampleTombstone } from '../testing/samplePlanRecord.ts';
import {
  appendPlanRecordHistory,
  isUnresolvedForkQuarantine,
  occupiesApprovedLineage,
  planRecordHistoryIsAppendOnly,
  terminalTransitionAtIso,
} from './planRecordLineage.ts';
import { storedPlanRecord } from './planRecordPlace.ts';
import type { PlanRecordHistoryEntry, PlanRecordLifecycle } from './planRecordTypes.ts';

const body = sampleBody();
const approved = sampleLifecycle(body, 'approved');
const step = { actor: ANN, atIso: '2026-03-01T00:00:00.000Z', competingApprovedRecordId: 'head' };
const setAside = { kind: 'fork-quarantined', ...step } as const;
const decided = (resolution: 'supersede' | 'keep-quarantined') =>
  ({ kind: 'fork-resolved', ...step, resolution }) as const;

// The booleans are the expected head and open-quarantine answers. Both are false for a record kept
// aside: its fork is settled, but it does not become the head. In the last row, a new quarantine
// outweighs the earlier 'supersede'.
test.each<[string, PlanRecordHistoryEntry[], boolean, boolean]>([
  ['never set aside', [], true, false],
  ['set aside', [setAside], false, true],
  ['taken for the approved one', [setAside, decided('supersede')], true, false],
  ['kept aside', [setAside, decided('keep-quarantined')], false, false],
  ['taken, then set aside again', [setAside, decided('supersede'), setAside], false, true],
])('an approved record that was %s', (_what, entries, isHead, isOpen) => {
  const lifecycle = { ...approved, history: [...approved.history, ...entries] };
  expect(occupiesApprovedLineage(lifecycle)).toBe(isHead);
  expect(isUnresolvedForkQuarantine(lifecycle)).toBe(isOpen);
});

test('a history only grows, up to its limit', () => {
  const { history } = approved;
  const next = appendPlanRecordHistory(approved, setAside) ?? [];
  expect(planRecordHistoryIsAppendOnly(history, next)).toBe(true);
  expect(planRecordHistoryIsAppendOnly(history, [...history])).toBe(true);
  expect(planRecordHistoryIsAppendOnly(next, history)).toBe(false);
  // Changes the time of an old entry while the history stays longer than before, so comparing
  // lengths alone would not catch it.
  const rewritten = next.with(1, { ...(next[1] as PlanRecordHistoryEntry), atIso: step.atIso });
  expect(planRecordHistoryIsAppendOnly(history, rewritten)).toBe(false);

  // At the limit, appending gives null and drops no older entry to make room.
  const full = { ...approved, history: Array(MAX_PLAN_RECORD_HISTORY).fill(history[0]) };
  expect(appendPlanRecordHistory(full, setAside)).toBeNull();
});

test('a closed record tells when that was, with its content or without', () => {
  const withdrawn = sampleLifecycle(body, 'withdrawn');
  // Left empty so that the expected closing time can come only from the lifecycle.
  const times = { createdAtIso: '', updatedAtIso: '' };
  const closedAt = (content: Parameters<typeof storedPlanRecord>[0], life: PlanRecordLifecycle) =>
    terminalTransitionAtIso(storedPlanRecord(content, life, times));
  expect(closedAt(body, withdrawn)).toBe('2026-01-05T10:00:00.000Z');
  expect(closedAt(sampleTombstone(body), withdrawn)).toBe('2026-01-05T10:00:00.000Z');
  // The status is still 'withdrawn', but the entry that records the withdrawal is cut off, so no
  // time is known.
  expect(closedAt(body, { ...withdrawn, history: withdrawn.history.slice(0, 1) })).toBeUndefined();
  expect(closedAt(body, approved)).toBeUndefined();
});
