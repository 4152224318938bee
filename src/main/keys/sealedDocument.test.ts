/*
 * Runs sealed documents against a store in memory, a fake key store and a protection check that
 * tests can replace. `Surroundings` keeps the stored bytes, so opening a second document on the
 * same instance acts like a restart of the program. Most tests make a change, let one step fail or
 * hang, and then compare the document in memory with the stored bytes. Time limits and cool-downs
 * pass only when a test advances the fake clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  createSealedDocument,
  SEALED_DOCUMENT_RETRY_COOLDOWN_MS,
  SEALED_DOCUMENT_SEAL_TIMEOUT_MS,
  type SealedDocument,
  SealedDocumentSupersededError,
  type StoredDocument,
} from './sealedDocument.ts';
import { FakeKeyStore } from './testing/fakeKeyStore.ts';

type Names = { names: string[] };

const model = {
  empty: (): Names => ({ names: [] }),
  // Fails in two ways: broken JSON throws, and JSON of another shape gives null. The document has
  // to report both as `malformed`.
  parse: (text: string): Names | null => {
    const value = JSON.parse(text);
    return Array.isArray(value.names) ? value : null;
  },
  // The copy must be deep. With a shared `names` array, a change that fails later would already
  // have altered the current value.
  clone: (value: Names) => structuredClone(value),
  serialize: (value: Names) => JSON.stringify(value),
};

const MISSING: StoredDocument = { status: 'missing' };
const holding = (text: string): StoredDocument => ({ status: 'ok', bytes: Buffer.from(text) });
/**
 * Stands for a key store that never answers, so only a time limit can end the wait.
 */
const NEVER = new Promise<never>(() => {});

/**
 * The file, the key store and the protection check of a document. A test can make each of them
 * fail.
 */
class Surroundings {
  stored: StoredDocument;
  writes = 0;
  readonly keyStore = new FakeKeyStore();
  readonly failures: string[] = [];
  ensureOsKeyProtection = async (): Promise<boolean> => true;
  write = (bytes: Uint8Array): void => {
    this.stored = { status: 'ok', bytes };
    this.writes += 1;
  };

  constructor(stored = MISSING) {
    this.stored = stored;
  }

  open() {
    // The arrow functions look up `stored`, `write` and the protection check at each call. A test
    // can therefore replace them while a document is open.
    return createSealedDocument<Names>({
      persistence: { read: () => this.stored, write: (bytes) => this.write(bytes) },
      codec: { keyStore: this.keyStore, ensureOsKeyProtection: () => this.ensureOsKeyProtection() },
      model,
      maxBytes: 1_000,
      onLoadFailed: (state) => this.failures.push(state),
      onResealFailed: (stage) => this.failures.push(stage),
    });
  }

  /** Returns what the next start would read. */
  async storedNames(): Promise<string[] | string> {
    const document = this.open();
    await document.ensureLoaded();
    return document.state() === 'ok' ? document.current().names : document.state();
  }
}

/**
 * Returns the new length, which tells a test how many names the change found: 1 means that it
 * started from an empty document.
 */
const add = (name: string) => (draft: Names, markChanged: () => void) => {
  draft.names.push(name);
  markChanged();
  return draft.names.length;
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('keeps changes in the order in which they came, sealed', async () => {
  const surroundings = new Surroundings();
  const document = surroundings.open();
  const names = ['Ada', 'Ben', 'Cem'];
  expect(await Promise.all(names.map((name) => document.transact(add(name))))).toEqual([1, 2, 3]);
  expect(document.current()).toEqual({ names });
  expect(await surroundings.storedNames()).toEqual(names);
  // Comparing bytes works only while the fake `seal` gives equal bytes for equal text under one
  // `keyVersion`.
  expect(surroundings.stored).toEqual({
    status: 'ok',
    bytes: await surroundings.keyStore.seal(JSON.stringify({ names })),
  });
});

test('writes nothing for a change that fails, changes nothing or is refused at the end', async () => {
  const surroundings = new Surroundings();
  const document = surroundings.open();
  const failing = document.transact((draft) => {
    draft.names.push('Ada');
    throw new Error('mistake');
  });
  await expect(failing).rejects.toThrow('mistake');
  // `push` returns 1, but without `markChanged` the draft is dropped. A text from `recheck`
  // becomes the result of the call instead of an error, and also drops the draft.
  expect(await document.transact((draft) => draft.names.push('Ada'))).toBe(1);
  expect(await document.transact(add('Ada'), { recheck: () => 'too late' })).toBe('too late');
  expect([document.current().names, surroundings.writes]).toEqual([[], 0]);
  expect(await document.transact(add('Ada'), { recheck: () => null })).toBe(1);
});

test.each<[string, string, StoredDocument]>([
  ['no file', 'ok', MISSING],
  ['an empty file', 'ok', holding('')],
  ['a file that cannot be read', 'unreadable', { status: 'unreadable' }],
  ['a file that is too long', 'unreadable', holding(`{"names":["${'a'.repeat(1_000)}"]}`)],
  ['bytes that do not open', 'unreadable', holding('damaged')],
  ['half a text', 'malformed', holding('{"names":[')],
  ['another kind of document', 'malformed', holding('{"plans":[]}')],
])('over %s a document is %s, and writes only if that is ok', async (_case, state, stored) => {
  // The file that is too long has 1,014 bytes, 1,000 letters and 14 characters around them,
  // against a limit of 1,000.
  const surroundings = new Surroundings(stored);
  const document = surroundings.open();
  const change = document.transact(add('Ada'));
  if (state === 'ok') expect(await change).toBe(1);
  else {
    await expect(change).rejects.toMatchObject({ state });
    // Even after the cool-down, a second change must neither replace the damaged file nor report
    // the failure again.
    await vi.advanceTimersByTimeAsync(SEALED_DOCUMENT_RETRY_COOLDOWN_MS);
    await expect(document.transact(add('Ada'))).rejects.toMatchObject({ state });
    expect([surroundings.stored, surroundings.failures]).toEqual([stored, [state]]);
  }
});

test('reads a text from before the sealing without the key store, and seals it when it changes', async () => {
  const surroundings = new Surroundings(holding('{"names":["Ada"]}'));
  surroundings.ensureOsKeyProtection = async () => false;
  const document = surroundings.open();
  const unsealed = document.transact(add('Ben'));
  await expect(unsealed).rejects.toMatchObject({ stage: 'os-key-protection-unavailable' });
  // The change is refused rather than written unsealed, and the old text stays readable.
  expect([document.current().names, surroundings.writes]).toEqual([['Ada'], 0]);

  surroundings.ensureOsKeyProtection = async () => true;
  surroundings.keyStore.seal = () => NEVER;
  // The expectation is attached before the clock moves, because the rejection comes during the
  // advance and would otherwise have no handler yet.
  const unanswered = expect(document.transact(add('Ben'))).rejects.toMatchObject({
    stage: 'encrypt-failed',
  });
  await vi.advanceTimersByTimeAsync(SEALED_DOCUMENT_SEAL_TIMEOUT_MS);
  await unanswered;

  surroundings.keyStore.seal = new FakeKeyStore().seal;
  await document.transact(add('Ben'));
  const bytes = await surroundings.keyStore.seal('{"names":["Ada","Ben"]}');
  expect(surroundings.stored).toEqual({ status: 'ok', bytes });
});

test('asks a key store that was unavailable again after a while', async () => {
  const surroundings = new Surroundings();
  await surroundings.open().transact(add('Ada'));
  surroundings.ensureOsKeyProtection = () => NEVER;
  const document = surroundings.open();
  await vi.advanceTimersByTimeAsync(SEALED_DOCUMENT_SEAL_TIMEOUT_MS);
  surroundings.ensureOsKeyProtection = async () => false;
  await vi.advanceTimersByTimeAsync(SEALED_DOCUMENT_RETRY_COOLDOWN_MS);
  await document.ensureLoaded();
  expect([document.state(), surroundings.failures]).toEqual(['unavailable', ['unavailable']]);

  surroundings.ensureOsKeyProtection = async () => true;
  // The check would succeed by now, but the last attempt is too recent. After the cool-down the
  // result is 2, since the stored `Ada` was kept.
  await expect(document.transact(add('Ben'))).rejects.toMatchObject({ state: 'unavailable' });
  await vi.advanceTimersByTimeAsync(SEALED_DOCUMENT_RETRY_COOLDOWN_MS);
  expect(await document.transact(add('Ben'))).toBe(2);
});

test.each([
  ['before', ['Ada']],
  ['after', ['Ada', 'Ben']],
])(
  'goes on from what the disk holds when a write fails %s the file is replaced',
  async (time, names) => {
    const surroundings = new Surroundings();
    const document = surroundings.open();
    await document.transact(add('Ada'));
    const { write } = surroundings;
    surroundings.write = (bytes) => {
      // In the `after` case the caller gets an error although `Ben` is stored. The next change
      // must then build on `Ada` and `Ben`, not on the value from before the write.
      if (time === 'after') write(bytes);
      throw new Error('disk full');
    };
    await expect(document.transact(add('Ben'))).rejects.toThrow('disk full');
    surroundings.write = write;
    await document.transact(add('Cem'));
    expect(await surroundings.storedNames()).toEqual([...names, 'Cem']);
  },
);

test('a reset drops all work on the old document, and leaves the file alone', async () => {
  const surroundings = new Surroundings();
  const document = surroundings.open();
  await document.transact(add('Ada'));
  const { stored } = surroundings;
  const sealing = Promise.withResolvers<Uint8Array>();
  const { seal } = surroundings.keyStore;
  surroundings.keyStore.seal = () => sealing.promise;
  const running = document.transact(add('Ben'));
  const waiting = document.transact(add('Cem'));
  // Lets `Ben` get as far as the open `seal` while `Cem` waits behind it, so the reset meets one
  // running and one queued change.
  await vi.advanceTimersByTimeAsync(0);
  document.reset();
  // `seal` is called without its object here, so the fake must not depend on `this`.
  sealing.resolve(seal('{"names":["Ada","Ben"]}'));
  await expect(running).rejects.toThrow(SealedDocumentSupersededError);
  await expect(waiting).rejects.toThrow(SealedDocumentSupersededError);
  expect([document.state(), document.current().names, surroundings.stored]).toEqual([
    'ok',
    [],
    stored,
  ]);

  surroundings.keyStore.seal = seal;
  // The result 1 shows that the change starts from the empty document, although the file still
  // holds `Ada`.
  expect(await document.transact(add('Dan'))).toBe(1);
});

test('a reset while the file is read keeps the old document out', async () => {
  const surroundings = new Surroundings(holding('{"names":["Ada"]}'));
  const document = surroundings.open();
  document.reset();
  await document.whenIdle();
  await vi.advanceTimersByTimeAsync(0);
  expect([document.state(), document.current().names]).toEqual(['ok', []]);
});

test('seals a document again under a new key', async () => {
  const surroundings = new Surroundings();
  await surroundings.open().transact(add('Ada'));
  surroundings.keyStore.keyVersion += 1;
  await surroundings.open().whenIdle();
  const bytes = await surroundings.keyStore.seal('{"names":["Ada"]}');
  expect(surroundings.stored).toEqual({ status: 'ok', bytes });

  surroundings.keyStore.keyVersion += 1;
  surroundings.write = () => {
    throw new Error('disk full');
  };
  await surroundings.open().whenIdle();
  // `write` still throws, so `encrypt-failed` shows that bytes which are not sealed are turned
  // down before any write. The file keeps its earlier seal.
  surroundings.keyStore.seal = async () => Buffer.from('{}');
  await surroundings.open().whenIdle();
  expect(surroundings.failures).toEqual(['write-failed', 'encrypt-failed']);
  expect(surroundings.stored).toEqual({ status: 'ok', bytes });
});

test.each<[string, (document: SealedDocument<Names>) => unknown, number]>([
  ['a change', (document) => document.transact(add('Ben')), 2],
  ['a reset', (document) => document.reset(), 1],
])('leaves a text that waits for its new seal unwritten after %s', async (_case, act, writes) => {
  const surroundings = new Surroundings();
  await surroundings.open().transact(add('Ada'));
  surroundings.keyStore.keyVersion += 1;
  const { seal } = surroundings.keyStore;
  const sealing = Promise.withResolvers<void>();
  surroundings.keyStore.seal = async (text) => {
    // Holds back only the new seal of the old text. The change has to finish without waiting for
    // it, or the test would hang before `sealing` is resolved.
    if (!text.includes('Ben')) await sealing.promise;
    return seal(text);
  };
  const document = surroundings.open();
  await document.ensureLoaded();
  await act(document);
  sealing.resolve();
  await document.whenIdle();
  // Storing `Ada` is the first write and the change with `Ben` the second. One more would mean
  // that the outdated text had been written after all.
  expect(surroundings.writes).toBe(writes);
});
