/** How far a household has come with an action of its tax checklist. */
export const TAX_CHECKLIST_STATUSES = [
  'proposed',
  'discussWithCpa',
  'approved',
  'executed',
  'superseded',
] as const;

export type TaxChecklistStatus = (typeof TAX_CHECKLIST_STATUSES)[number];

/** Stored histories are held against this table: a step may be added, none taken away. */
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

/** Nothing more happens to such an action. */
export function isClosedTaxChecklistStatus(status: TaxChecklistStatus): boolean {
  return NEXT_STATUSES[status].length === 0;
}

/** An action can no longer be approved once its tax year is over. */
export function taxYearEnded(year: number, calendarYear: number): boolean {
  return year < calendarYear;
}
