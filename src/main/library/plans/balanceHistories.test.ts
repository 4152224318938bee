import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { BalanceHistory } from '#engine/imports/balanceHistory.ts';
import { libraryFile, testLibrary } from '../testing/testLibrary.ts';

const HISTORY: BalanceHistory = {
  snapshots: [
    {
      id: 'june',
      planId: 'miller',
      appliedAtIso: '2026-06-01T12:00:00.000Z',
      sourceLabel: 'Schwab file positions.csv',
      sourceSha256: '',
      changes: [],
    },
  ],
  mappings: [],
};

test('keeps the balances of a plan sealed, and only as long as the plan', () => {
  const file = libraryFile();
  const library = testLibrary({ file });
  library.restoreClient({ id: 'miller', name: 'Miller' });
  const json = JSON.stringify({ id: 'miller', name: 'Plan', schemaVersion: 7 });
  library.savePlan({ json, clientId: 'miller' });
  expect(library.keepBalanceHistory('miller', HISTORY)).toMatchObject({ ok: true });
  expect(library.keepBalanceHistory('miller', { snapshots: [{}], mappings: [] })).toEqual({
    ok: false,
    reason: 'invalid_input',
  });
  expect(library.loadBalanceHistory('miller')).toEqual(HISTORY);
  expect(readFileSync(file).includes('positions.csv')).toBe(false);
  library.deletePlan('miller');
  expect(library.loadBalanceHistory('miller')).toBeNull();
});
