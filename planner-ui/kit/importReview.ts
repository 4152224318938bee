/** Says what an import did with one thing: brought over, assumed or left out. */
export interface ImportReviewItem {
  readonly status: ImportStatus;
  /** The thing that the item is about, such as an account of the file. */
  readonly source: string;
  readonly detail: string;
}

type ImportStatus = keyof typeof IMPORT_STATUS_LABEL;

export const IMPORT_STATUS_LABEL = {
  unmapped: 'Could not be brought over',
  defaulted: 'Assumed for you',
  skipped: 'Left out',
  mapped: 'Brought over',
} as const;

/** Starts with what may need the user's attention. */
export const IMPORT_STATUS_ORDER: readonly ImportStatus[] = [
  'unmapped',
  'defaulted',
  'skipped',
  'mapped',
];

export function countByStatus(items: readonly ImportReviewItem[]): Record<ImportStatus, number> {
  const counts = { unmapped: 0, defaulted: 0, skipped: 0, mapped: 0 };
  for (const { status } of items) counts[status] += 1;
  return counts;
}
