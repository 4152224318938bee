/*
 * Tests the removal of a client or a whole firm through the window's channels. The usual path is
 * an export, which yields a token, and then a deletion request that returns this token with the
 * typed confirmation; afterwards the receipt can be read again. openFirm prepares the library and
 * offers the export alone, or the export together with the finished deletion request. Two further
 * helpers search the database and the files on disk, so that a test can tell whether removed data
 * is left. All programs share one key store, and queued paths stand for the answers of the file
 * dialog.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import type {
  OffboardingPreview,
  OffboardingReceipt,
  OffboardingScope,
  StartedOffboarding,
} from '#window-bridge/library/offboardingApi.ts';
import { OFFBOARDING_TYPED_ACKNOWLEDGMENT } from '#window-bridge/library/offboardingTexts.ts';
import type { AuditLedger } from '../auditLedger/auditLedger.ts';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { scanClients } from '../library/testing/fleetScan.ts';
import { fillLibrary } from '../library/testing/fullLibrary.ts';
import { openedLibrary, userFolder } from '../library/testing/startedLibrary.ts';
import { FakeWindow } from '../testing/fakeWindow.ts';

const methods = DESKTOP_CHANNELS.library;
const refused = (reason: string) => ({ ok: false, reason });
const MILLER: OffboardingScope = { kind: 'client', clientId: 'miller' };
const FIRM: OffboardingScope = { kind: 'firm' };
/**
 * Shared by all programs here, because a library opened a second time from its folder needs the
 * key store that sealed its key.
 */
const keyStore = new FakeKeyStore();

const openProgram = (folder?: string) => openedLibrary(folder, keyStore);

/**
 * Opens a library with the client "miller", who has records of every family, and another client.
 */
async function openFirm(fill = fillLibrary, typedFirmName?: string) {
  const program = await openProgram();
  const { store, library, desktop, ask } = program;
  fill(store(), library.auditLedger.getOrMakeAuditLedger() as AuditLedger);
  store().restoreClient({ id: 'hale', name: 'Hale' });
  // Without a name to type and without a firm profile, the program expects the words "this firm".
  const firmName = typedFirmName ?? store().getFirmProfile()?.name ?? 'this firm';

  function start(scope: OffboardingScope, attestedFirmName = firmName) {
    // The next file dialog takes this path. A start that is refused earlier leaves it in the list,
    // which one test counts.
    desktop.chosenPaths.push(join(userFolder(), 'all.zqcomplete'));
    return ask(methods.startOffboarding, { scope, attestedFirmName });
  }
  /**
   * Exports the library. Returns what the page sends once the user has typed the name and the
   * acknowledgment.
   */
  async function exported(scope: OffboardingScope) {
    const started = (await start(scope)) as StartedOffboarding;
    const { exportReceiptToken, exportId, fileName, manifestHashSuffix } = started;
    const client = store()
      .listClients()
      .find(({ id }) => id === 'miller');
    // The name to type depends on the scope: the firm's name for a firm, the client's own name for
    // a client.
    const typedName = scope.kind === 'firm' ? firmName : client?.name;
    const typedAcknowledgment = OFFBOARDING_TYPED_ACKNOWLEDGMENT;
    const file = { exportId, fileName, manifestHashSuffix };
    return {
      exportReceiptToken,
      confirmation: { ...file, scope, typedName, typedAcknowledgment },
    };
  }
  return { ...program, start, exported };
}

/**
 * The values in the library that no other file contains by chance: the id "miller" and all long
 * ones, such as encrypted cells.
 */
function cellsOf({ db }: LibraryStore): Set<string> {
  // Reads the table names from the schema, so that a new table is searched without a change here.
  const tables = db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").all();
  const values = tables
    .flatMap(({ name }) => db.prepare(`SELECT * FROM ${name}`).all())
    .flatMap((row) => Object.values(row));
  // Latin1 turns each byte into exactly one character. The files are read in the same way, so
  // encrypted bytes can be found in them as text.
  const texts = values.map((value) =>
    value instanceof Uint8Array ? Buffer.from(value).toString('latin1') : String(value),
  );
  // A short value such as 1 would turn up in unrelated files and fail the test without cause.
  return new Set(texts.filter((text) => text === 'miller' || text.length > 30));
}

/** The files in a folder and its subfolders that contain one of these cells. */
function filesWithCells(cells: readonly string[], folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => {
    const path = join(folder, name);
    const content = statSync(path).isFile() ? readFileSync(path, 'latin1') : '';
    return cells.some((cell) => content.includes(cell));
  });
}

test('nothing of a firm is said to stay where there is none', async () => {
  const { ask, store } = await openProgram();
  store().restoreClient({ id: 'miller', name: 'Miller' });
  const preview = (await ask(methods.previewOffboarding, MILLER)) as OffboardingPreview;
  expect(preview.firmLevelRemaining.filter(({ present }) => present)).toEqual([]);
});

test('a client is exported and removed, and only the receipt still names it', async () => {
  const { ask, store, folder, exported, logged, end, desktop } = await openFirm();
  store().savePlan({ json: JSON.stringify(createEmptyPlan()), clientId: 'hale' });
  scanClients(store(), ['miller', 'hale']);
  expect(await ask(methods.previewOffboarding, { scope: MILLER })).toMatchObject({
    ok: true,
    clientBoundCounts: { clients: 1, plans: 3 },
  });
  // Taken before the removal, so that the difference from the state afterwards gives the removed
  // values.
  const before = cellsOf(store());
  const request = await exported(MILLER);
  const answer = await ask(methods.deleteAfterVerifiedExport, request);
  expect(answer).toMatchObject({ ok: true, receipt: { status: 'completed', scope: MILLER } });
  const { receipt } = answer as { receipt: OffboardingReceipt };
  expect(await ask(methods.getOffboardingRecovery)).toEqual(receipt);
  expect(logged).toEqual([]);

  const left = cellsOf(store());
  const gone = [...before].filter((cell) => !left.has(cell));
  // With few removed values, the searches of the files below would prove little.
  expect(gone.length).toBeGreaterThan(40);
  const receiptFiles = [receipt.receiptName, 'offboarding-recovery-notice.json'];
  // Two files may still hold a removed value: the receipt and the recovery notice.
  expect(filesWithCells(gone, folder)).toEqual(receiptFiles);
  // Leaving out the id shows that it is the only removed value these two files still hold.
  const withoutId = gone.filter((cell) => cell !== 'miller');
  expect(filesWithCells(withoutId, folder)).toEqual([]);

  // An archive is not encrypted, so it shows whether other clients' records still name the removed
  // client.
  const archive = join(userFolder(), 'left.zqcomplete');
  desktop.chosenPaths.push(archive);
  await ask(methods.createCompleteExport, { purpose: 'manual' });
  expect(readFileSync(archive, 'latin1')).toContain('hale');
  expect(readFileSync(archive, 'latin1')).not.toContain('miller');

  end();
  // A second start from the same folder shows that the receipt and the removal last beyond the
  // running program.
  const later = await openProgram(folder);
  expect(await later.ask(methods.getOffboardingRecovery)).toEqual(receipt);
  expect(await later.ask(methods.listClients)).toMatchObject([{ id: 'hale' }]);
});

test('a client can be removed while the audit ledger holds nothing yet', async () => {
  const { ask, exported } = await openFirm((store) => {
    store.restoreClient({ id: 'miller', name: 'Miller' });
  });
  const request = await exported(MILLER);
  expect(await ask(methods.deleteAfterVerifiedExport, request)).toMatchObject({
    receipt: { status: 'completed' },
  });
});

test('a pasted or restored name is confirmed as a person can type it', async () => {
  const { ask, exported } = await openFirm((store) => {
    // The name holds a no-break space, which a person would type as an ordinary one, and is 210
    // characters long: 10 for the two words with their space, and 200 letters.
    store.restoreClient({ id: 'miller', name: `Ann\u00a0Miller${'r'.repeat(200)}` });
    store.setFirmProfile({ name: 'Hale\u00a0& Co' });
  }, 'Hale & Co');
  const { confirmation, ...request } = await exported(MILLER);
  // An ordinary space is accepted for the no-break one, and only the first 120 characters are
  // typed: 10 plus 110.
  const typed = { ...confirmation, typedName: `Ann Miller${'r'.repeat(110)}` };
  expect(
    await ask(methods.deleteAfterVerifiedExport, { ...request, confirmation: typed }),
  ).toMatchObject({ receipt: { status: 'completed' } });
});

test('a firm is exported and removed, and another one can begin', async () => {
  const { ask, exported, made } = await openFirm();
  const request = await exported(FIRM);
  expect(await ask(methods.deleteAfterVerifiedExport, request)).toMatchObject({
    ok: true,
    receipt: { status: 'completed', countsAfter: { 'advisor-audit-ledger': 0 } },
  });
  expect(await ask(methods.listClients)).toEqual([]);
  // The library stays open after the firm is removed, and the count of 1 below belongs to this new
  // client alone.
  await made(methods.createClient, { name: 'New' });
  expect(await ask(methods.previewOffboarding, FIRM)).toMatchObject({
    clientBoundCounts: { clients: 1 },
  });
});

test('nobody is asked for a file in the name of another firm, or for a client that is not there', async () => {
  const { ask, start, desktop, folder } = await openFirm();
  const nobody = { kind: 'client', clientId: 'nobody' } as const;
  expect(await start(MILLER, 'hale & co')).toEqual(refused('advisor_required'));
  // The words for a nameless firm are not accepted here, since this firm has a name.
  expect(await start(FIRM, 'this firm')).toEqual(refused('advisor_required'));
  expect(await start(nobody)).toEqual(refused('reference_missing'));
  expect(await ask(methods.previewOffboarding, nobody)).toEqual(refused('reference_missing'));
  expect(await start({ ...FIRM, clientId: 'miller' } as never)).toEqual(refused('invalid_input'));
  // An empty object in the journal's place is enough to count as an unfinished removal.
  writeFileSync(join(folder, 'offboarding-deletion.json'), '{}');
  expect(await start(MILLER)).toEqual(refused('offboarding_retry_required'));
  // Five starts queued five paths. All are still there, so no file dialog was opened.
  expect(desktop.chosenPaths).toHaveLength(5);

  rmSync(join(folder, 'offboarding-deletion.json'));
  // With no path queued, the dialog behaves as if the user had canceled it.
  desktop.chosenPaths.length = 0;
  const asked = { scope: MILLER, attestedFirmName: 'Hale & Co' };
  expect(await ask(methods.startOffboarding, asked)).toEqual(refused('canceled'));
});

test('an export serves its own window, for half an hour, until the library changes', async () => {
  // Only the date is faked, so that timers and file access go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { ask, desktop, exported, store } = await openFirm();
  const request = await exported(MILLER);
  const stale = refused('export_stale_regenerate_required');
  const deletion = (change: object = {}) =>
    ask(methods.deleteAfterVerifiedExport, {
      ...request,
      confirmation: { ...request.confirmation, ...change },
    });
  const another = new FakeWindow({ bounds: {} } as never);
  expect(await desktop.ask(another, methods.deleteAfterVerifiedExport, request)).toEqual(stale);
  expect(await deletion({ typedName: 'MILLER' })).toEqual(refused('advisor_required'));
  expect(await deletion({ manifestHashSuffix: 'ABCDEF01' })).toEqual(refused('invalid_input'));

  // One minute more than the half hour for which the export may be used.
  vi.setSystemTime(Date.now() + 31 * 60_000);
  expect(await deletion()).toEqual(stale);

  const next = await exported(MILLER);
  // The export does not contain this client, so it no longer matches the library.
  store().createClient({ name: 'New' });
  expect(await ask(methods.deleteAfterVerifiedExport, next)).toEqual(stale);
  // Miller, Hale and the new client: no refused request removed anything.
  expect(store().listClients()).toHaveLength(3);
});

test('a deletion that cannot be closed is told as it is, and closed when asked again', async () => {
  const { ask, exported, folder, made } = await openFirm();
  const request = await exported(MILLER);
  const { exportId } = request.confirmation;
  // A folder with the receipt's name prevents the receipt from being written.
  const blocked = join(folder, `offboarding-receipt-${exportId}.json`);
  mkdirSync(blocked);
  const unfinished = {
    status: 'degraded',
    degradationReasons: ['mandatory_cleanup_pending'],
    cleaned: [{ kind: 'deletion-traces', ok: false }],
    countsAfter: { clients: 0 },
  };
  // The answer is ok although the receipt is degraded: the client is gone, and only the cleaning
  // up is pending.
  expect(await ask(methods.deleteAfterVerifiedExport, request)).toMatchObject({
    ok: true,
    receipt: unfinished,
  });
  expect(await ask(methods.getOffboardingRecovery)).toMatchObject(unfinished);
  expect(await ask(methods.retryOffboardingCleanup)).toEqual(refused('storage_error'));
  await made(methods.createClient, { name: 'New' });

  rmSync(blocked, { recursive: true });
  const closed = { status: 'completed', exportId };
  expect(await ask(methods.retryOffboardingCleanup)).toMatchObject({ ok: true, receipt: closed });
  expect(await ask(methods.getOffboardingRecovery)).toMatchObject(closed);
  expect(await ask(methods.retryOffboardingCleanup)).toEqual(refused('offboarding_retry_required'));
  // Hale and the client created while the cleanup was pending.
  expect(await ask(methods.listClients)).toHaveLength(2);
});
