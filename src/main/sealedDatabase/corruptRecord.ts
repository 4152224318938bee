import { type Refusal, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import { CiphertextAuthError } from './sealedCell.ts';

/** A cell that opens, but holds no such record or one of another row. */
export class SealedRecordError extends Error {
  override readonly name = 'SealedRecordError';
}

/** A record that is too large to be stored, and then to be backed up. */
export class SealedWriteTooLargeError extends Error {
  override readonly name = 'SealedWriteTooLargeError';
}

/** Refuses, inside a transaction that it then undoes, what would be too large to be stored. */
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

/** Null for a damaged record. Any other failure is thrown on: the disk's says nothing of a record. */
export function orNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch (error) {
    if (isCorruptRecordError(error)) return null;
    throw error;
  }
}
