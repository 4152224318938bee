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
  /** Null if the JSON value is no valid `Value`. */
  read(value: unknown): Value | null;
  /** The error message if `read` returns null or the text is not JSON. */
  readonly unreadable: string;
  /** The longest JSON text that can be stored. */
  readonly maxChars?: number | undefined;
  /**
   * The largest JSON text in UTF-8 that can be stored. Set this only for records that an archive
   * does not store as lines: the default is what a line can hold.
   */
  readonly maxBytes?: number;
  /** The message of the `SealedWriteTooLargeError`. */
  readonly tooLong?: string | undefined;
}

/**
 * Encrypts and decrypts the JSON values in one column of a table. `open` throws
 * `CiphertextAuthError` or `SealedRecordError` for a damaged value.
 */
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

/** Stores one encrypted JSON value in the table `meta`. */
export function sealedSetting<Value>(port: StorePort, key: string, value: SealedValue<Value>) {
  const place = ['meta', key, 'value'] as const;
  return {
    /**
     * Null if nothing was stored. Throws for a damaged value, so that callers do not take it for a
     * missing one and overwrite it.
     */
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

/**
 * One level less than an archive allows, because archives store some values inside another object.
 */
const MAX_NESTING = COMPLETE_EXPORT_MAX_JSON_NESTING - 1;

/**
 * Throws `SealedWriteTooLargeError` for content that is too large, nested too deeply or in a row
 * with an invalid id. Once stored, it could make every backup fail.
 */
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
