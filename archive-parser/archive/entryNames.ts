import { CompleteExportError } from './exportFailure.ts';
import { MANIFEST_ENTRY_NAME, MANIFEST_SHA256_PATH, PORTABLE_PLANS_V2_PATH } from './manifest.ts';
import { ARCHIVE_STORES } from './stores.ts';

const ENTRY_NAMES: ReadonlySet<string> = new Set([
  ...Object.values(ARCHIVE_STORES).map(({ path }) => path),
  PORTABLE_PLANS_V2_PATH,
  MANIFEST_ENTRY_NAME,
  MANIFEST_SHA256_PATH,
]);

/**
 * Adds the name of an entry to `seen`. Throws if it is already there, or if no complete export has
 * such an entry. So no name can lead out of a folder.
 */
export function assertSafeEntryName(name: string, seen: Set<string>): void {
  if (!ENTRY_NAMES.has(name) || seen.has(name)) throw new CompleteExportError('unsafe_entry');
  seen.add(name);
}
