import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, onTestFinished, test, vi } from 'vitest';
import { AUDIT_LEDGER_FILENAME } from './auditLedgerOpen.ts';
import {
  type ConnectorState,
  firmLibraryLockedInMain,
  getFirmUnlockState,
  performFirmUnlock,
  recomputeLibraryLockActive,
  revokeFirmUnlock,
} from './firmUnlock.ts';
import { listAuditLedger, recordLibraryGrant, recordLibraryRotation } from './governanceEvents.ts';
import {
  importAuditLogEntries,
  readAuditLogForBackup,
  readFirmUnlockForBackup,
  restoreFirmUnlockRecord,
} from './ledgerBackup.ts';
import { ADVISERS_FILENAME } from './libraryKind.ts';
import { createLiveLedger } from './liveLedger.ts';

const KEY = new Uint8Array(32).fill(7);
const CONSENT = { attested: true, account: 'ann@firm.example' };

/** An open library's ledger, with a stand-in for the state file that contains one AI connection. */
function openLibrary({ isFirm = true } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'firm-unlock-'));
  if (isFirm) writeFileSync(join(folder, ADVISERS_FILENAME), '');
  const file = join(folder, AUDIT_LEDGER_FILENAME);
  const neighbours = { log: vi.fn(), noteWrite: vi.fn(), tellUnrecordedEvents: vi.fn() };
  const live = createLiveLedger({ userDataFolder: folder, ...neighbours });
  live.configureAuditLedger(KEY);
  onTestFinished(() => {
    live.configureAuditLedger(null);
    rmSync(folder, { recursive: true });
  });
  const granted = { allowCalculations: true, allowLibraryRead: true, allowLibraryWrite: true };
  const stateFile = {
    state: { connections: [{ permissions: granted }] } as ConnectorState | null,
    writes: 0,
    load: () => stateFile.state,
    write(state: ConnectorState) {
      stateFile.state = state;
      stateFile.writes += 1;
    },
  };
  const events = () => {
    const listed = listAuditLedger(live);
    return listed.ok && listed.entries.map(({ eventType, note }) => note ?? eventType);
  };
  return { live, stateFile, events, file, ...neighbours };
}

test('a firm consents, withdraws and consents again, and the ledger tells of each', () => {
  const { live, stateFile, events, noteWrite } = openLibrary();
  recomputeLibraryLockActive(live, stateFile);
  expect(stateFile.state?.libraryLockActive).toBe(true);
  expect(performFirmUnlock(live, stateFile, { ...CONSENT, attested: false })).toEqual({
    ok: false,
    error: 'NOT_ATTESTED',
  });
  expect(performFirmUnlock(live, stateFile, CONSENT)).toMatchObject({
    state: { unlocked: true, unlockedByAccount: 'ann@firm.example' },
  });
  expect(stateFile.state).toMatchObject({
    connections: [{ permissions: { allowLibraryRead: false } }],
    libraryLockActive: false,
  });
  expect(noteWrite).toHaveBeenCalledOnce();

  // As if writing the state had failed after the first consent.
  stateFile.write({ connections: [], ...stateFile.state, libraryLockActive: true });
  const again = performFirmUnlock(live, stateFile, CONSENT);
  expect(again).toEqual({ ok: false, error: 'ALREADY_UNLOCKED' });
  expect(stateFile.state?.libraryLockActive).toBe(false);

  for (const _ of 'two') {
    expect(revokeFirmUnlock(live, stateFile)).toMatchObject({
      ok: true,
      state: { unlocked: false },
    });
  }
  expect(stateFile.state).toEqual({
    connections: [
      {
        permissions: { allowCalculations: true, allowLibraryRead: false, allowLibraryWrite: false },
      },
    ],
    libraryLockActive: true,
  });
  performFirmUnlock(live, stateFile, { ...CONSENT, account: 'ben@firm.example' });
  expect(events()).toEqual([
    'Firm library unlocked by ann@firm.example',
    'Firm library unlock revoked (was unlocked by ann@firm.example)',
    'Firm library unlocked by ben@firm.example',
  ]);
});

test('without a ledger or a readable state, nothing is unlocked and nothing written', () => {
  const { live, stateFile, events } = openLibrary();
  const { writes } = stateFile;
  stateFile.state = null;
  for (const change of [performFirmUnlock, revokeFirmUnlock]) {
    expect(change(live, stateFile, CONSENT)).toEqual({ ok: false, error: 'STATE_CORRUPT' });
  }
  recomputeLibraryLockActive(live, stateFile);
  expect(events()).toEqual([]);
  live.configureAuditLedger(KEY.with(0, 0));
  expect(performFirmUnlock(live, stateFile, CONSENT)).toMatchObject({
    error: 'LEDGER_UNAVAILABLE',
  });
  expect(revokeFirmUnlock(live, stateFile)).toMatchObject({ error: 'LEDGER_UNAVAILABLE' });
  expect(firmLibraryLockedInMain(live)).toBe(true);
  expect(events()).toBe(false);
  expect(readAuditLogForBackup(live)).toEqual({ ok: false, reason: 'corrupted' });
  expect(stateFile.writes).toBe(writes);
});

test('a damaged consent lets nobody in, and keeps no firm from withdrawing or renewing it', () => {
  const { live, stateFile, file } = openLibrary();
  performFirmUnlock(live, stateFile, CONSENT);
  {
    using db = new DatabaseSync(file);
    db.exec(`UPDATE meta SET value = (SELECT blob FROM audit_log) WHERE key = 'firm_unlock'`);
  }
  expect(firmLibraryLockedInMain(live)).toBe(true);
  expect(revokeFirmUnlock(live, stateFile)).toMatchObject({ ok: true });
  expect(stateFile.state).toMatchObject({
    connections: [{ permissions: { allowLibraryRead: false } }],
  });
  expect(performFirmUnlock(live, stateFile, CONSENT)).toMatchObject({ state: { unlocked: true } });
});

test('a personal library is never locked, and keeps no ledger', () => {
  const { live, stateFile, file } = openLibrary({ isFirm: false });
  recomputeLibraryLockActive(live, stateFile);
  recordLibraryGrant(live, { ...CONNECTION, permissionKey: 'allowLibraryRead' });
  expect(firmLibraryLockedInMain(live)).toBe(false);
  expect(readAuditLogForBackup(live)).toEqual({ ok: true, value: [] });
  expect(stateFile.writes).toBe(0);
  expect(existsSync(file)).toBe(false);
});

const CONNECTION = { connectionId: 'c', connectionLabel: 'Assistant' };

test('events that could not be recorded are counted and told', () => {
  const { live, events, file, log, noteWrite, tellUnrecordedEvents } = openLibrary();
  recordLibraryGrant(live, { ...CONNECTION, permissionKey: 'allowLibraryRead' });
  {
    using db = new DatabaseSync(file);
    db.exec(
      `CREATE TRIGGER full BEFORE INSERT ON audit_log BEGIN SELECT RAISE(ABORT, 'full'); END`,
    );
  }
  recordLibraryGrant(live, { ...CONNECTION, permissionKey: 'allowLibraryRead' });
  recordLibraryRotation(live, { ...CONNECTION, note: 'Manual connection credential rotated' });
  expect(events()).toEqual(['grant']);
  expect(noteWrite).toHaveBeenCalledOnce();
  expect(log.mock.calls.map(([code]) => code)).toEqual([
    'audit-ledger-grant-record-failed',
    'audit-ledger-rotation-record-failed',
  ]);
  expect(tellUnrecordedEvents.mock.calls).toEqual([[1], [2]]);
  expect(getFirmUnlockState(live).unrecordedGovernanceEvents).toBe(2);
});

test('a backup brings a firm’s evidence back once, and never its consent', () => {
  const firm = openLibrary();
  performFirmUnlock(firm.live, firm.stateFile, CONSENT);
  const log = readAuditLogForBackup(firm.live);
  const unlock = readFirmUnlockForBackup(firm.live);
  if (!log.ok || !unlock.ok) throw new Error('The ledger cannot be read');

  const { live, stateFile, events, noteWrite } = openLibrary({ isFirm: false });
  const entries = [...log.value, { eventType: 'invented' }, 'text'];
  const counts = { inserted: 1, duplicates: 0, conflicts: 0, invalid: 2 };
  expect(importAuditLogEntries(live, entries)).toEqual({ ok: true, value: counts });
  expect(importAuditLogEntries(live, entries)).toMatchObject({
    value: { inserted: 0, duplicates: 1 },
  });
  expect(noteWrite).toHaveBeenCalledOnce();
  expect(events()).toEqual(['Firm library unlocked by ann@firm.example']);

  const restored = (record: unknown) => restoreFirmUnlockRecord(live, stateFile, record);
  expect(restored(unlock.value)).toEqual({ ok: true, value: false });
  expect(restored({ ...unlock.value, revoked: true })).toEqual({ ok: true, value: true });
  expect(restored({ ...unlock.value, account: 'x', revoked: true })).toMatchObject({
    value: false,
  });
  expect(getFirmUnlockState(live)).toMatchObject({
    unlocked: false,
    unlockedByAccount: 'ann@firm.example',
  });
  expect(stateFile.state?.libraryLockActive).toBe(true);
});
