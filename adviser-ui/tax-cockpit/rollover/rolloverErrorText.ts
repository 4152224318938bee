/*
 * Turns the reason of a refusal into a sentence for the adviser. Reasons without a case of their
 * own reach the default, which shows the raw code in brackets, so that a new reason still gives a
 * readable message.
 */
import type { RefusalReason } from '#archive-parser/records/answers.ts';

export function rolloverErrorText(reason: RefusalReason): string {
  switch (reason) {
    case 'revision_conflict':
      return 'Another change updated this review. Reload and try again.';
    case 'conflict':
      return 'This review can no longer accept that change.';
    case 'invalid_state':
      return 'The checklist or plan is not in a state that allows this rollover action.';
    case 'not_found':
      return 'The rollover review was not found.';
    case 'corrupted':
      return 'The rollover review could not be authenticated.';
    case 'invalid_input':
      return 'The rollover review input was refused.';
    default:
      return `The rollover review operation failed (${reason}).`;
  }
}
