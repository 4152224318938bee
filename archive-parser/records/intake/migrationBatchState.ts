import { same } from '#engine/foundation/plainData.ts';
import type { Answer } from '../answers.ts';
import type { LibraryClient } from '../plans/clientRules.ts';
import type { IntakeSession, IntakeSource } from './intakeSessionBody.ts';
import type {
  MigrationAttention,
  MigrationBatch,
  MigrationBatchEntry,
  MigrationBatchEntryView,
  MigrationEntryState,
} from './migrationBatchBody.ts';
import type { StoredMigrationBatch } from './storedMigrationBatch.ts';

/** Finds the sessions, clients and plans that a batch refers to. */
export interface MigrationSurroundings {
  getIntakeSession(id: string): LoadedSession;
  getClient(id: string): LibraryClient | undefined;
  getPlanClientId(planId: string): string | undefined;
}

type LoadedSession = Answer<IntakeSession, 'not_found' | 'corrupted'>;

/** Returns the batch with the current state of each entry. */
export function composeMigrationBatch(
  batch: StoredMigrationBatch,
  library: MigrationSurroundings,
): MigrationBatch {
  const { bodyVersion: _, batchId: id, frozenEntries: _frozen, entries, ...rest } = batch;
  return { id, ...rest, entries: entries.map((entry) => entryView(entry, batch, library)) };
}

function entryView(
  entry: MigrationBatchEntry,
  { completedAtIso, frozenEntries = [] }: StoredMigrationBatch,
  library: MigrationSurroundings,
): MigrationBatchEntryView {
  if (entry.exclusion) return { ...entry, state: 'excluded', attention: [] };
  const frozen = frozenEntries.find(({ entryId }) => entryId === entry.id);
  if (frozen) {
    const { approvedPlanId } = frozen;
    return { ...entry, state: 'completed', attention: [], approvedPlanId };
  }
  // A completed batch from an archive has no `frozenEntries`, so its entries are compared with the
  // sessions, clients and plans of this library.
  const isCompleted = completedAtIso !== undefined;
  const session = library.getIntakeSession(entry.sessionId);
  const attention = migrationEntryAttention(entry, session, library, isCompleted);
  const approvedPlanId = session.ok && !isCompleted ? session.value.approvedPlanId : undefined;
  return {
    ...entry,
    state: stateOf(session, attention),
    attention,
    ...(approvedPlanId !== undefined && { approvedPlanId }),
  };
}

/**
 * Returns the problems of an entry. With `isCompleting`, a plan that is not approved yet is one of
 * them.
 */
export function migrationEntryAttention(
  entry: MigrationBatchEntry,
  session: LoadedSession,
  library: MigrationSurroundings,
  isCompleting = false,
): MigrationAttention[] {
  if (!session.ok) {
    return [session.reason === 'corrupted' ? 'SESSION_UNREADABLE' : 'SESSION_MISSING'];
  }
  const { clientId, status, approvedPlanId } = session.value;
  const client = library.getClient(entry.clientId);
  const isSameClient = !client?.corrupted && client?.createdAtIso === entry.clientCreatedAtIso;
  const isPlanDue = isCompleting || status === 'closed';
  const ownerId =
    approvedPlanId === undefined ? undefined : library.getPlanClientId(approvedPlanId);
  const raised: Readonly<Partial<Record<MigrationAttention, boolean>>> = {
    CLIENT_BINDING_CHANGED: clientId !== entry.clientId,
    SOURCE_BINDING_CHANGED: !same(intakeSourceOf(session.value), entry.source),
    CLIENT_MISSING: client === undefined,
    CLIENT_SNAPSHOT_CHANGED: client !== undefined && !isSameClient,
    CLIENT_APPROVAL_REQUIRED: !entry.clientApproval,
    SESSION_NOT_APPROVED: isCompleting && status !== 'closed',
    APPROVED_PLAN_MISSING: isPlanDue && ownerId === undefined,
    APPROVED_PLAN_WRONG_CLIENT: isPlanDue && ownerId !== undefined && ownerId !== entry.clientId,
  };
  return (Object.keys(raised) as MigrationAttention[]).filter((code) => raised[code]);
}

export function intakeSourceOf(source: IntakeSource): IntakeSource {
  const { sourceType, sourceName, sourceSha256, sourceBytes, asOfIso, parserVersion } = source;
  return { sourceType, sourceName, sourceSha256, sourceBytes, asOfIso, parserVersion };
}

function stateOf(
  session: LoadedSession,
  attention: readonly MigrationAttention[],
): MigrationEntryState {
  if (attention.some((code) => code !== 'CLIENT_APPROVAL_REQUIRED')) return 'needs-attention';
  if (attention.length > 0) return 'approval-needed';
  const status = session.ok && session.value.status;
  if (status === 'closed') return 'completed';
  return status === 'follow-up' ? 'follow-up' : 'ready-for-review';
}

/** The batch as if the client had never been in it. */
export function withoutClient(batch: StoredMigrationBatch, clientId: string): StoredMigrationBatch {
  const isOther = (entry: { readonly clientId: string }) => entry.clientId !== clientId;
  const { frozenEntries, completionSummary } = batch;
  const entries = batch.entries.filter(isOther);
  const excluded = entries.filter(({ exclusion }) => exclusion).length;
  const included = entries.length - excluded;
  return {
    ...batch,
    entries,
    ...(frozenEntries && { frozenEntries: frozenEntries.filter(isOther) }),
    ...(completionSummary && {
      completionSummary: { included, excluded, approvedPlans: included },
    }),
  };
}
