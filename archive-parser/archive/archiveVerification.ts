/*
 * Checks a whole archive and reduces it to a short summary taken from its manifest. A path is
 * opened as a source, the source is validated, and the manifest digest is compared if the caller
 * expects a certain one. The step that builds the summary is separate, because the parser request
 * also uses it, for an archive that it validated while writing a spool.
 */
import { type ValidatedArchive, validateArchive } from './archiveValidation.ts';
import { CompleteExportError } from './exportFailure.ts';
import { openFileSeekable, type SeekableSource } from './seekableSource.ts';

export interface CompleteExportSummary {
  readonly exportId: string;
  readonly createdAtUtc: string;
  readonly purpose: 'manual' | 'rolling' | 'offboarding' | 'tabletop';
  readonly componentCount: number;
  readonly logicalCount: number;
  /** The size of the archive file. */
  readonly totalBytes: number;
  readonly manifestSha256: string;
}

/**
 * Reads an archive in full and throws if it is invalid. With `expectedManifestSha256`, it also
 * throws if the archive has another manifest.
 */
export function verifyArchiveFromSource(
  source: SeekableSource,
  expectedManifestSha256?: string,
): CompleteExportSummary {
  const archive = validateArchive(source);
  if (expectedManifestSha256 !== undefined && archive.manifestSha256 !== expectedManifestSha256) {
    throw new CompleteExportError('manifest_mismatch');
  }
  return summaryOfArchive(archive);
}

/**
 * Both counts are the totals that the manifest states. Nothing is counted here, so they are only
 * as reliable as the validation before.
 */
export function summaryOfArchive({
  manifest: { exportId, createdAtUtc, purpose, totals },
  manifestSha256,
  totalBytes,
}: ValidatedArchive): CompleteExportSummary {
  return {
    exportId,
    createdAtUtc,
    purpose,
    componentCount: totals.components,
    logicalCount: totals.logicalRecords,
    totalBytes,
    manifestSha256,
  };
}

export function verifyCompleteExportPath(
  path: string,
  expectedManifestSha256?: string,
): CompleteExportSummary {
  // Opened before `try`, so a failed opening leaves nothing to close.
  const source = openFileSeekable(path);
  try {
    return verifyArchiveFromSource(source, expectedManifestSha256);
  } finally {
    source.close();
  }
}
