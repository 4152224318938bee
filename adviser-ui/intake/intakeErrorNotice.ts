import type { RefusalReason } from '#archive-parser/records/answers.ts';

/**
 * Explains why a change to an intake was refused. `doing` names the change: "approve the intake".
 */
export function intakeErrorNotice(
  reason: RefusalReason,
  doing: string,
  conflict = "The approved plan's id already belongs to another client — this session cannot overwrite it.",
): string {
  if (reason === 'conflict') return conflict;
  return reason === 'invalid_state'
    ? "This session's status no longer allows that — it may have changed elsewhere. Reload the queue."
    : `Could not ${doing} (${reason}).`;
}
