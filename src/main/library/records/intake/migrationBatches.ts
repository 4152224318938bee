import {
  type Answer,
  answer,
  type Refusal,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import { freezeMigrationEntry } from '#archive-parser/records/intake/frozenMigrationEntry.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type {
  FrozenMigrationEntry,
  MigrationBatch,
  MigrationBatchEntry,
} from '#archive-parser/records/intake/migrationBatchBody.ts';
import {
  composeMigrationBatch,
  intakeSourceOf,
  type MigrationSurroundings,
  migrationEntryAttention,
  withoutClient,
} from '#archive-parser/records/intake/migrationBatchState.ts';
import {
  isStoredMigrationBatch,
  migrationBatchFromArchive,
  type StoredMigrationBatch,
} from '#archive-parser/records/intake/storedMigrationBatch.ts';
import { areDistinct, cleanRequiredText, isRowId } from '#archive-parser/records/recordKinds.ts';
import {
  MAX_BATCH_SESSIONS,
  MAX_EXCLUSION_REASON_CHARS,
  MAX_MIGRATION_BATCH_ITEMS,
  MAX_MIGRATION_BODY_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import { unlessTooLarge } from '../../../sealedDatabase/corruptRecord.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { newestIds, recordTable } from '../../database/recordTable.ts';
import type { clientStore } from '../../plans/clients.ts';
import type { planStore } from '../../plans/plans.ts';
import type { intakeSessionStore } from './intakeSessions.ts';

interface Neighbours {
  readonly clients: Pick<ReturnType<typeof clientStore>, 'getClientRow' | 'toClient'>;
  readonly plans: Pick<ReturnType<typeof planStore>, 'getPlanClientId'>;
  readonly intakes: Pick<ReturnType<typeof intakeSessionStore>, 'getIntakeSession'>;
}

/**
 * Migration batches: groups of clients who come from another planner. An open batch holds back the
 * approval of its intakes until their clients have approved the migration. The intakes of excluded
 * clients are held back until the batch is completed or deleted. A completed batch never changes,
 * unless one of its clients is deleted.
 */
export function migrationBatchStore(port: StorePort, { clients, plans, intakes }: Neighbours) {
  const library: MigrationSurroundings = {
    getIntakeSession: intakes.getIntakeSession,
    getPlanClientId: plans.getPlanClientId,
    getClient(id) {
      const row = clients.getClientRow(id);
      return row && clients.toClient(row);
    },
  };
  const batches = recordTable(port, {
    table: 'migration_batches',
    store: 'migration-batches',
    columns: { id: 'batchId', created_at: 'createdAtIso', updated_at: 'updatedAtIso' },
    unsealed: ['created_at', 'updated_at'],
    isBody: isStoredMigrationBatch,
    maxChars: MAX_MIGRATION_BODY_CHARS,
    newestBy: 'created_at',
    view: (batch: StoredMigrationBatch) => batch,
    // Lists cache these summaries. `viewOf` adds the states of the entries afterwards, because they
    // depend on other records.
    summary: (batch): StoredMigrationBatch | MigrationBatch => batch,
    placeholder: unreadableBatch,
    isDiscardedDamaged: true,
    complaints: {
      body: 'unsupported migration batch body',
      binding: 'migration batch row binding mismatch',
    },
  });

  const viewOf = (batch: StoredMigrationBatch) => composeMigrationBatch(batch, library);
  const answerView = (stored: Answer<StoredMigrationBatch>): Answer<MigrationBatch> =>
    stored.ok ? answer(viewOf(stored.value)) : stored;

  /** Null if a batch is unreadable, because it may be open and contain any session. */
  function entriesOfOpenBatches(): MigrationBatchEntry[] | null {
    const listed = batches.list();
    const readable = listed.filter(isReadable);
    return readable.length === listed.length
      ? readable.filter(isOpen).flatMap(({ entries }) => entries)
      : null;
  }

  /**
   * Changes a batch that is still open. `rule` returns its new state, or why the change is refused.
   */
  function changeOpen(
    id: string,
    rule: (batch: StoredMigrationBatch, atIso: string) => StoredMigrationBatch | RefusalReason,
  ): Answer<MigrationBatch> {
    const changed = unlessTooLarge(() =>
      batches.change(id, (batch, updatedAtIso) => {
        const next = isOpen(batch) ? rule(batch, updatedAtIso) : 'invalid_state';
        return typeof next === 'string' ? next : { ...next, updatedAtIso };
      }),
    );
    return answerView(changed);
  }

  /**
   * Returns a session unless it is closed or has become a plan. Only an undecided session can join
   * a batch or be excluded from one.
   */
  function undecidedSession(id: string): Answer<IntakeSession> {
    const session = library.getIntakeSession(id);
    if (!session.ok) return session;
    const { status, approvedPlanId, approvedAtIso } = session.value;
    const isDecided = status === 'closed' || (approvedPlanId ?? approvedAtIso) !== undefined;
    return isDecided ? refuse('invalid_state') : session;
  }

  function newEntry(session: IntakeSession): Answer<MigrationBatchEntry> {
    const client = library.getClient(session.clientId);
    if (!client) return refuse('not_found');
    if (client.corrupted) return refuse('corrupted');
    return answer({
      id: port.newId(),
      clientId: client.id,
      clientCreatedAtIso: client.createdAtIso,
      clientName: client.name,
      sessionId: session.id,
      source: intakeSourceOf(session),
    });
  }

  /** An entry's summary for `frozenEntries`. Empty if the entry is not ready for completion. */
  function frozen(entry: MigrationBatchEntry): FrozenMigrationEntry | readonly [] {
    const session = library.getIntakeSession(entry.sessionId);
    const isReady = migrationEntryAttention(entry, session, library, true).length === 0;
    const approvedPlanId = session.ok ? session.value.approvedPlanId : undefined;
    return session.ok && isReady && approvedPlanId !== undefined
      ? freezeMigrationEntry(entry, session.value, approvedPlanId)
      : [];
  }

  /** Includes unreadable batches, because they may name the client, too. */
  const idsOfBatchesNaming = (clientId: string) =>
    newestIds(port, 'migration_batches', 'created_at').filter((id) => {
      const batch = batches.load(id);
      return !batch.ok || batch.value.entries.some((entry) => entry.clientId === clientId);
    });

  return {
    /** The newest first. */
    listMigrationBatches: (): MigrationBatch[] =>
      batches.list().map((batch) => (isReadable(batch) ? viewOf(batch) : batch)),

    getMigrationBatch: (id: string) => answerView(batches.load(id)),

    /**
     * Returns the batch as it is stored. It contains `frozenEntries` if it was completed in this
     * library.
     */
    getMigrationBatchBody: batches.load,

    /**
     * Takes only the ids of sessions. The facts about clients and sources are read from the
     * library.
     */
    createMigrationBatch(sessionIds: unknown): Answer<MigrationBatch> {
      if (!isSessionList(sessionIds)) return refuse('invalid_input');
      if (!areDistinct(sessionIds)) return refuse('duplicate_session');
      const create = (): Answer<MigrationBatch> => {
        const linked = entriesOfOpenBatches();
        if (!linked) return refuse('corrupted');
        if (linked.some(({ sessionId }) => sessionIds.includes(sessionId))) {
          return refuse('already_linked');
        }
        const sessions = allOf(sessionIds.map(undecidedSession));
        if (!sessions.ok) return sessions;
        const entries = allOf(sessions.value.map(newEntry));
        if (!entries.ok) return entries;
        const items = sessions.value.flatMap(({ candidates, notes }) => [...candidates, ...notes]);
        if (items.length > MAX_MIGRATION_BATCH_ITEMS) return refuse('cap_reached');
        const atIso = port.now().toISOString();
        const batch = batches.insert({
          bodyVersion: 1,
          batchId: port.newId(),
          entries: entries.value,
          createdAtIso: atIso,
          updatedAtIso: atIso,
        });
        return answer(viewOf(batch));
      };
      return unlessTooLarge(() => port.transact(create));
    },

    /** Records that a client has approved the migration. A later call changes nothing. */
    recordMigrationClientApproval(
      id: string,
      entryId: string,
      account: string | null,
    ): Answer<MigrationBatch> {
      if (account === null) return refuse('invalid_input');
      const batch = batches.load(id);
      if (!batch.ok || entryOf(batch.value, entryId)?.clientApproval) return answerView(batch);
      return changeOpen(id, (open, approvedAtIso) => {
        const entry = entryOf(open, entryId);
        if (!entry || entry.exclusion) return 'invalid_state';
        const session = library.getIntakeSession(entry.sessionId);
        const attention = migrationEntryAttention(entry, session, library);
        if (attention.some((code) => code !== 'CLIENT_APPROVAL_REQUIRED')) return 'conflict';
        const clientApproval = { approvedAtIso, approvedByAccount: account };
        return withEntry(open, { ...entry, clientApproval });
      });
    },

    /** Excludes an entry from the batch. A later call does not replace the first reason. */
    excludeMigrationEntry(
      id: string,
      entryId: string,
      value: unknown,
      account: string | null,
    ): Answer<MigrationBatch> {
      const reason = cleanRequiredText(value, MAX_EXCLUSION_REASON_CHARS);
      if (reason === null || account === null) return refuse('invalid_input');
      const batch = batches.load(id);
      if (!batch.ok) return batch;
      const entry = entryOf(batch.value, entryId);
      if (!entry) return refuse('not_found');
      const session = undecidedSession(entry.sessionId);
      if (!session.ok) return session;
      if (entry.exclusion) return answerView(batch);
      return changeOpen(id, (open, excludedAtIso) => {
        const exclusion = { reason, excludedAtIso, excludedByAccount: account };
        return withEntry(open, { ...entry, exclusion });
      });
    },

    completeMigrationBatch(id: string, account: string | null): Answer<MigrationBatch> {
      if (account === null) return refuse('invalid_input');
      const batch = batches.load(id);
      if (!batch.ok || !isOpen(batch.value)) return answerView(batch);
      return changeOpen(id, (open, completedAtIso) => {
        const entries = open.entries.filter(({ exclusion }) => !exclusion);
        const frozenEntries = entries.flatMap(frozen);
        const included = frozenEntries.length;
        if (included < entries.length) return 'incomplete';
        const items = frozenEntries.reduce(
          (sum, { unresolved }) => sum + unresolved.candidateCount + unresolved.noteCount,
          0,
        );
        if (items > MAX_MIGRATION_BATCH_ITEMS) return 'cap_reached';
        const excluded = open.entries.length - included;
        return {
          ...open,
          completedAtIso,
          completedByAccount: account,
          completionSummary: { included, excluded, approvedPlans: included },
          frozenEntries,
        };
      });
    },

    /**
     * Deletes a batch, but not its intakes and plans. Refuses to delete a completed batch, which is
     * evidence, unless it is unreadable.
     */
    deleteMigrationBatch: (id: string) =>
      batches.discard(id, undefined, (batch) => (isOpen(batch) ? null : 'invalid_state')),

    /** False if an open batch holds the intake back, or an unreadable batch may do so. */
    intakeHasRequiredMigrationApproval(sessionId: string): boolean {
      const entries = entriesOfOpenBatches();
      const held = entries?.filter((entry) => entry.sessionId === sessionId);
      return held?.every((entry) => entry.clientApproval && !entry.exclusion) ?? false;
    },

    countMigrationBatchesOf: (clientId: string) => idsOfBatchesNaming(clientId).length,

    /**
     * Removes a client from all batches, inside the caller's transaction. A batch without clients
     * is deleted, and so is an unreadable one.
     */
    purgeClientFromMigrationBatches(clientId: string): void {
      for (const id of idsOfBatchesNaming(clientId)) {
        const { ok: isLeft } = batches.change(id, (batch, updatedAtIso) => {
          const rest = withoutClient(batch, clientId);
          return rest.entries.length > 0 ? { ...rest, updatedAtIso } : 'not_found';
        });
        if (!isLeft) batches.discard(id);
      }
    },

    /** Imports one batch from an archive. */
    importMigrationBatch(record: JsonRecord): ImportOutcome {
      const batch = migrationBatchFromArchive(record);
      return batch ? batches.take(batch) : 'deliberatelySkipped';
    },
  };
}

function isReadable(batch: StoredMigrationBatch | MigrationBatch): batch is StoredMigrationBatch {
  return !('corrupted' in batch);
}

function isOpen({ completedAtIso }: StoredMigrationBatch): boolean {
  return completedAtIso === undefined;
}

function isSessionList(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length > 0 &&
    value.length <= MAX_BATCH_SESSIONS &&
    value.every(isRowId)
  );
}

/** All values, or the first refusal. */
function allOf<Value>(answers: readonly Answer<Value>[]): Answer<Value[]> {
  const refusal = answers.find((one): one is Refusal => !one.ok);
  return refusal ?? answer(answers.flatMap((one) => (one.ok ? [one.value] : [])));
}

function entryOf(batch: StoredMigrationBatch, entryId: string): MigrationBatchEntry | undefined {
  return batch.entries.find(({ id }) => id === entryId);
}

function withEntry(
  batch: StoredMigrationBatch,
  changed: MigrationBatchEntry,
): StoredMigrationBatch {
  const entries = batch.entries.map((entry) => (entry.id === changed.id ? changed : entry));
  return { ...batch, entries };
}

function unreadableBatch(row: LibraryRow<'migration_batches'>): MigrationBatch {
  return {
    id: row.id,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    entries: [],
    corrupted: true,
  };
}
