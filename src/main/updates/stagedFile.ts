import { createHash } from 'node:crypto';
import { createReadStream, type Stats } from 'node:fs';
import { stat } from 'node:fs/promises';

/** Compared to find out whether a path still leads to the same unchanged file. */
export interface FileIdentity {
  readonly sizeBytes: number;
  readonly mtimeMs: number;
  readonly fileId: string;
}

export interface StagedFileHashes {
  readonly sha256: string;
  /** In base64, as in manifests. */
  readonly sha512: string;
  readonly sizeBytes: number;
  readonly identity: FileIdentity;
}

/** Hashes a file in a single pass. Throws if the file changes in the meantime. */
export async function hashFile(filePath: string): Promise<StagedFileHashes> {
  const before = identityFromStats(await stat(filePath));
  const sha256 = createHash('sha256');
  const sha512 = createHash('sha512');
  let sizeBytes = 0;
  for await (const chunk of createReadStream(filePath)) {
    sha256.update(chunk);
    sha512.update(chunk);
    sizeBytes += chunk.length;
  }
  const identity = identityFromStats(await stat(filePath));
  if (!identitiesEqual(before, identity) || sizeBytes !== identity.sizeBytes) {
    throw new StagedFileChangedError();
  }
  return { sha256: sha256.digest('hex'), sha512: sha512.digest('base64'), sizeBytes, identity };
}

class StagedFileChangedError extends Error {
  readonly code = 'staged-file-changed-during-hash';

  constructor() {
    super('staged-file-changed-during-hash');
  }
}

/** Undefined if the file is missing or cannot be accessed. */
export async function statFileIdentity(path: string): Promise<FileIdentity | undefined> {
  return stat(path).then(identityFromStats, () => undefined);
}

function identityFromStats({ size, mtimeMs, dev, ino }: Stats): FileIdentity {
  return { sizeBytes: size, mtimeMs, fileId: `${dev}:${ino}` };
}

export function identitiesEqual(a: FileIdentity | undefined, b: FileIdentity | undefined): boolean {
  return (
    a !== undefined &&
    a.sizeBytes === b?.sizeBytes &&
    a.mtimeMs === b.mtimeMs &&
    a.fileId === b.fileId
  );
}
