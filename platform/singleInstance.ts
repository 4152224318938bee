import { mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { PlatformUnavailable } from './application.ts';

/** Longer than a program may take to end, since the next start waits for that. */
const CLAIM_TIMEOUT_MS = 15_000;
const ANSWER_TIMEOUT_MS = 5_000;
const SQLITE_BUSY = 5;

/**
 * Holds a folder for one process at a time. The lock is the operating system's own, taken through
 * an empty database file, so it ends with its process however that ends.
 */
export class SingleInstance {
  readonly #lock: DatabaseSync;
  readonly #server: Server;
  readonly #addressFile: string;
  #isTaking = true;

  /**
   * The hold on the folder, or null when another process has it. That process then gets the
   * arguments through its `onSecondStart`; one that is ending takes none, and is waited for.
   */
  static async claim(
    folder: string,
    argumentsToHandOver: readonly string[],
    onSecondStart: (startArguments: readonly string[]) => void,
  ): Promise<SingleInstance | null> {
    const addressFile = join(folder, 'instance-address');
    const giveUpAt = Date.now() + CLAIM_TIMEOUT_MS;
    while (Date.now() < giveUpAt) {
      const lock = takeLock(folder);
      if (lock) return new SingleInstance(lock, addressFile, onSecondStart);
      // An owner that has only just started has no address yet.
      if (await handOver(readAddress(addressFile), argumentsToHandOver)) return null;
      await wait(100);
    }
    throw new PlatformUnavailable(
      'The program is already running but does not answer: end it, then start it again.',
    );
  }

  private constructor(
    lock: DatabaseSync,
    addressFile: string,
    onSecondStart: (startArguments: readonly string[]) => void,
  ) {
    this.#lock = lock;
    this.#addressFile = addressFile;
    removeAddress(addressFile);
    const address = freshAddress();
    this.#server = createServer({ allowHalfOpen: true }, (socket) =>
      receive(socket, (startArguments) => {
        if (this.#isTaking) onSecondStart(startArguments);
        return this.#isTaking;
      }),
    );
    writeFileSync(addressFile, address);
    this.#server.listen(address);
    this.#server.unref();
  }

  /** Leaves further starts to wait for the folder, which stays held. */
  stopTaking(): void {
    this.#isTaking = false;
    this.#server.close();
  }

  release(): void {
    this.stopTaking();
    removeAddress(this.#addressFile);
    this.#lock.close();
  }
}

function takeLock(folder: string): DatabaseSync | null {
  try {
    // What the program keeps there is for nobody but its user.
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const lock = new DatabaseSync(join(folder, 'instance.lock'));
    lock.exec('PRAGMA busy_timeout = 0; BEGIN EXCLUSIVE');
    return lock;
  } catch (error) {
    const { errcode, message } = error as Error & { errcode?: number };
    if (errcode === SQLITE_BUSY) return null;
    throw new PlatformUnavailable(`The program cannot use its folder ${folder}: ${message}.`);
  }
}

/** A local socket that only this user can reach; its path is short, as sockets demand. */
function freshAddress(): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${crypto.randomUUID()}`;
  return join(mkdtempSync(join(tmpdir(), 'instance-')), 'socket');
}

/** Removes what the last owner left, also one that was killed. */
function removeAddress(addressFile: string): void {
  const address = readAddress(addressFile);
  try {
    if (address !== null) {
      rmSync(address, { force: true });
      rmdirSync(dirname(address));
    }
  } catch {
    // The system clears its folder for temporary files by itself.
  }
  rmSync(addressFile, { force: true });
}

function readAddress(addressFile: string): string | null {
  try {
    return readFileSync(addressFile, 'utf8');
  } catch {
    return null;
  }
}

function receive(socket: Socket, take: (startArguments: readonly string[]) => boolean): void {
  let text = '';
  socket.setEncoding('utf8');
  socket.on('data', (part) => {
    text += part;
  });
  socket.on('end', () => {
    const startArguments = readArguments(text);
    if (startArguments && take(startArguments)) socket.end('taken');
    else socket.destroy();
  });
  socket.on('error', () => {});
}

/** Null for a text that breaks off, as from a start that was killed, or that no start has written. */
function readArguments(text: string): string[] | null {
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) && value.every((part) => typeof part === 'string') ? value : null;
  } catch {
    return null;
  }
}

function handOver(address: string | null, startArguments: readonly string[]): Promise<boolean> {
  if (address === null) return Promise.resolve(false);
  return new Promise((resolve) => {
    const socket = connect(address, () => socket.end(JSON.stringify(startArguments)));
    socket.setTimeout(ANSWER_TIMEOUT_MS, () => socket.destroy());
    socket.once('data', () => resolve(true));
    socket.once('error', () => resolve(false));
    socket.once('close', () => resolve(false));
  });
}
