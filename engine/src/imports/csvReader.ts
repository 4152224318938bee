import { MAX_CSV_CHARS, MAX_CSV_FIELDS_PER_ROW, MAX_CSV_ROWS } from './importLimits.ts';

export type CsvRead =
  | {
      readonly ok: true;
      /** The cells of all rows that are not blank, without the quotes around them. */
      readonly rows: readonly (readonly string[])[];
      /** For each row its number in the file, from 1. */
      readonly sourceLines: readonly number[];
    }
  | { readonly ok: false; readonly message: string };

export function parseCsv(text: string): CsvRead {
  if (text.length > MAX_CSV_CHARS) {
    return refusal('File is too large to be a positions/plan export.');
  }
  const rows: string[][] = [];
  const sourceLines: number[] = [];
  let line = 0;
  for (const row of csvRows(text.replace(/^\uFEFF/, ''))) {
    line += 1;
    if (row === 'unclosed quote') {
      return refusal('File ends inside a quoted value. It looks truncated or corrupted.');
    }
    if (row.length > MAX_CSV_FIELDS_PER_ROW) {
      return refusal('A row has too many columns to be a supported export.');
    }
    if (row.every((cell) => cell.trim() === '')) continue;
    if (rows.length === MAX_CSV_ROWS) {
      return refusal('File has too many rows to be a supported export.');
    }
    rows.push(row);
    sourceLines.push(line);
  }
  return rows.length === 0 ? refusal('File is empty.') : { ok: true, rows, sourceLines };
}

const refusal = (message: string) => ({ ok: false, message }) as const;

function* csvRows(text: string): Generator<string[] | 'unclosed quote'> {
  let row: string[] = [];
  let at = 0;
  while (at < text.length) {
    let quoted = '';
    // Only a quote at the start of a cell encloses text. Elsewhere it is an ordinary character, as
    // in 7/8" pipe.
    while (quoted === '' && text.charAt(at) === '"') {
      const end = closingQuote(text, at + 1);
      if (end < 0) {
        yield 'unclosed quote';
        return;
      }
      quoted = text.slice(at + 1, end).replaceAll('""', '"');
      at = end + 1;
    }
    const end = cellEnd(text, at);
    row.push(quoted + text.slice(at, end));
    at = end + (text.startsWith('\r\n', end) ? 2 : 1);
    if (text.charAt(end) === ',') continue;
    yield row;
    row = [];
  }
  // The text ended behind a comma, after which there is one more cell.
  if (row.length > 0) yield [...row, ''];
}

function cellEnd(text: string, from: number): number {
  let end = from;
  while (end < text.length && !CELL_ENDS.has(text.charCodeAt(end))) end += 1;
  return end;
}

const CELL_ENDS = new Set([',', '\r', '\n'].map((mark) => mark.charCodeAt(0)));

/**
 * The index of the quote that ends a quoted text, or -1 if there is none. Two quotes in a row stand
 * for one quote in the value.
 */
function closingQuote(text: string, from: number): number {
  let end = text.indexOf('"', from);
  while (end >= 0 && text.charAt(end + 1) === '"') end = text.indexOf('"', end + 2);
  return end;
}
