import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import { createOsKeyProtection } from '../../keys/osKeyProtection.ts';
import { FakeKeyStore } from '../../keys/testing/fakeKeyStore.ts';
import type { RollingBackupService } from '../../optionalServices.ts';
import { FakeDesktop } from '../../testing/fakeDesktop.ts';
import { FakeWindow } from '../../testing/fakeWindow.ts';
import { createLibraryService } from '../libraryBridge.ts';
import type { LibraryStore } from '../libraryStore.ts';
import type { LiveLibrary } from '../liveLibrary.ts';

export function userFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'library-bridge-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** A start of the program in this folder, as its window sees it. */
export function startedLibrary(
  folder: string,
  keyStore = new FakeKeyStore(),
  startBackups: (library: LiveLibrary) => RollingBackupService | null = () => null,
) {
  const desktop = new FakeDesktop(folder);
  const logged: string[] = [];
  const service = createLibraryService(
    { ...desktop.platform, keyStore },
    {
      keyProtection: createOsKeyProtection(keyStore, 'linux'),
      startBackups,
      aiConnections: null,
    },
  );
  const started = service.registerLibraryBridge({ file: '', log: (event) => logged.push(event) });
  const store = () => service.liveLibraryExportSourceHandle() as LibraryStore | null;
  const end = () => {
    if (store()?.db.isOpen) store()?.close();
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
  return { desktop, window, ask, made, logged, started, store, end };
}
