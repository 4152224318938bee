import * as z from 'zod';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { sha256Hex } from '../records/recordDigests.ts';
import { COMPLETE_EXPORT_MAX_MANIFEST_BYTES } from './archiveLimits.ts';
import { parseJsonBytes } from './componentText.ts';
import { CompleteExportError } from './exportFailure.ts';

export const COMPLETE_EXPORT_FORMAT = 'corvanta.complete-export';
export const COMPLETE_EXPORT_FORMAT_VERSION = 1;
export const MANIFEST_ENTRY_NAME = 'manifest.json';
/**
 * Holds the digest of the manifest in the format of `sha256sum`, so that people can check an
 * unpacked manifest with `sha256sum -c`.
 */
export const MANIFEST_SHA256_PATH = 'manifest.json.sha256';
/**
 * Plans for other editions of the program. This edition does not write them, but accepts them in an
 * archive.
 */
export const PORTABLE_PLANS_V2_PATH = 'portable/plans-v2.json';

const count = z.int().min(0);
const sha256 = z.string().regex(/^[0-9a-f]{64}$/);

const component = z.looseObject({
  path: z.string(),
  byteLength: count,
  logicalCount: count,
  sha256,
});

/**
 * The members of a manifest that readers use. Others are allowed, and the digest covers them, too.
 * `serializeManifestV1` checks the format and its version.
 */
const manifestSchema = z.looseObject({
  exportId: z.string(),
  createdAtUtc: z.string(),
  purpose: z.enum(['manual', 'rolling', 'offboarding', 'tabletop']),
  components: z.array(component),
  stores: z.array(z.looseObject({ storeId: z.string() })),
  totals: z.looseObject({ components: count, logicalRecords: count }),
});

export type CompleteExportManifest = z.output<typeof manifestSchema>;
export type ManifestComponent = CompleteExportManifest['components'][number];

export interface SerializedManifest {
  readonly bytes: Buffer;
  readonly sha256: string;
  /** The whole content of the entry `MANIFEST_SHA256_PATH`. */
  readonly sha256Line: string;
}

/** Returns the same bytes for the same manifest, whatever the order of its members. */
export function serializeManifestV1(manifest: object): SerializedManifest {
  const { format, formatVersion } = manifest as Partial<
    Record<'format' | 'formatVersion', unknown>
  >;
  if (format !== COMPLETE_EXPORT_FORMAT || formatVersion !== COMPLETE_EXPORT_FORMAT_VERSION) {
    throw new CompleteExportError('unsupported_format');
  }
  const bytes = Buffer.from(`${canonicalJson(manifest)}\n`);
  if (bytes.length > COMPLETE_EXPORT_MAX_MANIFEST_BYTES) {
    throw new CompleteExportError('resource_limit');
  }
  const digest = sha256Hex(bytes);
  return { bytes, sha256: digest, sha256Line: `${digest}  ${MANIFEST_ENTRY_NAME}\n` };
}

/** Throws unless the manifest is valid, and written exactly as `serializeManifestV1` writes it. */
export function parseCompleteExportManifest(bytes: Buffer): CompleteExportManifest {
  const value = parseJsonBytes(bytes, { componentPath: MANIFEST_ENTRY_NAME });
  if (typeof value !== 'object' || value === null) throw new CompleteExportError('schema_invalid');
  const serialized = serializeManifestV1(value);
  const manifest = manifestSchema.safeParse(value).data;
  if (!manifest) throw new CompleteExportError('schema_invalid');
  if (!serialized.bytes.equals(bytes)) throw new CompleteExportError('manifest_mismatch');
  return manifest;
}

export function parseManifestSha256Line(line: string): string {
  const digest = /^([0-9a-f]{64}) {2}manifest\.json\n$/.exec(line)?.[1];
  if (digest === undefined) throw new CompleteExportError('manifest_mismatch');
  return digest;
}
