import type { RefusalReason } from '#archive-parser/records/answers.ts';

/** Why the library or the desktop process refuses to write or read a file. */
type Reason = RefusalReason | 'invalid_json';
type WaysOut = Partial<Record<Reason, string>>;

const OTHER_PLACE = 'Is there enough room, and may you write there? Try another folder.';
const EXPORT: WaysOut = {
  storage_error: OTHER_PLACE,
  activation_failed: OTHER_PLACE,
  write_error: OTHER_PLACE,
  library_changed_during_export: 'The library was being changed. Try again.',
};

const DAMAGED = 'The file is damaged. Try another copy of it, or another backup.';
const READING: WaysOut = {
  storage_error: 'Is there enough room on this computer?',
  unsupported_format:
    'The file is gone or damaged, or it is no complete backup that this version can read.',
  component_hash_mismatch: DAMAGED,
  manifest_mismatch: DAMAGED,
  count_mismatch: DAMAGED,
  schema_invalid: DAMAGED,
};

/** Names why a file was not written, and what to do about it where that is known. */
export const exportFailureText = (failure: string, reason: Reason): string =>
  withWayOut(failure, reason, EXPORT);

/** Names why an archive was not read, and what to do about it where that is known. */
export const readingFailureText = (failure: string, reason: Reason): string =>
  withWayOut(failure, reason, READING);

function withWayOut(failure: string, reason: Reason, waysOut: WaysOut): string {
  const wayOut = waysOut[reason];
  return `${failure} (${reason}).${wayOut ? ` ${wayOut}` : ''}`;
}
