import type { SourceLocator } from './importReview.ts';

/** Names the whole row where its column has no heading. */
export function csvRowLocator(row: number, column = ''): SourceLocator {
  return { kind: 'csvRow', row, ...(column !== '' && { column }) };
}
