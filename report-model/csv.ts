/** Tells spreadsheets that the letters after it are not of their own old alphabet. */
export const UTF8_BYTE_ORDER_MARK = '\uFEFF';

type Cell = string | number | null | undefined;

/** A file for a spreadsheet. */
export const csvTable = (heads: readonly string[], rows: readonly (readonly Cell[])[]): string =>
  [heads, ...rows].map(csvLine).join('\n');

export const csvLine = (cells: readonly Cell[]): string => cells.map(csvCell).join(',');

/** Numbers are written as they are, to be read back without loss. */
function csvCell(value: Cell): string {
  const text = String(value ?? '');
  // A spreadsheet would take such a text for a formula, and run it.
  const isFormula = typeof value === 'string' && /^[=+\-@\t\r]/.test(text);
  const safe = isFormula ? `'${text}` : text;
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}
