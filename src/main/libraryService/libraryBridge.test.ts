/*
 * Starts the library service on temporary user folders and talks to it over the window's channels.
 * Many tests start it twice on one folder: the first run makes a library and ends, then the folder
 * or the key store is changed, and the second run shows what the window is told. Others cover the
 * waits for the keyring, the notes to the backup, and the name recorded on a locked baseline.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { OS_KEY_PROBE_TIMEOUT_MS } from '../keys/encryptionAvailability.ts';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import {
  openedLibrary,
  startedLibrary as start,
  userFolder,
} from '../library/testing/startedLibrary.ts';
import type { ClientConnections } from '../optionalServices.ts';

const { library: methods, adviser } = DESKTOP_CHANNELS;

test('a machine that knows nothing of it gets a library, which is there again after a crash', async () => {
  const folder = userFolder();
  const first = start(folder);
  // Asked while the library is being opened.
  expect(await first.ask(methods.getOpenStatus)).toEqual({ ok: true });
  const client = await first.made<{ id: string }>(methods.createClient, {
    name: ' Ann ',
    tags: [1, 'a'],
  });
  const plan = createEmptyPlan({ name: 'Retire at 60' });
  const json = JSON.stringify(plan);
  await first.made(methods.savePlan, { json, clientId: client.id, isWhileEditing: true });
  await first.made(methods.savePlanDraft, plan.id, JSON.stringify({ ...plan, name: '' }));
  first.end();

  const { ask, made, logged } = start(folder);
  // The stored client is a tidied form of what was sent: ' Ann ' loses its spaces, and the tag
  // that is a number is dropped from `[1, 'a']`.
  expect(await ask(methods.listClients)).toMatchObject([{ name: 'Ann', tags: ['a'] }]);
  // The draft with the empty name is kept beside the plan, so the plan still loads exactly as
  // saved.
  expect(await made(methods.loadPlan, plan.id)).toBe(json);
  expect(await made(methods.getPlanSummary, plan.id)).toMatchObject({ clientId: client.id });
  expect(await made<string>(methods.loadPlanDraft, plan.id)).toContain('"name":""');
  expect(logged).toEqual([]);
  // Reading as latin1 turns each byte into one character, so binary files can be searched for the
  // plain names. Finding either would mean that client data lies unencrypted on the disk.
  const written = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'));
  expect(written.join()).not.toMatch(/Retire at 60|Ann/);
});

test('archived clients go with all that their connections keep', async () => {
  const removeClient = vi.fn<ClientConnections['removeClient']>(async () => true);
  const integrations = { removeClient } as Partial<ClientConnections> as ClientConnections;
  const { ask, store } = await openedLibrary(undefined, undefined, { integrations });
  for (const id of ['ann', 'ben']) store().restoreClient({ id, name: id });
  store().archiveClient('ben', true);
  expect(await ask(methods.clearArchivedClients)).toMatchObject({ value: { deleted: 1 } });
  // Only Ben was archived, so only his connections are removed; Ann is left alone.
  expect(removeClient.mock.calls).toEqual([['ben']]);

  removeClient.mockRejectedValue(new Error('locked'));
  store().archiveClient('ann', true);
  expect(await ask(methods.clearArchivedClients)).toMatchObject({ ok: false });
  // Ann is the one client left. She must stay in the library when her connections cannot be
  // removed, or their data would remain with no client to find it by.
  expect(store().listClients()).toHaveLength(1);
});

test('a library waits for whoever types the password of the keyring', async () => {
  const folder = userFolder();
  // The first run makes the library, since only an existing one is given the long wait for the
  // password.
  const before = start(folder);
  await before.started;
  before.end();

  // Only the timeouts are faked. Opening also waits for turns of the event loop through
  // `setImmediate`, which has to keep running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked = Promise.withResolvers<void>();
  const unlocked = Promise.withResolvers<boolean>();
  const keyStore = Object.assign(new FakeKeyStore(), {
    isAvailable() {
      asked.resolve();
      return unlocked.promise;
    },
  });
  const { ask } = start(folder, keyStore);
  // The clock may move only after the key store has been asked.
  await asked.promise;
  // One minute passes, well within the three minutes allowed for typing, so the late `true` still
  // opens the library.
  await vi.advanceTimersByTimeAsync(60_000);
  unlocked.resolve(true);
  expect(await ask(methods.getOpenStatus)).toEqual({ ok: true });
});

test('where there is no library yet, nobody waits for a keyring that does not answer', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked = Promise.withResolvers<void>();
  const keyStore = Object.assign(new FakeKeyStore(), {
    isAvailable() {
      asked.resolve();
      // Never settles, so only the time limit can end the wait.
      return new Promise<boolean>(() => {});
    },
  });
  const { ask } = start(userFolder(), keyStore);
  await asked.promise;
  await vi.advanceTimersByTimeAsync(OS_KEY_PROBE_TIMEOUT_MS);
  expect(await ask(methods.getOpenStatus)).toEqual({ ok: false, reason: 'no_key_store' });
});

/**
 * Answers at once that there is no keyring, unlike the silent one above.
 */
const withoutKeyStore = () => Object.assign(new FakeKeyStore(), { isAvailable: async () => false });

// Each row has a title, the damage done to a healthy library's folder, and the reason the window
// must then be given. Most rows change files; the keyring row returns a key store for the second
// start instead.
test.each<[string, (folder: string) => unknown, string]>([
  [
    'an interrupted restore',
    (folder) => writeFileSync(join(folder, 'restore-activation.json'), '{'),
    'activation_recovery_blocked',
  ],
  [
    'an interrupted offboarding',
    (folder) => writeFileSync(join(folder, 'offboarding-deletion.json'), '{}'),
    'offboarding_recovery_blocked',
  ],
  [
    'a damaged key',
    (folder) => writeFileSync(join(folder, 'library-key.bin'), 'ring1?'),
    'key_unavailable',
  ],
  ['a lost key', (folder) => rmSync(join(folder, 'library-key.bin')), 'key_unavailable'],
  ['no keyring any more', withoutKeyStore, 'key_unavailable'],
  [
    'a damaged library',
    (folder) => writeFileSync(join(folder, 'library.db'), 'x'.repeat(5_000)),
    'open_failed',
  ],
])('%s keeps the library closed, and what lies there as it is', async (_what, damage, reason) => {
  const folder = userFolder();
  const before = start(folder);
  await before.started;
  before.end();
  // Undefined for the rows that only change files, and `start` then uses its default key store.
  const keyStore = damage(folder) as FakeKeyStore | undefined;
  const files = () =>
    readdirSync(folder)
      .filter((name) => !/-(wal|shm)$/.test(name))
      .map((name) => [name, readFileSync(join(folder, name), 'hex')]);
  const found = files();

  const { ask } = start(folder, keyStore);
  expect(await ask(methods.getOpenStatus)).toEqual({ ok: false, reason });
  // Creating a client can refuse, so it answers `storage_error`. Listing gives a bare list, so the
  // next check expects a rejection.
  expect(await ask(methods.createClient, { name: 'Ann' })).toEqual({
    ok: false,
    reason: 'storage_error',
  });
  await expect(ask(methods.listClients)).rejects.toThrow('no client library is open');
  // Guards against a start that replaces a damaged key or library with a new one, which would
  // destroy what might still be recovered.
  expect(files()).toEqual(found);
});

test('a library of another machine is told by its key', async () => {
  const [own, foreign] = [userFolder(), userFolder()];
  for (const folder of [own, foreign]) {
    const program = start(folder);
    await program.started;
    program.end();
  }
  // Only the database is copied, so it lies beside a key that was made for another library. That
  // is told apart from a damaged file, which gives `open_failed`.
  writeFileSync(join(own, 'library.db'), readFileSync(join(foreign, 'library.db')));
  const { ask, logged } = start(own);
  expect(await ask(methods.getOpenStatus)).toEqual({ ok: false, reason: 'key_mismatch' });
  expect(logged).toEqual(['library-open-failed']);
});

test('without a keyring no library is made, and nobody can sign', async () => {
  const folder = userFolder();
  const { ask } = start(folder, withoutKeyStore());
  expect(await ask(methods.getOpenStatus)).toEqual({ ok: false, reason: 'no_key_store' });
  const identity = { displayName: 'Ann', email: 'ann@firm.example' };
  expect(await ask(adviser.saveIdentity, identity)).toEqual({ ok: false, reason: 'storage_error' });
  // Neither a library nor the refused identity leaves a file behind.
  expect(readdirSync(folder)).toEqual([]);
});

test('each change is told to the backup, and nothing else is', async () => {
  const backups = { noteWrite: vi.fn(), catchUp: async () => {} };
  const { ask } = start(userFolder(), undefined, { startBackups: () => backups });
  await ask(methods.listClients);
  // The blank name is refused, and so is archiving a client who does not exist. `defineHandlers`
  // notes a write only if its result has `ok: true`, so neither of them counts.
  await ask(methods.createClient, { name: ' ' });
  await ask(methods.archiveClient, 'nobody');
  expect(backups.noteWrite).not.toHaveBeenCalled();
  await ask(methods.createClient, { name: 'Ann' });
  expect(backups.noteWrite).toHaveBeenCalledOnce();
});

test('what an adviser locks names who it was', async () => {
  const { ask, made } = start(userFolder());
  const client = await made<{ id: string }>(methods.createClient, { name: 'Lee' });
  const plan = createEmptyPlan({ name: 'Plan' });
  await made(methods.savePlan, { json: JSON.stringify(plan), clientId: client.id });
  // Locking works without a known adviser and records no actor.
  expect(await made(methods.lockBaseline, plan.id, 'Before')).toMatchObject({ actor: null });
  await made(adviser.saveIdentity, { displayName: 'Ann', email: ' ann@firm.example ' });
  await made(methods.lockBaseline, plan.id, 'After');
  // The newest baseline comes first. The address is stored without its spaces, and saving an
  // identity does not fill in the actor of the older baseline.
  expect(await ask(methods.listBaselines, 7)).toMatchObject([
    { name: 'After', actor: 'ann@firm.example' },
    { name: 'Before', actor: null },
  ]);
});
