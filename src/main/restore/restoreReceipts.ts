/*
 * Builds the receipts that record how a restore ended, and stores them as JSON files. A successful
 * restore is described by its archive and by counts added up over the stores, a failed one by its
 * reason and by which library is live. Building a receipt touches no file. Storing it derives the
 * file name from the receipt itself, and both kinds then share one durable write.
 */
import { join } from 'node:path';
import type { CompleteExportErrorCode } from '#archive-parser/archive/exportFailure.ts';
import type { StoreId } from '#archive-parser/archive/stores.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import type { StoreEquation } from './importArchive.ts';

export const RECOVERY_POINT_STATEMENT =
  'Changes made after this archive was created are not in this archive.';

/** The texts that say which library is live after a failed restore. */
export const ACTIVATION_STATEMENTS = {
  'rolled-back':
    'The live library was not replaced. It remains on the data it had before this restore attempt.',
  activated:
    'The restored library is in place, but the app could not reopen it. Restart Corvanta Kestrix.',
  unconfirmed:
    'Corvanta Kestrix could not confirm whether the restored data or the previous data is live. Restart Corvanta Kestrix; startup recovery will finish or roll back the restore.',
} as const;
/**
 * Derived from the texts, so a new outcome cannot be added without its statement.
 */
export type FailedActivation = keyof typeof ACTIVATION_STATEMENTS;

/**
 * What the caller has to supply about the archive and the run. The receipt takes it over
 * unchanged.
 */
interface RestoredArchive {
  readonly exportId: string;
  readonly archiveSha256: string;
  readonly manifestSha256: string;
  readonly archiveCreatedAtUtc: string;
  readonly sourceAppVersion: string;
  readonly destinationAppVersion: string;
  readonly startedAtUtc: string;
  readonly completedAtUtc: string;
}

export interface RestoreReceipt extends RestoredArchive {
  readonly purpose: 'restore';
  readonly recoveryPointStatement: string;
  readonly scope: 'complete';
  readonly preflight: 'passed';
  /**
   * The counts of each store as they were passed in. The totals below are derived from them.
   */
  readonly equations: readonly StoreEquation[];
  readonly conflicts: number;
  readonly quarantines: number;
  /**
   * The stores in which at least one record was replaced, in the order of `equations`.
   */
  readonly confirmedReplacements: readonly StoreId[];
  readonly decryptTested: number;
  readonly activation: 'activated';
}

/**
 * Preflight and activation are written as fixed values and not checked here, so call this only
 * after the restored library has become the live one.
 */
export function buildRestoreReceipt(
  archive: RestoredArchive,
  equations: readonly StoreEquation[],
): RestoreReceipt {
  // Adds one count over all stores. Without any stores the total is 0.
  const sum = (count: 'conflicts' | 'quarantined' | 'decryptTested') =>
    equations.reduce((total, equation) => total + equation[count], 0);
  // The fields are copied by name, because an object with further properties also fits
  // `RestoredArchive`, and a spread would write those to the file too.
  return {
    exportId: archive.exportId,
    archiveSha256: archive.archiveSha256,
    manifestSha256: archive.manifestSha256,
    archiveCreatedAtUtc: archive.archiveCreatedAtUtc,
    sourceAppVersion: archive.sourceAppVersion,
    destinationAppVersion: archive.destinationAppVersion,
    startedAtUtc: archive.startedAtUtc,
    completedAtUtc: archive.completedAtUtc,
    purpose: 'restore',
    recoveryPointStatement: RECOVERY_POINT_STATEMENT,
    scope: 'complete',
    preflight: 'passed',
    equations,
    conflicts: sum('conflicts'),
    quarantines: sum('quarantined'),
    confirmedReplacements: equations
      .filter(({ replaced }) => replaced > 0)
      .map(({ storeId }) => storeId),
    decryptTested: sum('decryptTested'),
    activation: 'activated',
  };
}

/**
 * Has no counts or archive digests, only the reason, the times and what is live now.
 */
export interface RestoreFailureReceipt {
  readonly purpose: 'restore-failure';
  readonly reason: CompleteExportErrorCode | 'storage_error';
  readonly startedAtUtc: string;
  readonly failedAtUtc: string;
  readonly destinationAppVersion: string;
  readonly activation: FailedActivation;
  readonly rollbackStatement: string;
}

/**
 * Without `activation`, the receipt says that the live library was not replaced. A caller that
 * failed during or after the replacement must pass `activated` or `unconfirmed`, or the statement
 * would be wrong.
 */
export function buildRestoreFailureReceipt({
  activation = 'rolled-back',
  ...failure
}: Pick<
  RestoreFailureReceipt,
  'reason' | 'startedAtUtc' | 'failedAtUtc' | 'destinationAppVersion'
> & { readonly activation?: FailedActivation }): RestoreFailureReceipt {
  const { reason, startedAtUtc, failedAtUtc, destinationAppVersion } = failure;
  return {
    purpose: 'restore-failure',
    reason,
    startedAtUtc,
    failedAtUtc,
    destinationAppVersion,
    activation,
    rollbackStatement: ACTIVATION_STATEMENTS[activation],
  };
}

/** Returns the file's name. */
export function persistRestoreReceipt(folder: string, receipt: RestoreReceipt): string {
  // The id comes from the archive, so characters that are unsafe in a file name are removed.
  const id = receipt.exportId.replace(/[^A-Za-z0-9._-]/g, '').slice(0, 100);
  // Dots are kept, but no path separator is, so `../../library.db` becomes `....library.db` and
  // cannot lead out of the folder. Ids that differ only in removed characters, or after the first
  // 100 kept ones, share a name.
  return persist(folder, `restore-receipt-${id}.json`, receipt);
}

/** Returns the file's name. */
export function persistRestoreFailureReceipt(
  folder: string,
  receipt: RestoreFailureReceipt,
): string {
  // Windows does not allow colons in file names. `05:06:07.089Z` becomes `05-06-07-089Z`, which
  // still sorts by time.
  const time = receipt.failedAtUtc.replace(/[:.]/g, '-');
  return persist(folder, `restore-failure-${time}.json`, receipt);
}

/**
 * Returns the bare name, not the path, so the caller has to join it with the folder again.
 */
function persist(folder: string, name: string, receipt: object): string {
  replaceFileDurableSync(join(folder, name), `${JSON.stringify(receipt, null, 2)}\n`);
  return name;
}
