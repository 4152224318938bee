/** Tells spreadsheets that the letters after it are not of their own old alphabet. */
export const UTF8_BYTE_ORDER_MARK = '\uFEFF';

type Cell = string | number | null | undefined;

/** A file for a spreadsheet. */
export const csvTable = (heads: readonly string[], rows: readonly (readonly Cell[])[]): string =>
  [heads, ...rows].map(csvLine).join('\n');

export const csvLine = (cells: readonly Cell[]): string => cells.map(csvCell).join(',');

/** Numbers are written as they are, to be read back without loss. */
function csvCell(value: Cell): string {
  const text = typeof value === 'string' ? withoutFormulas(value) : String(value ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/**
 * A spreadsheet runs a text that begins like a formula. One that parts cells at semicolons, as in
 * much of Europe, heeds no quotes around a text and finds cells in the middle of it.
 */
const withoutFormulas = (text: string): string => text.replace(/(^|[;\t\r\n])(?=[=+\-@])/g, "$1'");
