/*
 * Checks both kinds of restore receipt by building them from fixed input, writing them to a
 * temporary folder and comparing totals, file names and stored text. The expected names show which
 * characters survive from an archive's id and from a failure time.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { StoreEquation } from './importArchive.ts';
import {
  buildRestoreFailureReceipt,
  buildRestoreReceipt,
  persistRestoreFailureReceipt,
  persistRestoreReceipt,
} from './restoreReceipts.ts';

const TIME = '2025-03-04T05:06:07.089Z';

/**
 * All counts except `source` start at zero, so each case names only those that its totals depend
 * on.
 */
const equation = (storeId: 'clients' | 'firm-profile', counts: Partial<StoreEquation>) => ({
  storeId,
  source: 3,
  inserted: 0,
  identical: 0,
  conflicts: 0,
  quarantined: 0,
  deliberatelySkipped: 0,
  replaced: 0,
  decryptTested: 0,
  ...counts,
});

const archive = {
  exportId: '../../library.db',
  archiveSha256: 'a',
  manifestSha256: 'b',
  archiveCreatedAtUtc: TIME,
  sourceAppVersion: '1',
  destinationAppVersion: '2',
  startedAtUtc: TIME,
  completedAtUtc: TIME,
};

test('a receipt adds up the stores, and its archive cannot choose where it is written', () => {
  const folder = mkdtempSync(join(tmpdir(), 'receipts-'));
  // Registered before the first check, so the folder is deleted even if a check fails.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const receipt = buildRestoreReceipt(archive, [
    equation('clients', { inserted: 1, conflicts: 2, decryptTested: 1 }),
    equation('firm-profile', { replaced: 1, conflicts: 1, quarantined: 1, decryptTested: 2 }),
  ]);
  // Conflicts are 2 + 1 and decrypt tests 1 + 2. Only the firm profile has a `replaced` count
  // above zero, so it alone is listed as replaced.
  expect(receipt).toMatchObject({
    conflicts: 3,
    quarantines: 1,
    decryptTested: 3,
    confirmedReplacements: ['firm-profile'],
  });
  const name = persistRestoreReceipt(folder, receipt);
  // Both slashes are gone from the id while its dots remain, so the file lands directly in the
  // folder.
  expect(name).toBe('restore-receipt-....library.db.json');
  expect(JSON.parse(readFileSync(join(folder, name), 'utf8'))).toEqual(receipt);

  const failure = buildRestoreFailureReceipt({
    reason: 'activation_failed',
    startedAtUtc: TIME,
    failedAtUtc: TIME,
    destinationAppVersion: '2',
  });
  // No `activation` was passed, so the statement for `rolled-back` is used.
  expect(failure.rollbackStatement).toMatch(/^The live library was not replaced/);
  expect(persistRestoreFailureReceipt(folder, failure)).toBe(
    'restore-failure-2025-03-04T05-06-07-089Z.json',
  );
});
