/*
 * Derives from a listed record what the screens say about it: its badge, its dates, versions and
 * years, its successor, and whether the viewer may approve it. A record is live, purged or
 * corrupted, and most functions settle that first, because a purged record has a tombstone in
 * place of its body and a corrupted one has neither body nor lifecycle. `visiblePlanRecords`
 * combines the filters with the rule for approval. Nothing here keeps state or changes a record.
 */
import {
  distinctApproverRequired as isDistinctApproverRequired,
  isSameAccount,
} from '#archive-parser/records/planRecords/planRecordApprovalPolicy.ts';
import type { PlanRecordStatus } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { competitorTransition } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  ListedPlanRecord,
  PlanRecordOutline,
  PlanRecordVersions,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { RecordGovernanceSettings } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Tone } from '#planner-ui/kit/StatusPill.tsx';

/**
 * What a record's badge says: the record's status, unless the record is unreadable, unverified or
 * without its content.
 */
type RecordVisualKind = PlanRecordStatus | 'corrupt' | 'tombstoned' | 'imported-unverified';

/**
 * The order of the checks matters. A corrupted record has no lifecycle to read, and a purged one
 * still has a status such as 'withdrawn', which would hide that its content is gone.
 */
export function recordVisualKind(record: ListedPlanRecord): RecordVisualKind {
  if (record.kind === 'corrupted') return 'corrupt';
  if (record.kind === 'purged') return 'tombstoned';
  const { trust, status } = record.lifecycle;
  return trust === 'imported-unverified' ? trust : status;
}

/**
 * The type asks for an entry for each kind, so a new status does not compile until it has a label
 * and a tone here.
 */
const LOOKS: Readonly<Record<RecordVisualKind, { readonly label: string; readonly tone: Tone }>> = {
  corrupt: { label: 'Unreadable', tone: 'bad' },
  tombstoned: { label: 'Content removed (retention)', tone: 'muted' },
  'imported-unverified': { label: 'Imported — unverified', tone: 'warn' },
  withdrawn: { label: 'Withdrawn', tone: 'muted' },
  'superseded-by-competitor': { label: 'Superseded by a competing record', tone: 'muted' },
  superseded: { label: 'Superseded', tone: 'muted' },
  'pending-approval': { label: 'Pending approval', tone: 'warn' },
  draft: { label: 'Draft', tone: 'muted' },
  approved: { label: 'Approved', tone: 'good' },
};

export const recordVisualLabel = (kind: RecordVisualKind): string => LOOKS[kind].label;
export const recordVisualTone = (kind: RecordVisualKind): Tone => LOOKS[kind].tone;

/** The first letters tell records apart, as UUIDs are random from their beginning. */
export const shortRecordId = (id: string): string => id.slice(0, 8);

/** When the record was captured. For an unreadable record, when the library received it. */
export function capturedAtIso(record: ListedPlanRecord): string {
  if (record.kind === 'corrupted') return record.createdAtIso;
  return record.kind === 'live'
    ? record.body.payload.capturedAtIso
    : record.tombstone.capturedAtIso;
}

/** The versions and years with which a record was calculated, as far as they are known. */
export function recordEngineLaw(record: ListedPlanRecord): string {
  if (record.kind === 'corrupted') return 'Unavailable';
  if (record.kind === 'purged') return engineLaw(record.tombstone.versions);
  const { versions, results } = record.body.payload;
  // The field may be missing in a record. That counts as no projection here, while
  // `recordStartYearLine` tells the two cases apart.
  const projected = (results.projectedComponents ?? []).map((one) => one.firstProjectedYear);
  // The length is checked first because `Math.min()` of nothing is Infinity. With 2028 and 2027
  // the text names 2027, the earliest. If there are none, this is false and the next line turns it
  // into an empty text.
  const figures = projected.length > 0 && ` · projected figures from ${Math.min(...projected)}`;
  return `${engineLaw(versions)} · start ${results.startYear}${figures || ''}`;
}

/**
 * Names the federal year before the state year, as in `engine 0.6.0 · law 2026/2025`.
 */
function engineLaw({ engineVersion, lawPack }: PlanRecordVersions): string {
  return `engine ${engineVersion} · law ${lawPack.federalPackYear}/${lawPack.statePackYear}`;
}

/**
 * The report's start year, and from which year on law figures were projected because none were
 * published.
 */
export function recordStartYearLine({
  startYear,
  projectedComponents: components,
}: PlanRecordOutline['payload']['results']): string {
  // A missing list must not pass for an empty one: it says nothing about whether figures were
  // projected.
  if (!components) {
    return `${startYear}. Which figures were projected was not recorded with this record.`;
  }
  if (components.length === 0) return `${startYear}. Every year read published figures.`;
  // `toSorted` leaves the record's own list as it is. Components with equal years keep their
  // order, which is then the order of their labels in the sentence.
  const inOrder = components.toSorted(
    (a, b) =>
      a.firstProjectedYear - b.firstProjectedYear || a.projectedFromYear - b.projectedFromYear,
  );
  // The key is also the text of the clause, without its first letter, which depends on the place
  // in the sentence. Components share a clause only if both years agree. The map keeps the order
  // in which keys first appear, so the clauses stay sorted.
  const groups = Map.groupBy(
    inOrder,
    (one) => `rom ${one.firstProjectedYear}, projected from ${one.projectedFromYear} figures`,
  );
  // The first clause gets 'F' and the later ones 'f', as in `From 2027, projected from 2026
  // figures: a and b; from 2028, projected from 2026 figures: c`.
  const clauses = [...groups].map(
    ([years, group], place) =>
      `${place === 0 ? 'F' : 'f'}${years}: ${joinNatural(group.map(({ label }) => label))}`,
  );
  return `${startYear}. ${clauses.join('; ')}.`;
}

/**
 * The id of the record that replaced this one or was approved instead of it. Null if there is none,
 * or if this record is corrupted.
 */
export function successorRecordId(record: ListedPlanRecord): string | null {
  if (record.kind === 'corrupted') return null;
  const { lifecycle } = record;
  if (lifecycle.supersession) return lifecycle.supersession.supersededByRecordId;
  // A tombstone can name the successor itself, which serves when the lifecycle holds no
  // supersession.
  if (record.kind === 'purged' && record.tombstone.terminal === 'superseded') {
    return record.tombstone.successorRecordId;
  }
  // What remains is a record that lost to a competing one; the winner's id comes from that
  // transition.
  return competitorTransition(lifecycle)?.winningRecordId ?? null;
}

/** Whether an adviser other than the record's maker has to approve it. */
export function distinctApproverRequired(
  record: ListedPlanRecord,
  settings: RecordGovernanceSettings | null,
): boolean {
  // Without settings nobody counts as active, so the number passed on is 0.
  const active = (settings?.advisorIdentities ?? []).filter((identity) => identity.active);
  const now = { activeNamedAdvisorCount: active.length };
  // A live record also brings the policy stored at its capture, so the rule can weigh the advisers
  // of that time as well as those of now. Other records have no such policy to read.
  return record.kind === 'live'
    ? isDistinctApproverRequired(record.body.payload.capturePolicy, now)
    : isDistinctApproverRequired(now);
}

/**
 * False for an unknown account and for a record without its body, as the maker is read from the
 * payload.
 */
export function isMadeBy(record: ListedPlanRecord, accountId: string | null): boolean {
  return (
    record.kind === 'live' &&
    accountId !== null &&
    isSameAccount(record.body.payload.advisor.accountId, accountId)
  );
}

export interface RecordFilters {
  /** An empty `clientId`, `planId` or `status` matches all records. */
  readonly clientId: string;
  readonly planId: string;
  readonly status: PlanRecordStatus | '';
  readonly awaitsMe: boolean;
}

/**
 * A record has to pass all filters that are set. The given order is kept, and the result is a new
 * array.
 */
export function visiblePlanRecords(
  records: readonly ListedPlanRecord[],
  { clientId, planId, status, awaitsMe }: RecordFilters,
  viewerAccountId: string | null,
  settings: RecordGovernanceSettings | null,
): ListedPlanRecord[] {
  return records.filter(
    (record) =>
      (clientId === '' || record.clientId === clientId) &&
      (planId === '' || record.sourcePlanId === planId) &&
      (status === '' || recordStatus(record) === status) &&
      (!awaitsMe || canCurrentAdvisorApprove(record, viewerAccountId, settings)),
  );
}

/**
 * A purged or unverified record still answers with its lifecycle status, so the status filter
 * finds it there although its badge says something else. An unreadable record has null and drops
 * out as soon as a status is chosen.
 */
export function recordStatus(record: ListedPlanRecord): PlanRecordStatus | null {
  return record.kind === 'corrupted' ? null : record.lifecycle.status;
}

function canCurrentAdvisorApprove(
  record: ListedPlanRecord,
  accountId: string | null,
  settings: RecordGovernanceSettings | null,
): boolean {
  if (record.kind !== 'live' || record.lifecycle.status !== 'pending-approval') return false;
  // The maker is excluded only while a second adviser is required. `isMadeBy` is false for a null
  // account, so the next line has to refuse that case separately.
  const mustBeAnother = distinctApproverRequired(record, settings) && isMadeBy(record, accountId);
  return accountId !== null && !mustBeAnother;
}
