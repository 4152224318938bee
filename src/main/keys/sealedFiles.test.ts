import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { hasSealedFiles } from './sealedFiles.ts';

test.each([
  ['library-key.bin', true],
  ['library-key.bin.prev-0a1b', true],
  ['library.db', true],
  ['audit-ledger.db', true],
  ['advisers.sealed', true],
  ['window-state.json', false],
])('a folder with %s holds something sealed: %s', (name, isSealed) => {
  const folder = mkdtempSync(join(tmpdir(), 'sealed-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  expect(hasSealedFiles(folder)).toBe(false);
  writeFileSync(join(folder, name), '');
  expect(hasSealedFiles(folder)).toBe(isSealed);
});

test('a folder that the first start has not made yet holds nothing', () => {
  expect(hasSealedFiles('/nowhere')).toBe(false);
});
