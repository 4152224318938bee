import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { sha256Hex } from '../records/recordDigests.ts';
import {
  COMPLETE_EXPORT_MAX_LOGICAL_RECORDS,
  COMPLETE_EXPORT_MAX_MANIFEST_BYTES,
} from './archiveLimits.ts';
import { archivedComponent, type ComponentReader } from './componentReaders.ts';
import { readZipEntryBounded, sha256OfSource, visitProvenEntry } from './entryReaders.ts';
import { CompleteExportError } from './exportFailure.ts';
import {
  type CompleteExportManifest,
  MANIFEST_ENTRY_NAME,
  MANIFEST_SHA256_PATH,
  type ManifestComponent,
  PORTABLE_PLANS_V2_PATH,
  parseCompleteExportManifest,
  parseManifestSha256Line,
} from './manifest.ts';
import { createReferenceCheck } from './referenceChecks.ts';
import type { SeekableSource } from './seekableSource.ts';
import { ARCHIVE_STORES, STORE_IDS, type StoreId } from './stores.ts';
import { readZipDirectory, type ZipDirectoryEntry } from './zipReader.ts';

export interface ValidatedArchive {
  readonly manifest: CompleteExportManifest;
  readonly manifestSha256: string;
  readonly totalBytes: number;
  /** In the order of `STORE_IDS`. */
  readonly components: ReadonlyMap<StoreId, ComponentReader>;
}

/**
 * Receives each valid record while the archive is still being read, so before it is certain that
 * the whole archive is valid.
 */
export type TakeRecord = (storeId: StoreId, record: JsonRecord) => void;

const MAX_DIGEST_LINE_BYTES = 128;

/**
 * Like `validateArchive`, but also returns the digest of the archive, by which a later replacement
 * of the file can be recognized.
 */
export function preflightCompleteArchiveFromSource(
  source: SeekableSource,
  takeRecord?: TakeRecord,
): ValidatedArchive & { readonly archiveSha256: string } {
  const archive = validateArchive(source, takeRecord);
  return { ...archive, archiveSha256: sha256OfSource(source) };
}

/**
 * Checks that an archive holds what its manifest says, that its records are valid, and that none
 * lacks another record that it needs. Throws if anything is wrong.
 */
export function validateArchive(source: SeekableSource, takeRecord?: TakeRecord): ValidatedArchive {
  const entries = new Map(readZipDirectory(source).map((entry) => [entry.name, entry]));
  const { manifest, manifestSha256 } = readManifest(source, entries);
  assertEntries(entries, manifest.components);
  assertStoreAccounting(manifest);

  const components = new Map<StoreId, ComponentReader>();
  const checkReferences = createReferenceCheck();
  for (const component of manifest.components) {
    const entry = entries.get(component.path) as ZipDirectoryEntry;
    const storeId = STORE_IDS.find((id) => ARCHIVE_STORES[id].path === component.path);
    if (storeId === undefined) {
      // Plans for other editions of the program. No restore reads them, so they are not checked one
      // by one.
      visitProvenEntry(source, entry, component.sha256, () => {});
      continue;
    }
    const reader = archivedComponent(source, entry, component, storeId);
    reader.forEachRecord((record, position) => {
      if (!isPlainRecord(record) || !ARCHIVE_STORES[storeId].isRecord(record)) {
        throw new CompleteExportError('schema_invalid', { storeId, position });
      }
      checkReferences(storeId, record);
      takeRecord?.(storeId, record);
    });
    components.set(storeId, reader);
  }
  return { manifest, manifestSha256, totalBytes: source.byteLength, components };
}

type Entries = ReadonlyMap<string, ZipDirectoryEntry>;

function readManifest(source: SeekableSource, entries: Entries) {
  const entry = entries.get(MANIFEST_ENTRY_NAME);
  const digest = entries.get(MANIFEST_SHA256_PATH);
  if (!entry || !digest) throw new CompleteExportError('manifest_mismatch');
  const bytes = readZipEntryBounded(source, entry, COMPLETE_EXPORT_MAX_MANIFEST_BYTES);
  const line = readZipEntryBounded(source, digest, MAX_DIGEST_LINE_BYTES);
  const manifestSha256 = parseManifestSha256Line(line.toString('utf8'));
  if (sha256Hex(bytes) !== manifestSha256) throw new CompleteExportError('manifest_mismatch');
  return { manifest: parseCompleteExportManifest(bytes), manifestSha256 };
}

/**
 * Throws unless the archive consists of the components that the manifest names, in its order,
 * followed by the manifest and its digest.
 */
function assertEntries(entries: Entries, components: readonly ManifestComponent[]): void {
  for (const { path: componentPath, byteLength } of components) {
    const entry = entries.get(componentPath);
    if (!entry) throw new CompleteExportError('manifest_mismatch', { componentPath });
    if (entry.byteLength !== byteLength) {
      throw new CompleteExportError('component_hash_mismatch', { componentPath });
    }
  }
  const paths = components.map(({ path }) => path);
  const expected = [...paths, MANIFEST_ENTRY_NAME, MANIFEST_SHA256_PATH];
  const names = [...entries.keys()];
  const unnamed = names.find((name) => !expected.includes(name));
  if (unnamed !== undefined) throw new CompleteExportError('unsafe_entry');
  if (names.join() !== expected.join()) throw new CompleteExportError('manifest_mismatch');
}

function assertStoreAccounting({ components, stores, totals }: CompleteExportManifest): void {
  const records = components.reduce((sum, { logicalCount }) => sum + logicalCount, 0);
  if (records !== totals.logicalRecords || components.length !== totals.components) {
    throw new CompleteExportError('count_mismatch');
  }
  if (records > COMPLETE_EXPORT_MAX_LOGICAL_RECORDS)
    throw new CompleteExportError('resource_limit');

  const told = new Set(stores.map(({ storeId }) => storeId));
  const untold = STORE_IDS.find((id) => !told.has(id));
  if (told.size < stores.length || untold !== undefined) {
    throw new CompleteExportError('schema_invalid', { storeId: untold });
  }
  const paths = components
    .map(({ path }) => path)
    .filter((path) => path !== PORTABLE_PLANS_V2_PATH);
  const storeId = STORE_IDS.find((id, place) => ARCHIVE_STORES[id].path !== paths[place]);
  if (storeId !== undefined) throw new CompleteExportError('manifest_mismatch', { storeId });
}
