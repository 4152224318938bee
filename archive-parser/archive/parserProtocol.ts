import * as z from 'zod';
import { COMPLETE_EXPORT_ERROR_CODES } from './exportFailure.ts';

// The messages between the desktop process and its parser process: one request and one response.
// The archive is not part of them, because the parser process inherits the open file.

/**
 * Part of every message, because the two processes differ in version if an update replaces the
 * program while it is running.
 */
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
  /** The folder in which the parser process creates its spool. */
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
    /**
     * `storage_error` means that the disk has no room for the spool, not that the archive is
     * faulty.
     */
    code: z.enum([...COMPLETE_EXPORT_ERROR_CODES, 'storage_error']),
  }),
]);

export type ArchiveParserRequest = z.output<typeof archiveParserRequest>;
export type ArchiveParserResponse = z.output<typeof archiveParserResponse>;
/**
 * Identifies a valid archive and the spool with its records, and holds the digests to check both.
 */
export type ArchiveAdmission = z.output<typeof archiveAdmission>;

export function isArchiveParserResponse(value: unknown): value is ArchiveParserResponse {
  return archiveParserResponse.safeParse(value).success;
}
