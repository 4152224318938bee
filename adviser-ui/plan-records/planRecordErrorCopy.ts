/*
 * Turns the reason of a refusal into a text for the user. The table is partial: a reason may have
 * no entry, and `planRecordErrorText` then falls back to the reason itself. Callers can therefore
 * pass on a refusal without checking first whether a text exists.
 */
import type { RefusalReason } from '#archive-parser/records/answers.ts';

/** Says for a refusal what happened, and what to do next. */
const PLAN_RECORD_ERROR_COPY: Partial<Record<RefusalReason, string>> = {
  invalid_input:
    'This was not accepted. Check under Settings that it says who is working, then look through what you have entered.',
  not_found: 'This is no longer in the library. Go back to Records and open it from there.',
  corrupted:
    'Something that this rests on could not be read: a record, its plan or the firm’s settings. A backup may still have it.',
  invalid_state:
    'This is not possible in the state that the record, or the one before it, is in. Go back to Records to see both.',
  revision_conflict:
    'Something has changed since you opened this. Look at how it stands now, then decide again.',
  conflict:
    'This is not possible as things stand. A change of the directory has to be confirmed by another active adviser. A record has to follow the plan’s approved one: capture the plan again on top of that.',
  maker_checker_required:
    'You have made this record, so another adviser has to approve it. Choose who is working under Settings.',
  self_approval_attestation_required:
    'You are approving your own record. Confirm that with the check box, then approve.',
  storage_error:
    'This could not be stored, and nothing has changed. Check that there is room on this computer, then try again.',
  write_error: 'The file could not be written. Choose another folder, then try again.',
  library_busy_restore:
    'A backup is being restored. Nothing has changed; try again when it is finished.',
};

/**
 * Gives back the bare code for a reason without a text, so the result is never undefined. The
 * compiler does not report a missing entry either: a reason newly added to the type would reach
 * the user as its code until it gets a text above.
 */
export function planRecordErrorText(reason: RefusalReason): string {
  return PLAN_RECORD_ERROR_COPY[reason] ?? reason;
}
