import { isSameCanonicalJson } from '../recordKinds.ts';
import { MAX_PLAN_RECORD_HISTORY } from '../recordLimits.ts';
import type { PlanRecordStatus } from './planRecordChecks.ts';
import type {
  LivePlanRecord,
  PlanRecordHistoryEntry,
  PlanRecordLifecycle,
  PlanRecordOutline,
  PurgedPlanRecord,
} from './planRecordTypes.ts';

type Entry<Kind extends PlanRecordHistoryEntry['kind']> = Extract<
  PlanRecordHistoryEntry,
  { kind: Kind }
>;

/** Whether a record can never leave this status. */
export function isPlanRecordTerminalStatus(status: PlanRecordStatus): boolean {
  return status === 'superseded' || status === 'withdrawn' || status === 'superseded-by-competitor';
}

/** Returns the lifecycle after another step. Null if its history is full. */
export function nextPlanRecordLifecycle(
  lifecycle: PlanRecordLifecycle,
  entry: PlanRecordHistoryEntry,
  change: Partial<
    Pick<PlanRecordLifecycle, 'status' | 'submitted' | 'approval' | 'supersession'>
  > = {},
): PlanRecordLifecycle | null {
  const history = appendPlanRecordHistory(lifecycle, entry);
  return history && { ...lifecycle, ...change, revision: lifecycle.revision + 1, history };
}

/** Returns the history with another entry. Null if it is full already. */
export function appendPlanRecordHistory(
  { history }: PlanRecordLifecycle,
  entry: PlanRecordHistoryEntry,
): PlanRecordLifecycle['history'] | null {
  return history.length < MAX_PLAN_RECORD_HISTORY ? [...history, entry] : null;
}

export function planRecordHistoryIsAppendOnly(
  previous: PlanRecordLifecycle['history'],
  next: PlanRecordLifecycle['history'],
): boolean {
  return (
    next[0]?.kind === 'created' &&
    next.length >= previous.length &&
    previous.every((entry, place) => isSameCanonicalJson(entry, next[place]))
  );
}

/**
 * Returns how the record was last set aside (`fork-quarantined`), or what an adviser decided
 * afterwards (`fork-resolved`).
 */
export function latestForkHistory({
  history,
}: PlanRecordLifecycle): Entry<'fork-quarantined' | 'fork-resolved'> | undefined {
  return history.findLast(
    (entry) => entry.kind === 'fork-quarantined' || entry.kind === 'fork-resolved',
  );
}

/**
 * Whether the record is set aside: even if it is approved, it is not the approved record of its
 * plan.
 */
export function isSideBranchFork(lifecycle: PlanRecordLifecycle): boolean {
  const fork = latestForkHistory(lifecycle);
  return fork?.kind === 'fork-resolved' ? fork.resolution === 'keep-quarantined' : !!fork;
}

/** Whether the record is set aside and no adviser has decided on it yet. */
export function isUnresolvedForkQuarantine(lifecycle: PlanRecordLifecycle): boolean {
  return latestForkHistory(lifecycle)?.kind === 'fork-quarantined';
}

/** Whether this is the approved record of its plan. A plan has at most one. */
export function occupiesApprovedLineage(lifecycle: PlanRecordLifecycle): boolean {
  return lifecycle.status === 'approved' && !isSideBranchFork(lifecycle);
}

export function withdrawnTransition({
  history,
}: PlanRecordLifecycle): Entry<'withdrawn'> | undefined {
  return history.findLast((entry) => entry.kind === 'withdrawn');
}

export function competitorTransition({
  history,
}: PlanRecordLifecycle): Entry<'superseded-by-competitor'> | undefined {
  return history.findLast((entry) => entry.kind === 'superseded-by-competitor');
}

/** When the record was closed for good. Undefined if it is open, or if the time is unknown. */
export function terminalTransitionAtIso(
  record: LivePlanRecord<PlanRecordOutline> | PurgedPlanRecord,
): string | undefined {
  if (record.kind === 'purged') {
    const { tombstone } = record;
    switch (tombstone.terminal) {
      case 'superseded':
        return tombstone.supersededAtIso;
      case 'withdrawn':
        return tombstone.withdrawnAtIso;
      case 'superseded-by-competitor':
        return tombstone.transitionAtIso;
    }
  }
  const { lifecycle } = record;
  switch (lifecycle.status) {
    case 'superseded':
      return lifecycle.supersession?.supersededAtIso;
    case 'withdrawn':
      return withdrawnTransition(lifecycle)?.atIso;
    case 'superseded-by-competitor':
      return competitorTransition(lifecycle)?.atIso;
    default:
      return undefined;
  }
}
