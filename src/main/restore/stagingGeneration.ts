import { randomUUID } from 'node:crypto';
import { closeSync, existsSync, openSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { backup, DatabaseSync } from 'node:sqlite';
import { wrapNonCompleteExport } from '#archive-parser/archive/exportFailure.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { newDataKey } from '../keys/dataKeyCodec.ts';
import { LIBRARY_KEY_FILENAME } from '../keys/dataKeyCustody.ts';
import { LIBRARY_DB_FILENAME } from '../library/database/libraryCore.ts';
import { openLibraryStore } from '../library/libraryStore.ts';
import { removeDatabaseFiles } from './restoreFiles.ts';

/**
 * The paths of one file in an activation: `staging` takes the place of `live`, which is kept as
 * `previous` until the end.
 */
export interface StagedFile {
  readonly live: string;
  readonly staging: string;
  readonly previous: string;
}

/** A library beside the live one, into which an archive is imported. */
export interface StagingGeneration {
  readonly library: StagedFile;
  /** Nothing is staged here if the live library has no ledger, unless the import creates one. */
  readonly audit: StagedFile;
  /** Used only if `hasFreshKey` is true. */
  readonly keyWrapper: StagedFile;
  /** The caller of `createStagingGeneration` has to overwrite the key after use. */
  readonly key: Uint8Array;
  readonly hasFreshKey: boolean;
}

/**
 * Copies the live library, which may be open. If `liveKey` is null, creates an empty library with a
 * new data key instead. The copy may lack what is written to the live library in the meantime.
 */
export async function createStagingGeneration(
  folder: string,
  liveKey: Uint8Array | null,
): Promise<StagingGeneration> {
  const id = randomUUID().replaceAll('-', '').slice(0, 12);
  const staged = (name: string): StagedFile => ({
    live: join(folder, name),
    staging: join(folder, `${name}.restore-${id}`),
    previous: join(folder, `${name}.prev-${id}`),
  });
  const generation: StagingGeneration = {
    library: staged(LIBRARY_DB_FILENAME),
    audit: staged(AUDIT_LEDGER_FILENAME),
    keyWrapper: staged(LIBRARY_KEY_FILENAME),
    key: liveKey ? Uint8Array.from(liveKey) : newDataKey(),
    hasFreshKey: liveKey === null,
  };
  try {
    if (liveKey) await copyLivePair(generation);
    else makeEmptyPair(generation);
    return generation;
  } catch (error) {
    discardStaging(generation);
    throw wrapNonCompleteExport(error, 'activation_failed', {});
  }
}

async function copyLivePair({ library, audit }: StagingGeneration): Promise<void> {
  for (const { live, staging } of [library, audit]) {
    if (!existsSync(live)) continue;
    // Creates the file here, because SQLite would create one that other users may be able to read.
    closeSync(openSync(staging, 'wx', 0o600));
    using source = new DatabaseSync(live, { readOnly: true });
    // Opens a snapshot. Otherwise each write to the live library would restart the copy.
    source.exec('BEGIN; SELECT count(*) FROM sqlite_schema');
    await backup(source, staging);
  }
}

function makeEmptyPair({ library, audit, key }: StagingGeneration): void {
  openLibraryStore({ file: library.staging, key }).close();
  // The ledger is not copied either, because the copy would not open with the new key.
  if (existsSync(audit.live)) openAuditLedger({ file: audit.staging, key }).close();
}

/** Overwrites the key and deletes the staged files that are still there. They must be closed. */
export function discardStaging({ library, audit, keyWrapper, key }: StagingGeneration): void {
  key.fill(0);
  for (const { staging } of [library, audit]) removeDatabaseFiles(staging);
  rmSync(keyWrapper.staging, { force: true });
}
