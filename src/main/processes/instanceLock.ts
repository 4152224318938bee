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
  /** Synchronous. A second call does nothing. */
  release(): void;
}

/**
 * Takes the lock that allows only one backend per folder. A process holds the lock by listening at
 * the folder's address. The planner takes it, too, so that no backend starts during a restore or a
 * removal. Null if another process holds the lock, or may hold it.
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

/** A little less than the longest path that a socket can have. */
const MAX_SOCKET_PATH_BYTES = 100;

/**
 * Returns the address at which the holder of the lock listens. All processes get the same one,
 * whatever path to the folder and whatever environment variables they have.
 */
export function backendInstanceLockAddress(userDataDir: string): string {
  const folder = realpathSync.native(userDataDir);
  const digest = createHash('sha256').update(folder).digest('hex');
  if (!isSocketFile()) return `\\\\.\\pipe\\corvanta-${digest}`;
  const { backendLock } = sharedPaths(folder);
  const isShort = Buffer.byteLength(backendLock) <= MAX_SOCKET_PATH_BYTES;
  return isShort ? backendLock : join(ownFolderForSockets(), digest);
}

const isSocketFile = () => process.platform !== 'win32';

/**
 * Creates a folder under `/tmp` that only this user can access. Throws if it is open to others,
 * because another user may have created it first.
 */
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
  // Holding the lock does not keep the process running.
  listener.unref();
  return promise;
}

/**
 * How long to try to connect to the holder of the lock. Even a running one does not respond between
 * binding its socket and listening.
 */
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
  // After any error but these two, a process may be listening all the same.
  connection.on('error', (error) =>
    resolve(errorCodeOf(error) !== 'ECONNREFUSED' && errorCodeOf(error) !== 'ENOENT'),
  );
  return promise.finally(() => connection.destroy());
}
