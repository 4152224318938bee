import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { TaxChecklistStatus } from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';

export const TAX_CHECKLIST_STATUS_LABEL: Readonly<Record<TaxChecklistStatus, string>> = {
  proposed: 'Proposed',
  discussWithCpa: 'Discuss with CPA',
  approved: 'Approved',
  executed: 'Executed',
  superseded: 'Superseded',
};

/** Says why an operation on a checklist, one of its items or a memo was refused. */
export function taxChecklistErrorText(reason: RefusalReason, noun = 'checklist'): string {
  switch (reason) {
    case 'revision_conflict':
      return `Another change updated this ${noun}. Reload and try again.`;
    case 'invalid_transition':
      return 'That status change is not allowed.';
    case 'tax_year_ended':
      return 'That tax year has ended, so the item can no longer be approved.';
    case 'non_actionable':
      return 'Only actionable modeled opportunities may be adopted into a checklist.';
    case 'conflict':
      return `This ${noun} conflicts with the current library state.`;
    case 'not_found':
      return `The ${noun} was not found.`;
    case 'corrupted':
      return `The ${noun} could not be authenticated.`;
    case 'invalid_input':
      return `The ${noun} input was refused.`;
    case 'has_tax_checklist':
      return 'An active tax checklist still references this plan; supersede it first.';
    case 'has_cpa_memo_draft':
      return 'A draft CPA discussion memo still references this plan; discard or finalize it first.';
    case 'library_busy_restore':
      return `The library is busy with a restore or offboarding. The ${noun} change was not saved; try again when that finishes.`;
    case 'cap_reached':
      return `The library limit for this ${noun} has been reached.`;
    case 'storage_error':
      return `The encrypted library is unavailable for this ${noun}.`;
    default:
      return `The ${noun} operation failed (${reason}).`;
  }
}

export const taxYearEndedText = (year: number): string =>
  `Tax year ${year} has ended, so this item can no longer be approved.`;

/** Says that the plans now start in another year than the one that the cockpit was built for. */
export function cockpitYearStaleText(cockpitYear: number, liveYear: number): string {
  return `This cockpit was built for ${cockpitYear}, but the plans now start in ${liveYear}. Build it again.`;
}
