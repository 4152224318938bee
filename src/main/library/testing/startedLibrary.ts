/*
 * Runs the library service against a fake desktop, window and key store, so that tests can send
 * requests as a window does. `startedLibrary` returns at once with the promise of the start, and
 * `openedLibrary` waits for it. Both leave the clean-up to hooks of the running test, so they must
 * be called inside one.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import { createOsKeyProtection } from '../../keys/osKeyProtection.ts';
import { FakeKeyStore } from '../../keys/testing/fakeKeyStore.ts';
import { createLibraryService, type Neighbours } from '../../libraryService/libraryBridge.ts';
import { FakeDesktop } from '../../testing/fakeDesktop.ts';
import { FakeWindow } from '../../testing/fakeWindow.ts';
import type { LibraryStore } from '../libraryStore.ts';
import type { LiveLibrary } from '../liveLibrary.ts';

export function userFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'library-bridge-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/**
 * Starts the library's part of the program in this folder, with a window that can send requests.
 */
export function startedLibrary(
  folder: string,
  keyStore = new FakeKeyStore(),
  { startBackups = () => null, ...neighbours }: Partial<Neighbours> = {},
) {
  const desktop = new FakeDesktop(folder);
  const logged: string[] = [];
  const libraries: LiveLibrary[] = [];
  const service = createLibraryService(
    { ...desktop.platform, keyStore },
    {
      keyProtection: createOsKeyProtection(keyStore, 'linux'),
      aiConnections: null,
      integrations: null,
      ...neighbours,
      // The service hands its library to this function, which is how the test gets hold of it. The
      // caller's own `startBackups` still runs, and by default it returns null.
      startBackups(library) {
        libraries.push(library);
        return startBackups(library);
      },
    },
  );
  const started = service.registerLibraryBridge({ file: '', log: (event) => logged.push(event) });
  // Nothing is awaited before this line, so the service must have called `startBackups` during the
  // registration. Otherwise `library` would be undefined.
  const [library] = libraries as [LiveLibrary];
  // A test may call this itself, for example to start again in the same folder. The second call
  // after the test then finds no store and closes nothing.
  const end = () => {
    if (library.store?.db.isOpen) library.store.close();
    library.store = null;
    library.auditLedger.configureAuditLedger(null);
  };
  onTestFinished(end);
  const window = new FakeWindow({ bounds: {} } as never);
  const ask = async (row: RequestRow, ...values: readonly unknown[]) =>
    desktop.ask(window, row, ...values);
  const made = async <Value>(row: RequestRow, ...values: readonly unknown[]): Promise<Value> => {
    const answer = (await ask(row, ...values)) as Answer<Value>;
    if (!answer.ok) throw new Error(`${row.channel}: ${answer.reason}`);
    return answer.value;
  };
  // `store` is a function because the store changes while the program runs: a copied value would
  // be out of date after opening or `end`.
  return { desktop, window, ask, made, logged, started, library, store: () => library.store, end };
}

/** Like `startedLibrary`, but waits until the library is open. */
export async function openedLibrary(
  folder = userFolder(),
  keyStore?: FakeKeyStore,
  neighbours?: Partial<Neighbours>,
) {
  const program = startedLibrary(folder, keyStore, neighbours);
  await program.started;
  return { ...program, folder, store: () => program.library.store as LibraryStore };
}
