/** Why a library backup was not written. */
abstract class LibraryBackupError extends Error {
  /** What that means for whoever wanted it. */
  abstract readonly consequence: string;
}

export class LibraryBackupTooLargeError extends LibraryBackupError {
  readonly consequence = 'Export or archive plans and try again; no incomplete backup was written.';
  constructor() {
    super('The library is larger than a backup file can be.');
  }
}

export class LibraryBackupIncompleteBaselineError extends LibraryBackupError {
  readonly consequence =
    'No backup was written, because locked baselines are never silently omitted.';
  constructor() {
    super('A locked baseline could not be read.');
  }
}

export function backupAssemblyErrorMessage(error: unknown): string {
  return error instanceof LibraryBackupError
    ? `${error.message} ${error.consequence}`
    : 'The library backup could not be assembled.';
}
