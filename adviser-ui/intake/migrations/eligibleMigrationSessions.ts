import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';

/** The intakes that can join a new batch: those that are not closed, and in no open batch yet. */
export function eligibleMigrationSessions(
  sessions: readonly IntakeSession[],
  batches: readonly MigrationBatch[],
): readonly IntakeSession[] {
  const taken = new Set(
    batches
      .filter(({ completedAtIso }) => completedAtIso === undefined)
      .flatMap(({ entries }) => entries.map(({ sessionId }) => sessionId)),
  );
  return sessions.filter(
    ({ id, status, approvedPlanId, corrupted }) =>
      !corrupted && status !== 'closed' && approvedPlanId === undefined && !taken.has(id),
  );
}
