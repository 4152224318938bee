import type { SourceLocator } from './importReview.ts';

/** The place of a cell in a CSV file. If its column has no heading, it names the whole row. */
export function csvRowLocator(row: number, column = ''): SourceLocator {
  return { kind: 'csvRow', row, ...(column !== '' && { column }) };
}
