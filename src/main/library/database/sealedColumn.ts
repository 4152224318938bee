import { COMPLETE_EXPORT_MAX_JSON_NESTING } from '#archive-parser/archive/archiveLimits.ts';
import { jsonNestingDepth } from '#archive-parser/archive/componentText.ts';
import { isRowId, parseJson } from '#archive-parser/records/recordKinds.ts';
import { MAX_RECORD_BYTES } from '#archive-parser/records/recordLimits.ts';
import { SealedRecordError, SealedWriteTooLargeError } from '../../sealedDatabase/corruptRecord.ts';
import { metaValue, setMeta } from '../../sealedDatabase/libraryMeta.ts';
import type { CellPlace } from './libraryCells.ts';
import type { StorePort } from './libraryCore.ts';
import type { LibraryRow, LibraryTable, SealedColumn } from './librarySchema.ts';

export interface SealedValue<Value> {
  /** Null for a JSON value that is none of this kind. */
  read(value: unknown): Value | null;
  /** Complains of such a value, and of a text that is no JSON. */
  readonly unreadable: string;
  /** Of the JSON text. */
  readonly maxChars?: number | undefined;
  /** Where records are exported in another way than as lines. */
  readonly maxBytes?: number;
  /** Complains of a longer one. */
  readonly tooLong?: string | undefined;
}

/** Keeps a JSON value in each row of a table. Damaged ones are thrown as corrupt records. */
export function sealedColumn<Table extends LibraryTable, Column extends SealedColumn<Table>, Value>(
  port: StorePort,
  table: Table,
  column: Column,
  value: SealedValue<Value>,
) {
  return {
    open: (row: Pick<LibraryRow<Table>, 'id' | Column>): Value =>
      openValue(port, [table, row.id as string, column], row[column], value),
    seal: (rowId: string, content: Value): Buffer =>
      sealValue(port, [table, rowId, column], content, value),
  };
}

/** Keeps one JSON value for the whole library. */
export function sealedSetting<Value>(port: StorePort, key: string, value: SealedValue<Value>) {
  const place = ['meta', key, 'value'] as const;
  return {
    /** Null where nothing was set. A damaged value is thrown: it must never read as unset. */
    get(): Value | null {
      const cell = metaValue(port, key);
      return cell === undefined ? null : openValue(port, place, cell, value);
    },
    set(content: Value): void {
      port.transact(() => setMeta(port, key, sealValue(port, place, content, value)));
    },
  };
}

function openValue<Value>(
  { openCiphertext }: StorePort,
  place: CellPlace,
  cell: unknown,
  { read, unreadable }: SealedValue<Value>,
): Value {
  const value = read(parseJson(openCiphertext(...place, cell)));
  if (value === null) throw new SealedRecordError(unreadable);
  return value;
}

/** Some records have their value inside another one in a backup. */
const MAX_NESTING = COMPLETE_EXPORT_MAX_JSON_NESTING - 1;

/** Whatever is stored here has to fit into a backup, or none could be made any more. */
function sealValue<Value>(
  { sealCiphertext }: StorePort,
  place: CellPlace,
  content: Value,
  { maxBytes = MAX_RECORD_BYTES, maxChars = maxBytes, tooLong }: SealedValue<Value>,
): Buffer {
  const text = JSON.stringify(content);
  const bytes = Buffer.from(text);
  const isTooLarge = text.length > maxChars || bytes.length > maxBytes;
  if (isTooLarge || jsonNestingDepth(bytes) > MAX_NESTING || !isRowId(place[1])) {
    throw new SealedWriteTooLargeError(tooLong ?? `${place.join(' ')} is too large`);
  }
  return sealCiphertext(...place, text);
}
