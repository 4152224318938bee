import { parseAsOfIso } from './moneyAndDates.ts';

type Cells = readonly string[];

/**
 * The index of the column with one of the given headings, or -1. `names` must be lowercase, the
 * preferred ones first.
 */
export function findColumn(headings: Cells, ...names: readonly string[]): number {
  const columns = names.map((name) => headings.findIndex((heading) => isHeading(heading, name)));
  return columns.find((column) => column >= 0) ?? -1;
}

/** "Mkt Val (Market Value)" stands for both of its names. "Average Cost Basis" is no cost basis. */
function isHeading(heading: string, name: string): boolean {
  const text = heading.toLowerCase();
  return text.includes(name) && text.split(/[()]/).some((part) => part.trim() === name);
}

/**
 * Whether a row has neither letters nor digits, for example because it is blank or has only dashes.
 */
export function isEmptyRow(cells: Cells): boolean {
  return !cells.some((cell) => /[\p{L}\p{N}]/u.test(cell));
}

export function isFooterText([first = '']: Cells): boolean {
  return FOOTER.test(first.trim());
}

const FOOTER = /^(?:the data and information|date downloaded|brokerage services|"?disclaimer)/i;

export function isFooterOrNoise(cells: Cells): boolean {
  return isEmptyRow(cells) || isFooterText(cells) || isTotalText(cells[0] ?? '');
}

/** Compares the whole cell, because many funds are called a total market fund. */
export function isTotalText(cell: string): boolean {
  return /^(?:(?:account|positions|portfolio|grand)\s|sub[-\s]?)?totals?:?$/i.test(cell.trim());
}

/**
 * The day on which a file was downloaded, according to the file itself. Null if the file names no
 * readable date.
 */
export function downloadedAsOfIso(rows: readonly Cells[]): string | null {
  const footer = rows.find(([first = '']) => /^date downloaded/i.test(first.trim()));
  const text = footer?.join(' ') ?? '';
  // "May-08-2025" is a date only without its hyphens, "2025-05-08" only with them.
  return parseAsOfIso(text) ?? parseAsOfIso(text.replaceAll('-', ' '));
}
