import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import { ADVISERS_FILENAME, libraryKindOf } from '../auditLedger/libraryKind.ts';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { setMeta } from '../sealedDatabase/libraryMeta.ts';
import { createAdvisers } from './advisers.ts';

function userFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'advisers-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

const start = (folder: string) =>
  createAdvisers(folder, { keyStore: new FakeKeyStore(), ensureOsKeyProtection: async () => true });

async function made<Value>(answering: Promise<Answer<Value>>): Promise<Value> {
  const answer = await answering;
  if (!answer.ok) throw new Error(answer.reason);
  return answer.value;
}

test('two advisers work at one computer, and it remembers who does', async () => {
  const folder = userFolder();
  const advisers = start(folder);
  expect(await made(advisers.getState())).toEqual({
    acting: null,
    known: [],
    libraryKind: 'personal',
  });
  const { acting: ann } = await made(
    advisers.saveIdentity({ displayName: 'Ann', email: 'ann@firm.example' }),
  );
  if (!ann) throw new Error('Nobody acts');
  const { acting, known } = await made(
    advisers.saveIdentity({ displayName: 'Ben', email: 'ben@firm.example' }),
  );
  expect(acting).toEqual(ann);
  const ben = known.at(-1);
  expect((await made(advisers.actAs(ben?.accountId ?? ''))).acting).toEqual(ben);
  await made(advisers.actAs(ann.accountId));
  await made(advisers.saveIdentity({ ...ann, displayName: 'Ann Lee', email: 'lee@firm.example' }));

  const again = await made(start(folder).getState());
  expect(again.acting).toEqual({ ...ann, displayName: 'Ann Lee', email: 'lee@firm.example' });
  expect(again.known.map(({ displayName }) => displayName)).toEqual(['Ann Lee', 'Ben']);
  expect(again.libraryKind).toBe('firm');
  expect(await advisers.actAs('nobody')).toEqual({ ok: false, reason: 'not_found' });
  expect(await advisers.saveIdentity({ displayName: 'Cy', email: ' ' })).toEqual({
    ok: false,
    reason: 'invalid_input',
  });
});

test('a damaged list is neither taken for an empty one nor written over', async () => {
  const folder = userFolder();
  writeFileSync(join(folder, ADVISERS_FILENAME), 'ring1?');
  const advisers = start(folder);
  const refused = { ok: false, reason: 'corrupted' };
  expect(await advisers.getState()).toEqual(refused);
  expect(await advisers.saveIdentity({ displayName: 'Ann', email: 'a@b' })).toEqual(refused);
  expect(readFileSync(join(folder, ADVISERS_FILENAME), 'utf8')).toBe('ring1?');
});

test('a library is a firm’s once it holds what only firms set, or cannot be read', () => {
  const folder = userFolder();
  const library = testLibrary({ file: join(folder, 'library.db') });
  expect(libraryKindOf(folder)).toBe('personal');
  library.transact(() => setMeta(library, 'firm_profile', 'x'));
  expect(libraryKindOf(folder)).toBe('firm');
  library.close();
  writeFileSync(join(folder, 'library.db'), 'x'.repeat(5_000));
  expect(libraryKindOf(folder)).toBe('firm');
});
