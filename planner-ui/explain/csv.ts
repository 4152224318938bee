/** A cell of a CSV file. Numbers are written as they are, to be read back without loss. */
export function csvCell(value: string | number | null | undefined): string {
  const text = String(value ?? '');
  // A spreadsheet would take such a text for a formula, and run it.
  const isFormula = typeof value === 'string' && /^[=+\-@\t\r]/.test(text);
  const safe = isFormula ? `'${text}` : text;
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}

export const csvLine = (cells: readonly (string | number | null | undefined)[]): string =>
  cells.map(csvCell).join(',');
