import type { SourceLocator } from './importReview.ts';

/** The place of a cell in a CSV file, or of its whole row if the column has no heading. */
export function csvRowLocator(row: number, column = ''): SourceLocator {
  return { kind: 'csvRow', row, ...(column !== '' && { column }) };
}
