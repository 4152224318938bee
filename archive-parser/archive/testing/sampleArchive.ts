import { sha256Hex } from '../../records/recordDigests.ts';
import type { ManifestComponent } from '../manifest.ts';
import {
  COMPLETE_EXPORT_FORMAT,
  MANIFEST_ENTRY_NAME,
  MANIFEST_SHA256_PATH,
  serializeManifestV1,
} from '../manifest.ts';
import { planRecordsPackageText } from '../planRecordsComponent.ts';
import { ARCHIVE_STORES, STORE_IDS, type StoreId } from '../stores.ts';
import { StoreZipWriter } from '../zipWriter.ts';
import { memorySink } from './memorySink.ts';

interface Sample {
  /** The text and the number of records of each component that has any. */
  readonly texts?: Partial<Record<StoreId, readonly [text: string, count: number]>>;
  /** Changes the manifest before its digest is computed. */
  readonly manifest?: (manifest: ReturnType<typeof manifestOf>) => object;
  /**
   * Changes the manifest after it was written as text. Its digest is then computed from the changed
   * text.
   */
  readonly manifestText?: (text: string) => string;
}

const EMPTY_PACKAGE = [
  ...planRecordsPackageText(0, [], {
    exportId: 'sample',
    generatedAtIso: '2026-01-01T00:00:00.000Z',
    exporter: { appVersion: '1', engineVersion: '1', plannerUiVersion: '1' },
    directoryAuditLog: [],
  }),
].join('');

/**
 * Builds a valid archive, or a faulty one whose manifest has the right digest, as an attacker could
 * make it.
 */
export function sampleArchive({ texts, manifest, manifestText }: Sample = {}): Buffer {
  const sink = memorySink();
  const zip = new StoreZipWriter(sink);
  const all = { 'plan-records': [EMPTY_PACKAGE, 0] as const, ...texts };
  const components = STORE_IDS.map((id) => {
    const [text, logicalCount] = all[id] ?? ['', 0];
    const { path } = ARCHIVE_STORES[id];
    const bytes = Buffer.from(text);
    zip.addStreamingEntry(path, (write) => write(bytes));
    return { path, byteLength: bytes.length, sha256: sha256Hex(bytes), logicalCount };
  });
  const plain = manifestOf(components);
  const sealed = serializeManifestV1(manifest ? manifest(plain) : plain);
  const bytes = Buffer.from(manifestText?.(sealed.bytes.toString()) ?? sealed.bytes);
  zip.addEntry(MANIFEST_ENTRY_NAME, bytes);
  zip.addEntry(MANIFEST_SHA256_PATH, Buffer.from(`${sha256Hex(bytes)}  ${MANIFEST_ENTRY_NAME}\n`));
  zip.finalize();
  return sink.bytes();
}

function manifestOf(components: ManifestComponent[]) {
  return {
    format: COMPLETE_EXPORT_FORMAT,
    formatVersion: 1,
    exportId: 'sample',
    createdAtUtc: '2026-01-01T00:00:00.000Z',
    purpose: 'manual',
    components,
    stores: STORE_IDS.map((storeId) => ({ storeId })),
    totals: {
      components: components.length,
      logicalRecords: components.reduce((sum, { logicalCount }) => sum + logicalCount, 0),
    },
  };
}
