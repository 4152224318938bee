import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { fillLibrary } from '../library/testing/fullLibrary.ts';
import { libraryFile, TEST_KEY, testLibrary } from '../library/testing/testLibrary.ts';
import {
  countClientBoundByStore,
  isLibraryBusinessEmpty,
  listFirmLevelRemaining,
} from './clientBoundCounts.ts';

function fullLibrary() {
  const library = testLibrary();
  const ledger = openAuditLedger({ file: join(libraryFile(), '..', 'audit.db'), key: TEST_KEY });
  onTestFinished(ledger.close);
  fillLibrary(library, ledger);
  return library;
}

test('the deletion of a client leaves nothing of it, and all that is the firm’s', () => {
  const library = fullLibrary();
  const counts = () => Object.entries(countClientBoundByStore(library, 'miller'));
  const none = () => counts().filter(([, count]) => count === 0);
  expect(none()).toEqual([]);
  expect(countClientBoundByStore(library, 'miller')).toMatchObject({
    'plan-records': 3,
    'plan-record-tombstones': 1,
  });

  library.deleteClient('miller');
  expect(none()).toHaveLength(counts().length);
  const remaining = listFirmLevelRemaining(library).filter(({ present }) => present);
  expect(remaining).toHaveLength(6);
  expect(isLibraryBusinessEmpty(library)).toBe(false);
  expect(isLibraryBusinessEmpty(testLibrary())).toBe(true);
});

test('a damaged scan counts for a client unless it held others only', () => {
  const library = fullLibrary();
  const scansOf = (clientId: string) => countClientBoundByStore(library, clientId)['scan-sessions'];
  library.createScanSession(['miller', 'lee']);
  expect([scansOf('miller'), scansOf('lee')]).toEqual([1, 0]);
  library.db.exec("UPDATE scan_sessions SET body = x'00'");
  expect([scansOf('miller'), scansOf('lee')]).toEqual([2, 1]);
});
