import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { LibraryOptions } from '../database/libraryCore.ts';
import { type LibraryStore, openLibraryStore } from '../libraryStore.ts';

export const TEST_KEY = new Uint8Array(32).fill(7);

/** A path for a library, in a folder that is deleted after the test. */
export function libraryFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'library-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return join(folder, 'library.db');
}

/** An open library. Its clock moves on by a second with each call, and its ids are id-1, id-2 … */
export function testLibrary(options: Partial<LibraryOptions> = {}): LibraryStore {
  let seconds = 0;
  let ids = 0;
  const library = openLibraryStore({
    file: libraryFile(),
    key: TEST_KEY,
    // Noon in UTC is a time of 2026 in every time zone.
    now: () => new Date(Date.UTC(2026, 0, 1, 12, 0, seconds++)),
    newId: () => `id-${++ids}`,
    ...options,
  });
  onTestFinished(() => {
    if (library.db.isOpen) library.close();
  });
  return library;
}
