import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { libraryFile } from '../library/testing/testLibrary.ts';
import {
  createNodeOffboardingFiles,
  type DeletionIntentJournal,
  deletionJournalIn,
  parseDeletionIntentJournal,
} from './deletionJournal.ts';
import { FIRM, MILLER } from './testing/exportedFirm.ts';

const journal = (members: object = {}) => ({
  format: 'corvanta.offboarding-intent',
  formatVersion: 3,
  writtenAtUtc: '2026-01-01T00:00:00.000Z',
  exportId: 'e',
  generation: { library: 1, audit: 1 },
  scope: FIRM,
  phase: 'key-rotated',
  ...members,
});
const failed = { kind: 'app-owned-temps', ok: false };
const PENDING = { formatVersion: 2, phase: 'cleanup-pending' };

test.each([
  ['a firm under its new key', journal(), true],
  ['the same by an older version', journal({ formatVersion: 2 }), false],
  ['the same of a client', journal({ scope: MILLER }), false],
  ['a client without an id', journal({ scope: { kind: 'client' }, phase: 'intent' }), false],
  ['a client whose ledger is gone', journal({ scope: MILLER, phase: 'ledger-deleted' }), true],
  ['a cleanup to be repeated', journal({ ...PENDING, pendingCleanup: [failed] }), true],
  ['one that does not say of what', journal(PENDING), false],
  ['a result that is no result', journal({ cleanupResults: [{ ...failed, ok: 'no' }] }), false],
  ['an archive without a path', journal({ archivePath: '' }), false],
  ['an unknown phase', journal({ phase: 'begun' }), false],
  ['another format', journal({ format: 'corvanta.restore-activation' }), false],
  ['no generation', journal({ generation: null }), false],
])('acts on what it understands only: %s', (_what, raw, isReadable) => {
  expect(parseDeletionIntentJournal(raw)).toBe(isReadable ? raw : null);
});

test('a second deletion leaves the journal of the first', () => {
  const folder = dirname(libraryFile());
  const path = join(folder, 'offboarding-deletion.json');
  writeFileSync(path, 'of the first');
  const file = deletionJournalIn(folder, createNodeOffboardingFiles());
  expect(() => file.create(journal() as DeletionIntentJournal)).toThrow(
    expect.objectContaining({ code: 'EEXIST' }),
  );
  expect(file.hasActiveOffboardingSaga()).toBe(true);
  expect(file.read()).toBeNull();
  expect(readdirSync(folder)).toEqual(['offboarding-deletion.json']);
  expect(readFileSync(path, 'utf8')).toBe('of the first');
});
