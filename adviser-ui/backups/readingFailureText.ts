import type { RefusalReason } from '#archive-parser/records/answers.ts';

const DAMAGED = 'The file is damaged. Try another copy of it, or another backup.';
const WAYS_OUT: Partial<Record<RefusalReason, string>> = {
  storage_error: 'Is there enough room on this computer?',
  unsupported_format:
    'The file is gone or damaged, or it is no complete backup that this version can read.',
  component_hash_mismatch: DAMAGED,
  manifest_mismatch: DAMAGED,
  count_mismatch: DAMAGED,
  schema_invalid: DAMAGED,
};

/** Names why an archive was not read, and what to do about it where that is known. */
export function readingFailureText(failure: string, reason: RefusalReason): string {
  const wayOut = WAYS_OUT[reason];
  return `${failure} (${reason}).${wayOut ? ` ${wayOut}` : ''}`;
}
