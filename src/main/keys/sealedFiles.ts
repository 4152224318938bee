import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { errorCodeOf } from '../files/errorCode.ts';

const SEALED_FILES: readonly (readonly [folder: string, name: RegExp])[] = [
  /**
   * The library, its key and the audit ledger, also under the names that a restore gives them, and
   * the sealed documents beside them.
   */
  ['.', /^library|^audit-ledger|\.sealed$/],
  /** The encrypted files of the connections with a CRM. */
  ['external-integrations', /^generated-document-receipts\.json$/],
  ['external-integrations/credentials', /\.bin$/],
  ['external-integrations/records', /\.json$/],
];

/**
 * Whether a folder of user data holds files that only the key store's present secret can open.
 * Decides by the files' names: some may be plain text from an older version.
 */
export function hasSealedFiles(userDataFolder: string): boolean {
  return SEALED_FILES.some(([folder, sealed]) =>
    namesIn(join(userDataFolder, folder)).some((name) => sealed.test(name)),
  );
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch (error) {
    // The folder is created at the first write.
    if (errorCodeOf(error) === 'ENOENT') return [];
    throw error;
  }
}
