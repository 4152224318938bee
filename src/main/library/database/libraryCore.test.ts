import { once } from 'node:events';
import { readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { describe, expect, it, test } from 'vitest';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import { LIBRARY_META_KEYS, setMeta } from '../../sealedDatabase/libraryMeta.ts';
import { createStoreWriteExclusion } from '../../waiting/writeExclusion.ts';
import { openLibraryStore } from '../libraryStore.ts';
import { libraryStores } from '../libraryStores.ts';
import { libraryFile, TEST_KEY, testLibrary } from '../testing/testLibrary.ts';
import type { LibraryOptions } from './libraryCore.ts';

const MILLER = { id: 'miller', name: 'Miller' };

/** Returns the file of a closed library with one client. `change` can damage it first. */
function storedLibrary(
  change: (library: ReturnType<typeof testLibrary>) => void = () => {},
): string {
  const file = libraryFile();
  const library = testLibrary({ file });
  library.restoreClient(MILLER);
  library.transact(() => change(library));
  library.close();
  return file;
}

const reopened = (file: string, options: Partial<LibraryOptions> = {}) =>
  testLibrary({ file, ...options });

test('no two stores have an operation of the same name', () => {
  const library = testLibrary();
  const names = libraryStores(library).flatMap((store) => Object.keys(store));
  expect(names.toSorted()).toEqual([...new Set(names)].sort());
});

describe('a library', () => {
  it('can be read by nobody else on the machine', () => {
    const file = libraryFile();
    testLibrary({ file });
    const names = readdirSync(dirname(file));
    expect(names.toSorted()).toEqual(['library.db', 'library.db-shm', 'library.db-wal']);
    for (const name of names) {
      expect(statSync(join(dirname(file), name)).mode & 0o077).toBe(0);
    }
  });

  it('is the same when it is opened again, to write or to read', () => {
    const file = storedLibrary();
    const first = reopened(file);
    const rows = first.rows('SELECT * FROM meta');
    const clients = first.listClients();
    first.close();
    for (const readOnly of [false, true]) {
      const again = reopened(file, { readOnly });
      expect(again.rows('SELECT * FROM meta')).toEqual(rows);
      expect(again.listClients()).toEqual(clients);
      again.close();
    }
  });

  it('waits for another process that has it for a moment', async () => {
    const file = storedLibrary();
    const other = new Worker(
      `const { parentPort, workerData } = require('node:worker_threads');
      const db = new (require('node:sqlite').DatabaseSync)(workerData);
      db.exec('BEGIN IMMEDIATE');
      parentPort.postMessage('has it');
      setTimeout(() => db.close(), 100);`,
      { eval: true, workerData: file },
    );
    await once(other, 'message');
    expect(reopened(file).listClients()).toMatchObject([MILLER]);
  });

  it('opens with its own key only, and another changes nothing', () => {
    const file = storedLibrary();
    const key = TEST_KEY.with(0, 0);
    for (const readOnly of [false, true]) {
      expect(() => reopened(file, { key, readOnly })).toThrow(
        expect.objectContaining({ name: 'LibraryKeyMismatchError' }),
      );
    }
    expect(reopened(file).listClients()).toMatchObject([MILLER]);
  });

  it('keeps a key of its own, which it wipes', () => {
    const key = Uint8Array.from(TEST_KEY);
    const library = testLibrary({ key });
    key.fill(0);
    expect(library.restoreClient(MILLER)).toMatchObject({ ok: true, value: MILLER });
  });

  it.each([
    ['99', false, 'library schema 99 is newer than'],
    ['99', true, 'library schema 99 is newer than'],
    ['17', true, expect.objectContaining({ foundVersion: 17 })],
  ])('of schema %s, read only: %s, is refused', (version, readOnly, complaint) => {
    const file = storedLibrary((library) =>
      setMeta(library, LIBRARY_META_KEYS.schemaVersion, version),
    );
    expect(() => reopened(file, { readOnly })).toThrow(complaint);
  });

  it('is no key mismatch when the key check is damaged in another way', () => {
    const file = storedLibrary((library) => setMeta(library, LIBRARY_META_KEYS.keyCheck, 'text'));
    expect(() => reopened(file)).toThrow(expect.objectContaining({ name: 'SealedRecordError' }));
  });

  it('cannot be read before the program has made it', () => {
    const file = libraryFile();
    expect(() => reopened(file, { readOnly: true })).toThrow('unable to open database file');
    openLibraryStore({ file, key: TEST_KEY }).close();
    expect(reopened(file, { readOnly: true }).listClients()).toEqual([]);
  });
});

describe('a transaction', () => {
  it('leaves nothing of work that throws or is refused, and raises no generation', () => {
    const library = testLibrary();
    const before = library.getWriteGeneration();
    const refusal = refuse('conflict');
    expect(
      library.transact(() => {
        library.restoreClient(MILLER);
        return refusal;
      }),
    ).toBe(refusal);
    const fail = () => {
      library.transact(() => library.restoreClient(MILLER));
      throw new Error('no');
    };
    expect(() => library.transact(fail)).toThrow('no');
    expect(library.listClients()).toEqual([]);
    expect(library.getWriteGeneration()).toBe(before);
  });

  it('raises the generation by one if it changed something', () => {
    const library = testLibrary();
    const before = library.getWriteGeneration();
    library.transact(() => library.listClients());
    expect(library.getWriteGeneration()).toBe(before);
    library.transact(() => {
      library.restoreClient(MILLER);
      library.restoreClient({ id: 'smith', name: 'Smith' });
    });
    expect(library.getWriteGeneration()).toBe(before + 1);
  });

  it('cannot wait', () => {
    const library = testLibrary();
    const work = async () => {
      library.restoreClient(MILLER);
    };
    expect(() => library.transact(work)).toThrow('cannot wait');
    expect(library.listClients()).toEqual([]);
  });

  it('is stored although somebody still reads', () => {
    const library = testLibrary();
    library.restoreClient(MILLER);
    const reading = library.db.prepare('SELECT id FROM clients').iterate();
    reading.next();
    expect(library.archiveClient('miller', true)).toMatchObject({ ok: true });
    reading.return?.();
    expect(library.listClients()).toMatchObject([{ archived: true }]);
  });

  it('is refused while a restore holds the library, but for its own', async () => {
    const writeExclusion = createStoreWriteExclusion();
    const library = testLibrary({ writeExclusion });
    const release = await writeExclusion.acquire();
    expect(() => library.restoreClient(MILLER)).toThrow('library_busy_restore');
    expect(library.listClients()).toEqual([]);
    expect(writeExclusion.runExclusive(() => library.restoreClient(MILLER))).toMatchObject(
      answer(MILLER),
    );
    release();
    expect(library.restoreClient(MILLER)).toMatchObject({ ok: true });
  });
});

test('a plan record can lose its body once, and never get it back', () => {
  const library = testLibrary();
  library.restoreClient(MILLER);
  const cell = new Uint8Array([1]);
  library
    .stmt(
      `INSERT INTO plan_records (id, client_id, source_plan_id, body, lifecycle, created_at, updated_at)
      VALUES ('record', 'miller', 'plan', ?1, ?1, '', '')`,
    )
    .run(cell);
  const update = (change: string) => () =>
    library.stmt(`UPDATE plan_records SET ${change}`).run(new Uint8Array([2]));
  expect(update('body = ?')).toThrow('plan record body is immutable');
  update('body = NULL, tombstone = ?')();
  expect(update('tombstone = ?')).toThrow('plan record tombstone is immutable');
  expect(update('body = ?')).toThrow('plan record body is immutable');
});
