import { type Refusal, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import { CiphertextAuthError } from './sealedCell.ts';

/**
 * Thrown if a cell is not encrypted, or if its decrypted content is invalid or belongs to another
 * row.
 */
export class SealedRecordError extends Error {
  override readonly name = 'SealedRecordError';
}

/** Thrown if a record exceeds the size limit of its kind, or would not fit into a backup. */
export class SealedWriteTooLargeError extends Error {
  override readonly name = 'SealedWriteTooLargeError';
}

/**
 * Returns a refusal if `write` throws `SealedWriteTooLargeError`. A transaction of the library that
 * returns this refusal stores nothing.
 */
export function unlessTooLarge<T, Reason extends RefusalReason = 'cap_reached'>(
  write: () => T,
  reason = 'cap_reached' as Reason,
): T | Refusal<Reason> {
  try {
    return write();
  } catch (error) {
    if (error instanceof SealedWriteTooLargeError) return refuse(reason);
    throw error;
  }
}

export function isCorruptRecordError(error: unknown): boolean {
  return error instanceof CiphertextAuthError || error instanceof SealedRecordError;
}

/**
 * Null if the record is damaged. Other errors are thrown, because an error of the disk, for
 * example, does not mean that the record is damaged.
 */
export function orNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch (error) {
    if (isCorruptRecordError(error)) return null;
    throw error;
  }
}
