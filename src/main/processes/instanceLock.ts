import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, realpathSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { errorCodeOf } from '../files/errorCode.ts';
import { claimRecoveryFile } from './recoveryClaim.ts';
import { SHARED_FOLDER_MODE, sharedPaths } from './sharedPaths.ts';
import { recoverStaleSocket } from './staleSocketRecovery.ts';

export interface InstanceLock {
  /** Finishes before it returns, and does nothing the second time. */
  release(): void;
}

/**
 * Whoever listens at the folder's address is its only backend. The planner listens there too, so that
 * none starts while it replaces the library. Null where somebody else does.
 */
export async function acquireBackendInstanceLock(
  userDataDir: string,
): Promise<InstanceLock | null> {
  mkdirSync(sharedPaths(userDataDir).folder, { recursive: true, mode: SHARED_FOLDER_MODE });
  const address = backendInstanceLockAddress(userDataDir);
  let listener = await listenOnce(address);
  if (listener === 'in-use' && isSocketFile()) {
    listener = await recoverStaleSocket({
      listen: () => listenOnce(address),
      probeAlive: () => probeAlive(address),
      claimRecovery: () => claimRecoveryFile(address),
      removeSocket: () => rmSync(address, { force: true }),
    });
  }
  if (listener === 'in-use') return null;
  const held = listener;
  return { release: () => void held.close() };
}

/** Node refuses the paths of sockets that are a little longer. */
const MAX_SOCKET_PATH_BYTES = 100;

/** The same for all processes, whatever way to the folder and whatever environment each was given. */
export function backendInstanceLockAddress(userDataDir: string): string {
  const folder = realpathSync.native(userDataDir);
  const digest = createHash('sha256').update(folder).digest('hex');
  if (!isSocketFile()) return `\\\\.\\pipe\\corvanta-${digest}`;
  const { backendLock } = sharedPaths(folder);
  const isShort = Buffer.byteLength(backendLock) <= MAX_SOCKET_PATH_BYTES;
  return isShort ? backendLock : join(ownFolderForSockets(), digest);
}

const isSocketFile = () => process.platform !== 'win32';

/** Everybody may write to the folder around it, so somebody else may have made this one first. */
function ownFolderForSockets(): string {
  const userId = process.getuid?.();
  const folder = `/tmp/corvanta-${userId}`;
  mkdirSync(folder, { recursive: true, mode: SHARED_FOLDER_MODE });
  const found = lstatSync(folder);
  const isOwn = found.isDirectory() && found.uid === userId && (found.mode & 0o077) === 0;
  if (!isOwn) throw new Error(`${folder} is open to others`);
  return folder;
}

export function listenOnce(address: string): Promise<Server | 'in-use'> {
  const { promise, resolve, reject } = Promise.withResolvers<Server | 'in-use'>();
  const listener = createServer((connection) => connection.destroy());
  listener.on('error', (error) => {
    if (errorCodeOf(error) === 'EADDRINUSE') resolve('in-use');
    else reject(error);
  });
  listener.listen(address, () => resolve(listener));
  // To hold the lock is no reason to live on.
  listener.unref();
  return promise;
}

/** A live holder does not answer either in the moment between binding its socket and listening. */
const PROBE_MS = 50;

async function probeAlive(address: string): Promise<boolean> {
  const giveUpAt = performance.now() + PROBE_MS;
  do {
    if (await isAnswered(address)) return true;
    await wait(5);
  } while (performance.now() < giveUpAt);
  return false;
}

function isAnswered(address: string): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const connection = connect(address, () => resolve(true));
  // Any other failure says nothing of the holder.
  connection.on('error', (error) =>
    resolve(errorCodeOf(error) !== 'ECONNREFUSED' && errorCodeOf(error) !== 'ENOENT'),
  );
  return promise.finally(() => connection.destroy());
}
