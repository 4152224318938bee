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

/** The records of one store, wherever they lie. */
export interface ComponentReader {
  readonly storeId: StoreId;
  readonly logicalCount: number;
  /**
   * Shows each record, in order. What was made of them counts only once this returns: whether they
   * are those of the manifest shows at their end.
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

/** Each answers how many records it has shown. */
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
