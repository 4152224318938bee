/** A household's progress with an action of its tax checklist. */
export const TAX_CHECKLIST_STATUSES = [
  'proposed',
  'discussWithCpa',
  'approved',
  'executed',
  'superseded',
] as const;

export type TaxChecklistStatus = (typeof TAX_CHECKLIST_STATUSES)[number];

/**
 * The allowed steps. Stored histories are checked against this table, so steps may be added but
 * never removed.
 */
const NEXT_STATUSES: Readonly<Record<TaxChecklistStatus, readonly TaxChecklistStatus[]>> = {
  proposed: ['discussWithCpa', 'approved', 'superseded'],
  discussWithCpa: ['approved', 'superseded'],
  approved: ['discussWithCpa', 'executed', 'superseded'],
  executed: [],
  superseded: [],
};

export function isLegalTaxChecklistTransition(
  from: TaxChecklistStatus,
  to: TaxChecklistStatus,
): boolean {
  return NEXT_STATUSES[from].includes(to);
}

/** Whether the status can no longer change. */
export function isClosedTaxChecklistStatus(status: TaxChecklistStatus): boolean {
  return NEXT_STATUSES[status].length === 0;
}

/** An action can no longer be approved once its tax year is over. */
export function taxYearEnded(year: number, calendarYear: number): boolean {
  return year < calendarYear;
}
