import {
  COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_RECORDS,
} from './archiveLimits.ts';
import { parseJsonComponentBytes } from './componentText.ts';
import {
  forEachJsonlFromZipEntry,
  readZipEntryBounded,
  type VisitRecord,
  visitProvenEntry,
} from './entryReaders.ts';
import { CompleteExportError } from './exportFailure.ts';
import type { ManifestComponent } from './manifest.ts';
import { planRecordsPackageReader } from './planRecordsComponent.ts';
import type { SeekableSource } from './seekableSource.ts';
import { ARCHIVE_STORES, type StoreId } from './stores.ts';
import type { ZipDirectoryEntry } from './zipReader.ts';

/** The records of one store, read from an archive or from a spool. */
export interface ComponentReader {
  readonly storeId: StoreId;
  readonly logicalCount: number;
  /**
   * Passes each record to `visit`, in order. Use the results only once this returns: it throws at
   * the end if the records are not those of the manifest.
   */
  forEachRecord(visit: VisitRecord): void;
}

export function archivedComponent(
  source: SeekableSource,
  entry: ZipDirectoryEntry,
  { sha256, logicalCount, path: componentPath }: ManifestComponent,
  storeId: StoreId,
): ComponentReader {
  return {
    storeId,
    logicalCount,
    forEachRecord(visit) {
      const count = READERS[ARCHIVE_STORES[storeId].kind](source, entry, sha256, visit);
      if (count !== logicalCount) {
        throw new CompleteExportError('count_mismatch', { storeId, componentPath });
      }
    },
  };
}

/** Passes each record of an entry to `visit` and returns the number of records. */
type ReadComponent = (
  source: SeekableSource,
  entry: ZipDirectoryEntry,
  sha256: string,
  visit: VisitRecord,
) => number;

const READERS: Record<(typeof ARCHIVE_STORES)[StoreId]['kind'], ReadComponent> = {
  lines: forEachJsonlFromZipEntry,
  list: (source, entry, sha256, visit) => {
    const list = readValue(source, entry, sha256) ?? [];
    if (!Array.isArray(list)) {
      throw new CompleteExportError('schema_invalid', { componentPath: entry.name });
    }
    if (list.length > COMPLETE_EXPORT_MAX_JSONL_RECORDS) {
      throw new CompleteExportError('resource_limit', { componentPath: entry.name });
    }
    list.forEach(visit);
    return list.length;
  },
  single: (source, entry, sha256, visit) => {
    const value = readValue(source, entry, sha256);
    if (value === null) return 0;
    visit(value, 0);
    return 1;
  },
  package: (source, entry, sha256, visit) => {
    const reader = planRecordsPackageReader(visit);
    visitProvenEntry(source, entry, sha256, reader.read);
    return reader.end();
  },
};

function readValue(source: SeekableSource, entry: ZipDirectoryEntry, sha256: string): unknown {
  const maxBytes = COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES;
  const bytes = readZipEntryBounded(source, entry, maxBytes, sha256);
  return parseJsonComponentBytes(bytes, { componentPath: entry.name });
}
