import * as realFileSystem from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface StoredFile {
  text: string;
  isFlushed: boolean;
}
/** Maps the names in the folder to their files. `id` is the inode number. */
type Listing = ReadonlyMap<string, readonly [id: number, file: StoredFile]>;

/**
 * A real folder in which one file system call fails. The class also tracks what a power failure
 * could leave: files that were not flushed are torn, and the folder may be in any state that it had
 * since it was last flushed.
 */
export class FailingDisk {
  readonly folder = realFileSystem.mkdtempSync(join(tmpdir(), 'failing-disk-'));
  calls = 0;
  readonly fileSystem = this.#failing(realFileSystem);
  readonly promises = this.#failing(realFileSystem.promises);
  readonly #failingCall: number;
  readonly #error: Error;
  #listings: readonly Listing[] = [new Map()];

  constructor(files: Readonly<Record<string, string>>, failingCall: number, error: Error) {
    this.#failingCall = failingCall;
    this.#error = error;
    for (const [name, text] of Object.entries(files)) {
      realFileSystem.writeFileSync(this.pathOf(name), text);
    }
    this.#look();
    for (const [, file] of this.#listing.values()) file.isFlushed = true;
    this.#listings = [this.#listing];
  }

  pathOf(name: string): string {
    return join(this.folder, name);
  }

  /**
   * Lists all contents that the file may have, now or after a power failure, such as "new or old".
   */
  mayHold(name: string): string {
    const files = this.#listings.map((listing) => listing.get(name)?.[1]);
    const later = files.map((file) => (file && !file.isFlushed ? 'torn' : file?.text));
    return [...new Set([files.at(-1)?.text, ...later])].sort().join(' or ');
  }

  get #listing(): Listing {
    return this.#listings.at(-1) as Listing;
  }

  /** Wraps the functions so that the call with the number `#failingCall` fails. */
  #failing<Functions extends object>(functions: Functions): Functions {
    return new Proxy(functions, {
      get: (target, name) => {
        const real = Reflect.get(target, name);
        if (typeof real !== 'function' || typeof name === 'symbol') return real;
        if (name.endsWith('Sync')) {
          return (...args: unknown[]) => {
            this.#begin(name, args[0]);
            return this.#end(name, args[0], real.apply(target, args));
          };
        }
        return async (...args: unknown[]) => {
          const file = 'fd' in target ? target.fd : args[0];
          this.#begin(name, file);
          return this.#end(name, file, await real.apply(target, args));
        };
      },
    });
  }

  get #isFailing(): boolean {
    return this.calls === this.#failingCall;
  }

  /**
   * Throws before the call if this is the one to fail. A failing write leaves a partial file first,
   * and a file is closed even if closing fails.
   */
  #begin(name: string, file: unknown): void {
    this.calls += 1;
    if (!this.#isFailing || name.startsWith('close')) return;
    if (name.startsWith('writeFile')) realFileSystem.writeFileSync(file as number, '?');
    this.#look();
    throw this.#error;
  }

  #end(name: string, file: unknown, result: unknown): unknown {
    this.#look();
    if (this.#isFailing) throw this.#error;
    if (name === 'fsyncSync' || name === 'sync') this.#flush(file as number);
    return name === 'open' ? this.#failing(result as FileHandle) : result;
  }

  #look(): void {
    const known = new Map(this.#listing.values());
    const names = realFileSystem.readdirSync(this.folder);
    const listing: Listing = new Map(
      names.map((name) => {
        const { ino } = realFileSystem.statSync(this.pathOf(name));
        const text = realFileSystem.readFileSync(this.pathOf(name), 'utf8');
        const file = known.get(ino) ?? { text: '', isFlushed: false };
        if (file.text !== text) Object.assign(file, { text, isFlushed: false });
        return [name, [ino, file]];
      }),
    );
    this.#listings = [...this.#listings, listing];
  }

  #flush(descriptor: number): void {
    const stats = realFileSystem.fstatSync(descriptor);
    if (stats.isDirectory()) this.#listings = [this.#listing];
    const file = new Map(this.#listing.values()).get(stats.ino);
    if (file) file.isFlushed = true;
  }
}

/**
 * Runs `work` on a new disk again and again. Call 1 fails in the first run, call 2 in the second,
 * and so on, until no call is left to fail. All this is repeated with several error codes. `check`
 * receives what `work` returned or threw.
 */
export async function withEachCallFailing<Answer>(
  files: Readonly<Record<string, string>>,
  work: (disk: FailingDisk) => Answer,
  check: (disk: FailingDisk, outcome: PromiseSettledResult<Awaited<Answer>>) => void,
): Promise<void> {
  for (const code of ['EIO', 'ENOSPC', 'EACCES', 'EROFS']) {
    let hasFailed = true;
    for (let number = 1; hasFailed; number += 1) {
      const disk = new FailingDisk(files, number, Object.assign(new Error(code), { code }));
      const [outcome] = await Promise.allSettled([(async () => await work(disk))()]);
      hasFailed = disk.calls >= number;
      check(disk, outcome);
      realFileSystem.rmSync(disk.folder, { recursive: true });
    }
  }
}
