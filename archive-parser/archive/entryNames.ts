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
 * An archive holds entries of known names only, so none can lead out of a folder. Each comes once;
 * `seen` takes it in.
 */
export function assertSafeEntryName(name: string, seen: Set<string>): void {
  if (!ENTRY_NAMES.has(name) || seen.has(name)) throw new CompleteExportError('unsafe_entry');
  seen.add(name);
}
