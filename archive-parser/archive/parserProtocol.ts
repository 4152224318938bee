import * as z from 'zod';
import { COMPLETE_EXPORT_ERROR_CODES } from './exportFailure.ts';

// What the desktop process and its parser process say to each other: one request, one answer. The
// archive itself is no part of it, the parser process inherits the open file.

/** An update may replace the program while it runs, so the two can differ. */
export const ARCHIVE_PARSER_PROTOCOL_VERSION = 1;

const capabilityId = z.string().regex(/^[0-9a-f]{32}$/);
const sha256 = z.string().regex(/^[0-9a-f]{64}$/);
const count = z.int().min(0);
const envelope = {
  protocolVersion: z.literal(ARCHIVE_PARSER_PROTOCOL_VERSION),
  requestId: capabilityId,
};

export const archiveParserRequest = z.strictObject({
  ...envelope,
  /** The folder in which the spool is made. */
  spoolRoot: z.string().min(1).max(32_767),
});

const archiveAdmission = z.strictObject({
  capabilityId,
  exportId: z.string().min(1).max(128),
  createdAtUtc: z.string().min(1).max(64),
  purpose: z.enum(['manual', 'rolling', 'offboarding', 'tabletop']),
  archiveSha256: sha256,
  manifestSha256: sha256,
  totalBytes: count,
  componentCount: count,
  logicalCount: count,
  irMetadataSha256: sha256,
  irMetadataByteLength: count,
});

const archiveParserResponse = z.discriminatedUnion('ok', [
  z.strictObject({ ...envelope, ok: z.literal(true), capability: archiveAdmission }),
  z.strictObject({
    ...envelope,
    ok: z.literal(false),
    /** "storage_error" says nothing against the archive: its spool did not fit on the disk. */
    code: z.enum([...COMPLETE_EXPORT_ERROR_CODES, 'storage_error']),
  }),
]);

export type ArchiveParserRequest = z.output<typeof archiveParserRequest>;
export type ArchiveParserResponse = z.output<typeof archiveParserResponse>;
/** Names a sound archive and the spool of its records, and proves both. */
export type ArchiveAdmission = z.output<typeof archiveAdmission>;

export function isArchiveParserResponse(value: unknown): value is ArchiveParserResponse {
  return archiveParserResponse.safeParse(value).success;
}
