/*
 * Deletes a client or a whole firm in real folders, makes the deletion fail at a chosen point, and
 * checks what the next start of the program makes of it. `failingAt` wraps the real file
 * operations and counts them, and the first test moves the failure one step further until a run no
 * longer meets it. The other tests cover how long the export is held, a cleanup that is asked for
 * again, and databases that exist where the journal says they were removed. All share `pins`,
 * where the mocked archive notes when it is opened and closed.
 */
import { cpSync, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { libraryFile } from '../library/testing/testLibrary.ts';
import { deleteAfterVerifiedExport } from './deleteAfterExport.ts';
import { createNodeOffboardingFiles, type OffboardingFiles } from './deletionJournal.ts';
import { lastOffboardingReceipt, retryPendingOffboardingCleanup } from './offboardingRecovery.ts';
import { offboardingServices } from './offboardingServices.ts';
import { exportedFirm, FIRM, MILLER, started } from './testing/exportedFirm.ts';

// Reading the export back would need a thread each time, and makes no difference to these tests.
const pins = vi.hoisted((): string[] => []);
// Vitest moves this call above the imports, so `pins` has to come from `vi.hoisted` to exist in
// time. `verify` accepts every export.
vi.mock('./archivePin.ts', () => ({
  async openPinnedArchive() {
    pins.push('opened');
    return { verify: async () => {}, close: async () => void pins.push('closed') };
  },
}));

interface Failure {
  /** Whether the failing step still does its work. */
  readonly isDone: boolean;
  /** Whether all later steps fail, too. */
  readonly isPowerLost: boolean;
}

/**
 * With `failingStep` 2, the first counted call works and the second throws "the disk failed".
 * After that, calls work again, or throw "no power" if `isPowerLost` is set.
 */
function failingAt(failingStep: number, { isDone, isPowerLost }: Failure) {
  let steps = 0;
  const files = new Proxy(createNodeOffboardingFiles(), {
    get:
      (target, name: keyof OffboardingFiles) =>
      (...texts: [string, string]) => {
        if (isPowerLost && steps >= failingStep) throw new Error('no power');
        // Reads change nothing on the disk, so they are not counted as steps. They come after the
        // power check, because without power they have to fail as well.
        if (name === 'exists' || name === 'readText') return target[name](texts[0]);
        steps += 1;
        if (steps !== failingStep) return target[name](...texts);
        if (isDone) target[name](...texts);
        throw new Error('the disk failed');
      },
  });
  return { files, hasFailed: () => steps >= failingStep };
}

test.each([
  ['a client', MILLER, ['hale']],
  ['the firm', FIRM, []],
])(
  'whichever step of deleting %s fails, the next start ends with a whole library and a receipt',
  async (_what, scope, left) => {
    const firm = await exportedFirm(scope);
    firm.end();

    async function deleteWithFailure(failingStep: number, failure: Failure): Promise<boolean> {
      const folder = dirname(libraryFile());
      cpSync(firm.folder, folder, { recursive: true });
      const before = await started(folder);
      const { files, hasFailed } = failingAt(failingStep, failure);
      // Works although the first program has ended, because `request` uses only values that were
      // taken while it ran.
      const { tokens, asked } = firm.request();
      const services = offboardingServices(before.library, files);
      const isAnswered = await deleteAfterVerifiedExport(services, tokens, asked).then(
        () => true,
        () => false,
      );
      // Asks with file operations that work, even if those of the deletion have lost their power.
      const told = await lastOffboardingReceipt(offboardingServices(before.library));
      if (before.library.store) expect(told?.status).not.toBe('deferred');
      // If the library is still open, people can go on working in it. What they enter must not be
      // lost.
      const later = before.library.store?.restoreClient({ id: 'later', name: 'Later' }).ok
        ? ['later']
        : [];
      before.end();

      const after = await started(folder);
      const clients = after.store().listClients();
      const isDeleted = !clients.some(({ id }) => id === 'miller');
      const ids = clients.map(({ id }) => id).sort();
      // Either all of the scope is gone or none of it. For the client that leaves "hale", or
      // "hale" and "miller", and "later" is added if it could be entered before the restart.
      expect(ids).toEqual([...(isDeleted ? left : ['hale', 'miller']), ...later].sort());
      const receipt = await lastOffboardingReceipt(offboardingServices(after.library));
      // Matches "completed-with-residue" too, but not "incomplete", which lacks the final "d".
      const isToldDeleted = /completed|degraded/.test(receipt?.status ?? '');
      expect(isToldDeleted).toBe(isDeleted);
      // The reverse need not hold: a deletion that threw may still have been finished by the next
      // start.
      if (isAnswered) expect(isDeleted).toBe(true);
      expect(existsSync(join(folder, 'offboarding-deletion.json'))).toBe(false);
      after.end();
      return hasFailed();
    }

    for (const failure of [
      { isDone: false, isPowerLost: true },
      { isDone: false, isPowerLost: false },
      { isDone: true, isPowerLost: false },
    ]) {
      // Ends at the first step number that the deletion does not reach. If it took 9 steps, runs 1
      // to 9 would each fail at another one, and run 10 would pass undisturbed and return false.
      for (let step = 1; await deleteWithFailure(step, failure); step += 1);
    }
  },
  120_000,
);

test('the export is held until its deletion has ended', async () => {
  const { library, request } = await exportedFirm(MILLER);
  const { tokens, asked } = request();
  // Emptied in place, because the mock keeps writing to this same array and earlier tests have
  // filled it.
  pins.length = 0;
  await deleteAfterVerifiedExport(offboardingServices(library), tokens, asked);
  // The export is opened a second time for the receipt.
  expect(pins).toEqual(['opened', 'opened', 'closed', 'closed']);
});

test('a cleanup that failed can be asked for again, and takes nothing that came since', async () => {
  const { library, folder, store, request } = await exportedFirm(FIRM);
  // A folder under the name of a receipt cannot be deleted as a file, so the cleanup fails.
  const blocked = join(folder, 'offboarding-receipt-blocked.json');
  mkdirSync(blocked);
  const { tokens, asked } = request();
  const services = offboardingServices(library);
  const first = await deleteAfterVerifiedExport(services, tokens, asked);
  expect(first).toMatchObject({
    status: 'degraded',
    degradationReasons: ['mandatory_cleanup_pending'],
  });
  expect(await lastOffboardingReceipt(services)).toEqual(first);

  // Both the client and the file arrive after the records were deleted, so the second cleanup has
  // to leave them alone.
  store().restoreClient({ id: 'later', name: 'Later' });
  writeFileSync(join(folder, 'advisers.sealed'), 'Bob');
  rmSync(blocked, { recursive: true });
  const second = await retryPendingOffboardingCleanup(services);
  expect(second.status).toBe('completed');
  expect(store().listClients()).toMatchObject([{ id: 'later' }]);
  expect(readdirSync(folder)).toContain('advisers.sealed');
  // The second cleanup has removed the journal, and without one there is nothing to retry.
  await expect(retryPendingOffboardingCleanup(services)).rejects.toMatchObject({
    code: 'offboarding_retry_required',
  });
});

test('files in the place of those that were removed keep the library closed, and stay', async () => {
  const { folder, end } = await exportedFirm(FIRM);
  end();
  // In the phase `files-deleted`, `replaceFirmFiles` no longer removes databases. It throws if it
  // finds one, before it writes a new key that could not open it.
  const journal = {
    format: 'corvanta.offboarding-intent',
    formatVersion: 3,
    writtenAtUtc: '2026-01-01T00:00:00.000Z',
    exportId: 'e',
    generation: { library: 1, audit: 1 },
    scope: FIRM,
    phase: 'files-deleted',
  };
  const path = join(folder, 'offboarding-deletion.json');
  writeFileSync(path, JSON.stringify(journal));
  const { library } = await started(folder);
  expect(library.openStatus).toEqual({ ok: false, reason: 'offboarding_recovery_blocked' });
  expect(await lastOffboardingReceipt(offboardingServices(library))).toMatchObject({
    status: 'deferred',
  });
  expect(existsSync(join(folder, 'library.db'))).toBe(true);
});
