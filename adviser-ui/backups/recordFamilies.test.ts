import { expect, test, vi } from 'vitest';
import { refuse } from '#archive-parser/records/answers.ts';
import type { AuditLedger } from '#main/auditLedger/auditLedger.ts';
import { fillLibrary } from '#main/library/testing/fullLibrary.ts';
import { openedLibrary } from '#main/library/testing/startedLibrary.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { assembleLibraryBackup } from './libraryBackup.ts';

/** Opens a library in which every call of `method` is refused. This test acts as its window. */
async function openRefusing(method: string, isFilled: boolean) {
  const { ask, store, library } = await openedLibrary();
  if (isFilled) fillLibrary(store(), library.auditLedger.getOrMakeAuditLedger() as AuditLedger);
  const rows: object = DESKTOP_CHANNELS.library;
  const methods = Object.entries(rows).map(([name, row]) => [
    name,
    async (...values: unknown[]) =>
      name === method ? refuse('storage_error') : ask(row, ...values),
  ]);
  vi.stubGlobal('window', { desktop: { library: Object.fromEntries(methods) } });
}

test.each([
  ['listMeetingDecisions', 'decision history is'],
  ['exportTaxChecklists', 'tax checklists are'],
  ['listCpaMemos', 'CPA discussion memos are'],
  ['exportRolloverReviews', 'annual rollover reviews are'],
  ['listPlanRecords', 'plan records are'],
])('a failing %s stops only a backup that would miss something', async (method, all) => {
  await openRefusing(method, false);
  expect(JSON.parse((await assembleLibraryBackup()).text)).toMatchObject({ plans: [] });
  await openRefusing(method, true);
  await expect(assembleLibraryBackup()).rejects.toMatchObject({
    consequence: expect.stringContaining(all),
  });
});
