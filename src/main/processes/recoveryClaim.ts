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

/** The right to take over a dead holder's socket. It is a file that holds its owner's token. */
export interface OwnedClaim {
  isMine(): boolean;
  /** Keeps others from taking it for one whose owner has died. */
  refresh(): void;
  release(): void;
}

/** Much longer than a recovery takes. */
const CLAIM_STALE_MS = 1_000;

/** What cannot be done counts as held by somebody else: nobody takes what may have an owner. */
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
      // Its owner lives, and has refreshed it meanwhile.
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

/** A clock that was set back counts as time that has passed. */
const isStaleClaim = (path: string) =>
  Math.abs(Date.now() - statSync(path).mtimeMs) > CLAIM_STALE_MS;

/** Answers whether this call has made the claim. */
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
        // Whoever takes it now is found out by the next `isMine`.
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
    // It counts as stale after a moment.
  }
}
