import { MAX_CSV_CHARS, MAX_CSV_FIELDS_PER_ROW, MAX_CSV_ROWS } from './importLimits.ts';

export type CsvRead =
  | {
      readonly ok: true;
      /** Those that hold something, cell by cell, without quotes. */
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
  let cell = '';
  for (let at = 0; at < text.length; at += 1) {
    const character = text.charAt(at);
    // Elsewhere in a cell a quote is a character like others, as in 7/8" pipe.
    if (character === '"' && cell === '') {
      const end = closingQuote(text, at + 1);
      if (end < 0) {
        yield 'unclosed quote';
        return;
      }
      cell = text.slice(at + 1, end).replaceAll('""', '"');
      at = end;
    } else if (character === ',') {
      row.push(cell);
      cell = '';
    } else if (character === '\r' || character === '\n') {
      yield [...row, cell];
      row = [];
      cell = '';
      if (character === '\r' && text.charAt(at + 1) === '\n') at += 1;
    } else {
      cell += character;
    }
  }
  if (cell !== '' || row.length > 0) yield [...row, cell];
}

/** -1 where the text ends before it. Two quotes stand for one that belongs to the value. */
function closingQuote(text: string, from: number): number {
  let end = text.indexOf('"', from);
  while (end >= 0 && text.charAt(end + 1) === '"') end = text.indexOf('"', end + 2);
  return end;
}
