/*
 * Stores intake sessions and turns an approved one into a written plan. Input passes a cleaning
 * function first, and what that rejects is refused before the table is touched. Decisions,
 * patches, new targets and approval then share one helper, which loads the session, applies a rule
 * and stores the result, or passes on the reason if the rule returns one. Approval also relies on
 * the plan store and on a check against migration batches. Rows with an unreadable body remain
 * listed as placeholders and can be deleted.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type ChangedIntakeSession,
  canApproveIntakeStatus,
  decidedIntake,
  patchedIntake,
  retargetedIntake,
} from '#archive-parser/records/intake/intakeChanges.ts';
import {
  cleanIntakeCreateRequest,
  cleanIntakeDecision,
  cleanIntakeSessionPatch,
} from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import {
  intakeSession,
  intakeSessionFromArchive,
  isStoredIntakeSession,
  storedIntakeSession,
} from '#archive-parser/records/intake/storedIntakeSession.ts';
import { isTextOf, parseJson } from '#archive-parser/records/recordKinds.ts';
import { MAX_NEW_INTAKE_BYTES, MAX_PLAN_DOC_CHARS } from '#archive-parser/records/recordLimits.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { IntakeApproval } from '#window-bridge/library/intakeApi.ts';
import { unlessTooLarge } from '../../../sealedDatabase/corruptRecord.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { hasRow, recordTable } from '../../database/recordTable.ts';
import type { planStore } from '../../plans/plans.ts';
import { writeApprovedPlan } from './intakeApproval.ts';
import { type IntakeSources, newIntakeContent } from './newIntake.ts';

/**
 * The batch store reads sessions through getIntakeSession, and this store asks back through the
 * one function below. Passing it in keeps the two modules from importing each other at run time.
 */
interface Neighbours extends IntakeSources {
  readonly plans: ReturnType<typeof planStore>;
  /**
   * False while an open migration batch holds the session back, for example until its client has
   * approved the migration. Also false while any batch is unreadable.
   */
  intakeHasRequiredMigrationApproval(sessionId: string): boolean;
}

/**
 * Intake sessions: data that clients bring, each with the draft plan that was read from it. A
 * session changes a plan only when it is approved.
 */
export function intakeSessionStore(port: StorePort, neighbours: Neighbours) {
  // The unsealed columns can be read without the body. They let a damaged row be listed under its
  // client and supply what unreadableSession puts into the placeholder. Lists return full
  // sessions, so view and summary are the same function.
  const sessions = recordTable(port, {
    table: 'intake_sessions',
    store: 'intake-sessions',
    columns: {
      id: 'id',
      client_id: 'clientId',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    unsealed: ['id', 'client_id', 'created_at', 'updated_at'],
    isBody: isStoredIntakeSession,
    newestBy: 'created_at',
    view: intakeSession,
    summary: intakeSession,
    isListedWhole: true,
    isDiscardedDamaged: true,
    placeholder: unreadableSession,
    complaints: {
      body: 'invalid intake session body',
      binding: 'intake session row binding mismatch',
    },
  });

  /** `rule` receives the session with the time of the change as its `updatedAtIso`. */
  const change = (id: string, rule: (session: IntakeSession) => ChangedIntakeSession) =>
    unlessTooLarge(
      () =>
        sessions.change(id, (session, updatedAtIso) => {
          // The rule sees a stamped copy. A string is a reason for refusal and goes back
          // unchanged, so a rule must never return a string for success.
          const next = rule({ ...session, updatedAtIso });
          return typeof next === 'string' ? next : storedIntakeSession(next);
        }),
      'invalid_input',
    );

  return {
    /** Returns full sessions, newest first, with unreadable ones after all others. */
    listIntakeSessions(clientId?: string): IntakeSession[] {
      const listed = sessions.list(clientId === undefined ? {} : { client_id: clientId });
      // The sort is stable, so each group keeps its order from newest to oldest. With third
      // damaged, the list third, second, first becomes second, first, third.
      return listed.toSorted((a, b) => Number(a.corrupted ?? 0) - Number(b.corrupted ?? 0));
    },

    getIntakeSession: sessions.load,

    createIntakeSession(value: unknown, reviewer: string | null): Answer<IntakeSession> {
      const request = cleanIntakeCreateRequest(value);
      if (!request || reviewer === null) return refuse('invalid_input');
      // Drops refresh from what is copied, so renewal data can enter the session only through
      // newIntakeContent.
      const { clientId, refresh: _, ...source } = request;
      if (parseJson(source.draftPlanJson) === undefined) return refuse('invalid_input');
      const content = newIntakeContent(request, neighbours);
      if (!content.ok) return content;
      if (!hasRow(port, 'clients', clientId)) return refuse('not_found');
      const atIso = port.now().toISOString();
      // The order of the spreads matters. The request comes before receivedAtIso, reviewer and
      // status and so cannot set them, while the computed content comes last and wins over fields
      // of the same name.
      const session = storedIntakeSession({
        id: port.newId(),
        clientId,
        createdAtIso: atIso,
        updatedAtIso: atIso,
        ...source,
        receivedAtIso: atIso,
        reviewer,
        status: 'open',
        ...content.value,
      });
      // Measures the complete session, including the computed content, and counts bytes because a
      // character can take more than one.
      const bytes = Buffer.byteLength(JSON.stringify(session));
      return bytes > MAX_NEW_INTAKE_BYTES
        ? refuse('invalid_input')
        : answer(sessions.insert(session));
    },

    updateIntakeSession(id: string, value: unknown): Answer<IntakeSession> {
      const patch = cleanIntakeSessionPatch(value);
      return patch
        ? change(id, (session) => patchedIntake(session, patch))
        : refuse('invalid_input');
    },

    /** Deletes the session, but not a plan that was created from it. */
    deleteIntakeSession: (id: string) => sessions.discard(id),

    setIntakeDecision(id: string, candidateId: string, value: unknown): Answer<IntakeSession> {
      const decision = cleanIntakeDecision(value);
      return decision
        ? change(id, (session) => decidedIntake(session, candidateId, decision))
        : refuse('invalid_input');
    },

    /** Chooses which value of the plan the candidate renews. Without `path`, it renews none. */
    setIntakeRefreshTarget(id: string, candidateId: string, path: unknown): Answer<IntakeSession> {
      // A missing path is a valid choice here, so it is kept apart from an empty string, which is
      // refused.
      return path === undefined || (typeof path === 'string' && path !== '')
        ? change(id, (session) => retargetedIntake(session, candidateId, path))
        : refuse('invalid_input');
    },

    /**
     * Writes the plan and closes the session, or does neither. A renewal that changes nothing in
     * the plan only closes the session.
     */
    approveIntakeSession(id: string, finalPlanJson: unknown): Answer<IntakeApproval> {
      // Carries the approval out of the callback, because change answers with the session while
      // the caller needs the plan's details.
      const made: { approval?: IntakeApproval } = {};
      const closed = change(id, (session) => {
        // A renewal must come without a text, and any other intake must bring one within the
        // length limit.
        const isFitting = session.refresh
          ? finalPlanJson === undefined
          : isTextOf(finalPlanJson, 0, MAX_PLAN_DOC_CHARS);
        if (!isFitting) return 'invalid_input';
        // A session without candidates counts as decided, because every is true for an empty list.
        const isDecided = session.candidates.every(({ decision }) => decision.state !== 'pending');
        if (!canApproveIntakeStatus(session.status) || !isDecided) return 'invalid_state';
        if (!neighbours.intakeHasRequiredMigrationApproval(id)) return 'invalid_state';
        // The checks stand before this call because it is the first step that writes. For a
        // renewal the text is undefined here in spite of the cast.
        const approval = writeApprovedPlan(session, finalPlanJson as string, neighbours.plans);
        if (typeof approval === 'string') return approval;
        made.approval = approval;
        const { id: approvedPlanId, planWritten } = approval;
        // Gives session and plan the same time if the plan was written. Otherwise the time of this
        // change is used.
        const approvedAtIso = planWritten ? approval.updatedAtIso : session.updatedAtIso;
        return {
          ...session,
          status: 'closed',
          updatedAtIso: approvedAtIso,
          approvedAtIso,
          approvedPlanId,
        };
      });
      // The cast holds because closed is ok only if the callback ran to its end, after setting the
      // approval.
      return closed.ok ? answer(made.approval as IntakeApproval) : closed;
    },

    /** Imports one session from an archive. */
    importIntakeSession(record: JsonRecord): ImportOutcome {
      // A session whose client has no row is skipped, so clients have to be imported before their
      // sessions.
      const session = intakeSessionFromArchive(record);
      return session && hasRow(port, 'clients', session.clientId)
        ? sessions.take(session)
        : 'deliberatelySkipped';
    },
  };
}

/**
 * Only the row's own columns are real here. The status, the source type and the empty fields
 * merely satisfy the type and say nothing about the lost content; corrupted is what callers must
 * look at.
 */
function unreadableSession(row: LibraryRow<'intake_sessions'>): IntakeSession {
  return {
    id: row.id,
    clientId: row.client_id,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    sourceType: 'generic-csv',
    sourceName: CORRUPTED_INTAKE_NAME,
    sourceSha256: '',
    sourceBytes: 0,
    parserVersion: '',
    receivedAtIso: row.created_at,
    asOfIso: row.created_at,
    reviewer: '',
    status: 'open',
    draftPlanJson: '',
    candidates: [],
    notes: [],
    corrupted: true,
  };
}

/**
 * Declared below its use, which works because the function reads it only when called, after the
 * module has loaded.
 */
const CORRUPTED_INTAKE_NAME = 'Unreadable intake';
