import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { PlatformUnavailable } from './application.ts';
import { usingFolder } from './usingFolder.ts';

/**
 * How long a start waits for the folder, which a program that is ending still holds for some
 * seconds.
 */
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
   * Returns the hold on the folder. If another process has it, hands `argumentsToHandOver` to that
   * process, which receives them through its `onSecondStart`, and returns that process's name. If
   * that process accepts no arguments, for example because it is ending, waits for the folder.
   * Throws if the folder cannot be used, or is not free after `CLAIM_TIMEOUT_MS`.
   */
  static async claim(
    folder: string,
    name: string,
    argumentsToHandOver: readonly string[],
    onSecondStart: (startArguments: readonly string[]) => void,
  ): Promise<SingleInstance | string> {
    const addressFile = join(folder, 'instance-address');
    const giveUpAt = Date.now() + CLAIM_TIMEOUT_MS;
    while (Date.now() < giveUpAt) {
      const instance = usingFolder(folder, () => {
        const lock = takeLock(folder);
        return lock && new SingleInstance(lock, addressFile, name, onSecondStart);
      });
      if (instance) return instance;
      // An owner that has only just started has no address yet.
      const owner = await handOver(readAddress(addressFile), argumentsToHandOver);
      if (owner !== null) return owner;
      await wait(100);
    }
    throw new PlatformUnavailable(
      'The program is already running but does not answer: end it, then start it again.',
    );
  }

  private constructor(
    lock: DatabaseSync,
    addressFile: string,
    name: string,
    onSecondStart: (startArguments: readonly string[]) => void,
  ) {
    this.#lock = lock;
    this.#addressFile = addressFile;
    removeAddress(addressFile);
    const address = freshAddress();
    this.#server = createServer({ allowHalfOpen: true }, (socket) =>
      receive(socket, (startArguments) => {
        if (!this.#isTaking) return null;
        onSecondStart(startArguments);
        return name;
      }),
    );
    writeFileSync(addressFile, address, { mode: 0o600 });
    this.#server.listen(address);
    this.#server.unref();
  }

  /** Takes no more arguments from further starts. They wait for the folder, which stays held. */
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

/** The lock, or null while another process has it. */
function takeLock(folder: string): DatabaseSync | null {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  keepPrivate(folder);
  const lock = new DatabaseSync(join(folder, 'instance.lock'));
  try {
    lock.exec('PRAGMA busy_timeout = 0; BEGIN EXCLUSIVE');
    return lock;
  } catch (error) {
    lock.close();
    if ((error as { errcode?: number }).errcode === SQLITE_BUSY) return null;
    throw error;
  }
}

/**
 * Keeps other users out of the folder, and so from everything that the program and its browser
 * write there. Has no effect on Windows.
 */
function keepPrivate(folder: string): void {
  try {
    chmodSync(folder, 0o700);
  } catch {
    // Disks that come from another operating system may not support permissions.
  }
}

/**
 * The address of a new local socket. Its folder is closed to other users, and its path short, as
 * sockets demand. On Windows this is the name of a pipe.
 */
function freshAddress(): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${crypto.randomUUID()}`;
  return join(mkdtempSync(join(tmpdir(), 'instance-')), 'socket');
}

/**
 * Removes the last owner's socket and the file with its address. An owner that was killed leaves
 * both behind.
 */
function removeAddress(addressFile: string): void {
  const address = readAddress(addressFile);
  try {
    if (address !== null) {
      rmSync(address, { force: true });
      rmdirSync(dirname(address));
    }
  } catch {
    // A socket that is left behind does no harm.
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

/**
 * Reads the arguments that another start sends. `take` returns the answer, or null to send none.
 */
function receive(socket: Socket, take: (startArguments: readonly string[]) => string | null): void {
  let text = '';
  socket.setEncoding('utf8');
  socket.on('data', (part) => {
    text += part;
  });
  socket.on('end', () => {
    const startArguments = readArguments(text);
    const answer = startArguments && take(startArguments);
    if (answer === null) socket.destroy();
    else socket.end(answer);
  });
  socket.on('error', () => {});
}

/**
 * Null if the text is incomplete, for example because the other start was killed, or is no list of
 * arguments.
 */
function readArguments(text: string): string[] | null {
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) && value.every((part) => typeof part === 'string') ? value : null;
  } catch {
    return null;
  }
}

/**
 * Sends the arguments to the process at `address`. Returns its name, or null if no answer comes.
 */
function handOver(
  address: string | null,
  startArguments: readonly string[],
): Promise<string | null> {
  if (address === null) return Promise.resolve(null);
  return new Promise((resolve) => {
    const socket = connect(address, () => socket.end(JSON.stringify(startArguments)));
    socket.setTimeout(ANSWER_TIMEOUT_MS, () => socket.destroy());
    socket.once('data', (name) => resolve(String(name)));
    socket.once('error', () => resolve(null));
    socket.once('close', () => resolve(null));
  });
}
