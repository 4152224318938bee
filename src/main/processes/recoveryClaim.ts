import { randomBytes } from 'node:crypto';
import {
  closeSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { SHARED_FILE_MODE } from './sharedPaths.ts';

/**
 * The right to replace the socket of a lock holder that was killed. It is a file that contains its
 * owner's token.
 */
export interface OwnedClaim {
  isMine(): boolean;
  /** Renews the claim, so that other processes do not take its owner for dead. */
  refresh(): void;
  release(): void;
}

/** A claim that was not refreshed for this long counts as stale. A recovery is much faster. */
const CLAIM_STALE_MS = 1_000;

/**
 * Creates the claim, or takes over a stale one. Returns "held" if the claim may belong to another
 * process, and also after any error.
 */
export function claimRecoveryFile(
  address: string,
  { beforeSteal }: { beforeSteal?: () => void } = {},
): OwnedClaim | 'held' {
  const path = claimPath(address);
  const token = `${process.pid}.${randomBytes(16).toString('hex')}`;
  if (createClaimFile(path, token)) return ownedClaim(path, token);
  const carriedOff = `${path}.${process.pid}.${randomBytes(6).toString('hex')}.stale`;
  try {
    if (!isStaleClaim(path)) return 'held';
    beforeSteal?.();
    renameSync(path, carriedOff);
    if (!isStaleClaim(carriedOff)) {
      // Puts the claim back, because it is not stale: its owner has just refreshed it, or another
      // process has just created it.
      renameSync(carriedOff, path);
      return 'held';
    }
  } catch {
    return 'held';
  }
  const isCreated = createClaimFile(path, token);
  remove(carriedOff);
  return isCreated ? ownedClaim(path, token) : 'held';
}

const claimPath = (address: string) => `${address}.claim`;

/**
 * Whether the owner of a claim has stopped refreshing it. A time far in the future counts as well,
 * because the clock was set back.
 */
const isStaleClaim = (path: string) =>
  Math.abs(Date.now() - statSync(path).mtimeMs) > CLAIM_STALE_MS;

/** Returns whether this call has created the claim. */
export function createClaimFile(path: string, token: string): boolean {
  let file: number;
  try {
    file = openSync(path, 'wx', SHARED_FILE_MODE);
  } catch {
    return false;
  }
  try {
    writeFileSync(file, token);
    return true;
  } catch {
    remove(path);
    return false;
  } finally {
    closeSync(file);
  }
}

export function ownedClaim(path: string, token: string): OwnedClaim {
  const isMine = () => {
    try {
      return readFileSync(path, 'utf8') === token;
    } catch {
      return false;
    }
  };
  return {
    isMine,
    refresh() {
      try {
        const now = new Date();
        if (isMine()) utimesSync(path, now, now);
      } catch {
        // If another process takes over the claim now, the next `isMine` returns false.
      }
    },
    release() {
      if (isMine()) remove(path);
    },
  };
}

function remove(path: string): void {
  try {
    rmSync(path, { force: true });
  } catch {
    // A file that remains does no harm: a claim soon counts as stale, and a renamed one is never
    // read again.
  }
}
