/*
 * Sends requests through a fake desktop to the real plan record handlers and checks the answers,
 * the stored records and the written file. `openWindow` gives a test its own store, a save dialog
 * that cancels unless told otherwise, and spies for the log and the connections. Its `ask` then
 * plays the page that calls a channel. One test follows a record from import to the filtered list,
 * the other a package from the refused request to the saved file and its receipt.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { storedPlanRecord } from '#archive-parser/records/planRecords/planRecordPlace.ts';
import {
  ANN,
  sampleBody,
  sampleLifecycle,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import type { Dialogs } from '#platform/system.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { libraryFile, testLibrary } from '../library/testing/testLibrary.ts';
import type { ClientConnections } from '../optionalServices.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { FakeWindow } from '../testing/fakeWindow.ts';
import { createStoreWriteExclusion } from '../waiting/writeExclusion.ts';
import { registerPlanRecordHandlers } from './planRecords.ts';

const methods = DESKTOP_CHANNELS.library;
const refused = (reason: string) => ({ ok: false, reason });

/**
 * Passing null stands for a library at which no adviser is acting. The handlers ask for the
 * adviser through a function, so the value given here holds for the whole test.
 */
function openWindow(acting: AdvisorIdentity | null = ANN) {
  const store = testLibrary();
  store.restoreClient({ id: 'lee', name: 'Lee' });
  const desktop = new FakeDesktop('');
  const saveFile = vi.fn<Dialogs['saveFile']>(async () => ({ canceled: true, filePath: '' }));
  const log = vi.fn();
  const noteSavedPackage = vi.fn<ClientConnections['noteSavedPackage']>(async () => {});
  registerPlanRecordHandlers({
    messages: desktop.platform.messages,
    library: {
      store,
      writeExclusion: createStoreWriteExclusion(),
      backups: null,
      log,
      integrations: { noteSavedPackage } as Partial<ClientConnections> as ClientConnections,
    },
    advisers: { actingAdviser: () => acting },
    whenStarted: Promise.resolve(),
    dialogs: { ...desktop.platform.dialogs, saveFile },
    appVersion: '1.2.3',
  });
  const window = new FakeWindow({ bounds: {} } as never);
  const ask = async (row: RequestRow, ...values: readonly unknown[]) =>
    desktop.ask(window, row, ...values);
  return { ask, saveFile, store, log, noteSavedPackage };
}

const body = sampleBody();
/**
 * The same body as in the package test, but wrapped as a stored record, which is the form that an
 * import takes.
 */
const draft = storedPlanRecord(body, sampleLifecycle(body), { createdAtIso: '', updatedAtIso: '' });

test('records are brought back by an acting adviser, and listed by their status', async () => {
  const nobody = openWindow(null);
  // Both windows get the identical call, so the different answers can only come from the acting
  // adviser.
  const call = [methods.importPlanRecords, [draft], ['lee']] as const;
  expect(await nobody.ask(...call)).toEqual(refused('invalid_input'));

  const { ask } = openWindow();
  expect(await ask(...call)).toMatchObject({ ok: true, value: { inserted: 1 } });
  const list = (...filter: readonly unknown[]) => ask(methods.listPlanRecords, ...filter);
  expect(await list()).toMatchObject({ value: [{ id: 'first' }] });
  expect(await list({ clientId: 'lee', status: 'draft' })).toMatchObject({
    value: [{ id: 'first' }],
  });
  // A valid status that no record has is a success with an empty list, not a refusal.
  expect(await list({ status: 'approved' })).toEqual({ ok: true, value: [] });
  // The handler's default covers only a missing filter. Null would throw when it is destructured,
  // so it has to be refused before that. The last two filters have the right shape but a value
  // that is not allowed.
  for (const filter of [null, [], { status: 'lost' }, { clientId: '-lee' }]) {
    expect(await list(filter)).toEqual(refused('invalid_input'));
  }
});

test('a package is saved where the person chooses, or nowhere', async () => {
  const { ask, saveFile, store, log, noteSavedPackage } = openWindow();
  // Put directly into the store, so this test depends neither on the import nor on an adviser.
  store.insertPlanRecord(body, sampleLifecycle(body));
  const save = (ids: unknown) => ask(methods.savePlanRecordsPackage, ids);
  expect(await save('first')).toEqual(refused('invalid_input'));
  expect(await save(['gone'])).toEqual(refused('not_found'));
  // Covers both refusals above: a malformed request and an unknown record are turned down before
  // the person is bothered with a dialog.
  expect(saveFile).not.toHaveBeenCalled();
  expect(await save(['first'])).toEqual(refused('canceled'));

  const folder = dirname(libraryFile());
  const path = join(folder, 'records.json');
  // Holds for all later calls, so the last save below writes to the same path again and replaces
  // the file.
  saveFile.mockResolvedValue({ canceled: false, filePath: path });
  expect(await save(['first'])).toEqual({ ok: true, path, name: 'records.json' });
  // The suggested name carries the date, while the answer above carries the name that the person
  // chose in its place.
  expect(saveFile.mock.lastCall?.[1].defaultName).toBe('corvanta-plan-records-2026-01-01.json');
  expect(JSON.parse(readFileSync(path, 'utf8'))).toMatchObject({ records: [{ body }] });
  // The exact listing also proves that no temporary file stays behind next to the package.
  expect(readdirSync(folder)).toEqual(['records.json']);

  // One call after four attempts: the two refusals and the canceled dialog report nothing. The
  // reported text must equal the file's content.
  expect(noteSavedPackage.mock.calls).toMatchObject([
    [{ fileName: 'records.json', text: readFileSync(path, 'utf8') }],
  ]);
  noteSavedPackage.mockRejectedValue(new Error('no key store'));
  expect(await save(['first'])).toMatchObject({ ok: true });
  // The whole log of this test is one entry, so refusals and cancellation are not logged. The
  // entry holds a fixed value instead of the error's message.
  expect(log.mock.calls).toEqual([['generated-document-receipt-failed', { ok: false }]]);
});
