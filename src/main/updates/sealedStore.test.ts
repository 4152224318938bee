/*
 * Exercises the sealed store on real files in a temporary folder, with a fake key store whose
 * protection can be switched off. The tests write through `persistSealed`, which loads and merges
 * before it saves, and mostly read back through a newly opened store, so that the result comes
 * from the file and not from memory. The central rule is that a file which cannot be read is
 * neither taken for absent nor overwritten.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import { createRecallLedger } from './recallLedger.ts';
import { blankSealedState } from './sealedState.ts';
import { createSealedStateStore, persistSealed } from './sealedStore.ts';
import { RECALLED_BUILD } from './testing/testFeed.ts';

const state = { ...blankSealedState('2027-01-01T00:00:00Z'), highWaterCounter: 7 };

let folder: string;
let file: string;
let keyStore: FakeKeyStore;
let isKeyProtected: boolean;
const log = vi.fn();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'sealed-store-'));
  file = join(folder, 'state');
  keyStore = new FakeKeyStore();
  isKeyProtected = true;
  log.mockClear();
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Every call gives a store without memory of earlier ones. `isKeyProtected` is read when the store
 * asks, so a test can change it after opening.
 */
const open = () => {
  const ensureOsKeyProtection = async () => isKeyProtected;
  return createSealedStateStore(file, { keyStore, ensureOsKeyProtection }, log);
};

test('a state lasts, and only the key store can read it', async () => {
  expect(await open().load()).toEqual({ kind: 'absent' });
  expect(await persistSealed(log, open(), state)).toBe(true);
  // The field name `highWaterCounter` would appear in the file if the JSON were stored unsealed.
  expect(readFileSync(file, 'utf8')).not.toContain('highWater');
  expect(await open().load()).toEqual({ kind: 'ok', state });
  const store = open();
  // The lower counter is merged with the stored one, and max(7, 2) leaves 7. Since nothing else
  // differs, the state is the same as before.
  await persistSealed(log, store, { ...state, highWaterCounter: 2 });
  expect(await open().load()).toEqual({ kind: 'ok', state });
  store.clear();
  expect(existsSync(file)).toBe(false);
});

test.each([
  ['damaged', () => writeFileSync(file, 'ring1…')],
  ['empty', () => writeFileSync(file, '')],
  ['not sealed', () => writeFileSync(file, JSON.stringify(state))],
])('nothing is written over a state that is %s', async (_, spoil) => {
  await persistSealed(log, open(), state);
  spoil();
  // Compared as raw bytes, because the spoiled file has to stay exactly as it is. Even an empty
  // file counts as unreadable, not as absent.
  const before = readFileSync(file);
  expect(await open().load()).toEqual({ kind: 'unreadable' });
  expect(await persistSealed(log, open(), state)).toBe(false);
  expect(readFileSync(file)).toEqual(before);
});

test('without the key store a state is unreadable, and not absent', async () => {
  await persistSealed(log, open(), state);
  isKeyProtected = false;
  expect(await open().load()).toEqual({ kind: 'unreadable' });
});

test('a state that cannot be written is told, and the one before stays', async () => {
  const store = open();
  await persistSealed(log, store, state);
  // The error has no `code`, so 'unknown' is logged.
  keyStore.seal = async () => {
    throw new Error('The keyring is gone');
  };
  expect(await persistSealed(log, store, { ...state, highWaterCounter: 8 })).toBe(false);
  expect(log).toHaveBeenCalledWith('update-security-state-write-failed', { code: 'unknown' });
  // Asks the same store that failed, so this also shows that its memory did not keep counter 8.
  expect(await store.load()).toEqual({ kind: 'ok', state });
});

test('a recall stays in the ledger until it is sealed', async () => {
  const store = open();
  const ledger = createRecallLedger();
  const late = { ...RECALLED_BUILD, releaseCounter: 9 };
  ledger.remember([RECALLED_BUILD]);
  isKeyProtected = false;
  // A failed write must leave the recall in the ledger, or the later attempt would have nothing to
  // seal.
  expect(await ledger.persist(log, open(), state.lastTrustedTime)).toBe(false);
  isKeyProtected = true;
  const sealing = ledger.persist(log, store, state.lastTrustedTime);
  // Arrives while the write is under way. Only the build that was sealed may leave the ledger, so
  // this one is still unsealed afterwards.
  ledger.remember([late]);
  expect(await sealing).toBe(true);
  expect(ledger.unsealed()).toEqual([late]);
  expect(await store.load()).toMatchObject({ state: { recalledBuilds: [RECALLED_BUILD] } });
});
