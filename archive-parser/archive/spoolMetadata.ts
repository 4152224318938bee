import { join } from 'node:path';
import * as z from 'zod';
import { COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES } from './archiveLimits.ts';
import { CompleteExportError } from './exportFailure.ts';
import { STORE_IDS, type StoreId } from './stores.ts';

// A spool is a folder with the records of a valid archive. Each store has a file of frames: the
// length of a record in four bytes (little-endian), then the record as JSON. `METADATA_NAME` is the
// file with the digests of these files; its own digest is in the `ArchiveAdmission`.

export const IR_VERSION = 1;
export const METADATA_NAME = 'spool.json';
export const FRAME_LENGTH_BYTES = 4;

const count = z.int().min(0);

export const spoolMetadata = z.strictObject({
  version: z.literal(IR_VERSION),
  manifest: z.looseObject({}),
  components: z.array(
    z.strictObject({
      storeId: z.enum(STORE_IDS),
      logicalCount: count,
      byteLength: count.max(COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES),
      sha256: z.string(),
    }),
  ),
});

export type SpoolMetadata = z.output<typeof spoolMetadata>;
export type SpooledComponent = SpoolMetadata['components'][number];

const SPOOL_NAME = /^[0-9a-f]{32}\.zqir$/;

export function archiveAdmissionSpoolPath(spoolRoot: string, capabilityId: string): string {
  const name = `${capabilityId}.zqir`;
  if (!isSpoolName(name)) throw new CompleteExportError('unsupported_format');
  return join(spoolRoot, name);
}

export function isSpoolName(name: string): boolean {
  return SPOOL_NAME.test(name);
}

export function framesPath(spoolPath: string, storeId: StoreId): string {
  return join(spoolPath, `${storeId}.frames`);
}
