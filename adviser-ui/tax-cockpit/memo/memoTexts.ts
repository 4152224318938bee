import type { RefusalReason } from '#archive-parser/records/answers.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';

/** Says why an operation on a memo was refused. */
export function cpaMemoErrorText(reason: RefusalReason): string {
  switch (reason) {
    case 'revision_conflict':
      return 'Another change updated this memo. Reload and try again.';
    case 'conflict':
      return 'This memo can no longer be edited (finalized or conflicting state).';
    case 'invalid_state':
      return 'The checklist or plan is not in a state that allows this memo action.';
    case 'not_found':
      return 'The memo was not found.';
    case 'corrupted':
      return 'The memo could not be authenticated.';
    case 'invalid_input':
      return 'The memo input was refused.';
    default:
      return `The memo operation failed (${reason}).`;
  }
}

/** Writes a dash for an account without a balance, such as a house or a pension. */
export const formatBalance = (balance: number | null): string =>
  balance === null ? '—' : fmtMoney(balance);
