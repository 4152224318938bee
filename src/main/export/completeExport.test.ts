import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { verifyCompleteExportPath } from '#archive-parser/archive/archiveVerification.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { fillLibrary } from '../library/testing/fullLibrary.ts';
import { libraryFile, TEST_KEY, testLibrary } from '../library/testing/testLibrary.ts';
import { createInProcessMutex } from '../waiting/inProcessMutex.ts';
import { createCompleteExport } from './completeExport.ts';
import { openExportSnapshot } from './exportSnapshot.ts';

const EXPORTER = { appVersion: '1', engineVersion: '1', plannerUiVersion: '1' };

function openedFirm() {
  const file = libraryFile();
  const userDataFolder = dirname(file);
  const library = testLibrary({ file });
  const ledger = openAuditLedger({ file: join(userDataFolder, 'audit-ledger.db'), key: TEST_KEY });
  onTestFinished(() => {
    if (ledger.db.isOpen) ledger.close();
  });
  const backups = join(userDataFolder, 'backups');
  mkdirSync(backups);
  const exported = {
    userDataFolder,
    exporter: EXPORTER,
    exportMutex: createInProcessMutex(),
    unsealKey: async () => Uint8Array.from(TEST_KEY),
  };
  const exportTo = (name: string, purpose: 'manual' | 'offboarding' = 'manual') =>
    createCompleteExport(exported, { destinationPath: join(backups, name), purpose });
  return { userDataFolder, library, ledger, backups, exportTo };
}

test('exports a library that stays open, one export after the other', async () => {
  const { library, ledger, backups, exportTo } = openedFirm();
  fillLibrary(library, ledger);
  const receipts = await Promise.all([exportTo('one', 'offboarding'), exportTo('two')]);
  for (const [place, name] of ['one', 'two'].entries()) {
    const { destinationKind, generation, filledShare, ...summary } = receipts[
      place
    ] as (typeof receipts)[0];
    expect(verifyCompleteExportPath(join(backups, name))).toEqual(summary);
    expect(filledShare).toBeGreaterThan(0);
    expect(generation).toEqual({
      library: library.getWriteGeneration(),
      audit: ledger.getPersistedWriteGeneration(),
    });
  }
  expect(receipts[0].exportId).not.toBe(receipts[1].exportId);
});

test('somebody who types on gets a backup, but may delete nothing on its strength', async () => {
  const { library, ledger, backups, exportTo } = openedFirm();
  fillLibrary(library, ledger);
  let isTyping = true;
  const typing = (async () => {
    for (let count = 0; isTyping; count += 1) {
      library.restoreClient({ id: `client-${count}`, name: 'New' });
      await wait(1);
    }
  })();
  const { generation } = await exportTo('backup');
  await expect(exportTo('last', 'offboarding')).rejects.toThrow('library_changed_during_export');
  isTyping = false;
  await typing;
  expect(generation.library).toBeLessThan(library.getWriteGeneration());
  expect(readdirSync(backups)).toEqual(['backup']);
});

test('shows both files as they were when it was opened', () => {
  const { userDataFolder, library, ledger } = openedFirm();
  library.restoreClient({ id: 'first', name: 'First' });
  const snapshot = openExportSnapshot({ userDataFolder, key: TEST_KEY });
  onTestFinished(snapshot.close);
  library.restoreClient({ id: 'second', name: 'Second' });
  ledger.append({ eventType: 'grant', connectionId: null, connectionLabel: null });
  expect(snapshot.stores.clients.ids()).toEqual(['first']);
  expect(snapshot.stores['advisor-audit-ledger'].count()).toBe(0);
  expect(snapshot.wasOvertaken()).toBe(true);
});

test('says why there is no export, and leaves what is there', async () => {
  const { userDataFolder, library, ledger, backups, exportTo } = openedFirm();
  writeFileSync(join(backups, 'taken'), 'a letter');
  await expect(exportTo('taken')).rejects.toMatchObject({
    code: 'activation_failed',
    detail: { reason: 'destination_exists' },
  });
  expect(readFileSync(join(backups, 'taken'), 'utf8')).toBe('a letter');

  library.restoreClient({ id: 'miller', name: 'Miller' });
  library.db.exec("UPDATE clients SET meta = x'00'");
  await expect(exportTo('unreadable')).rejects.toMatchObject({
    code: 'decrypt_test_failed',
    storeId: 'clients',
    detail: { recordId: 'miller' },
  });

  library.db.exec("INSERT INTO meta VALUES ('record_governance_settings', x'00')");
  await expect(exportTo('without-rules')).rejects.toMatchObject({
    code: 'decrypt_test_failed',
    storeId: 'record-governance-settings',
  });

  ledger.close();
  const file = join(userDataFolder, 'audit-ledger.db');
  writeFileSync(file, '');
  openAuditLedger({ file, key: new Uint8Array(32) }).close();
  await expect(exportTo('of-two-keys')).rejects.toMatchObject({
    code: 'decrypt_test_failed',
    storeId: 'advisor-audit-ledger',
  });

  writeFileSync(join(userDataFolder, 'restore-activation.json'), '');
  await expect(exportTo('half-restored')).rejects.toThrow('activation_recovery_blocked');
  expect(readdirSync(backups)).toEqual(['taken']);
});
