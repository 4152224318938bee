import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, onTestFinished, test } from 'vitest';
import { withEachStatementFailing } from '../library/testing/failingDatabase.ts';
import { legacyCell } from '../library/testing/legacyCell.ts';
import {
  type AuditLedger,
  AuditLedgerDecryptError,
  type NewAuditEvent,
  openAuditLedger,
} from './auditLedger.ts';
import {
  AUDIT_LEDGER_FILENAME,
  AuditLedgerDesktopMigrationRequiredError,
  AuditLedgerKeyMismatchError,
  type AuditLedgerOptions,
} from './auditLedgerOpen.ts';

const KEY = new Uint8Array(32).fill(7);
const OTHER_KEY = new Uint8Array(32).fill(8);
const UNLOCKED = { unlockedAtIso: '2026-01-01', account: 'ann@firm.example', revoked: false };

function ledgerFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'audit-ledger-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Opens a ledger whose events have the same time, and ids that count down: `id-9`, `id-8` … */
function opened(folder: string, options: Partial<AuditLedgerOptions> = {}): AuditLedger {
  let left = 10;
  const ledger = openAuditLedger({
    file: join(folder, AUDIT_LEDGER_FILENAME),
    key: KEY,
    now: () => new Date(0),
    newId: () => `id-${--left}`,
    ...options,
  });
  return ledger;
}

function withLedger<Result>(
  folder: string,
  work: (ledger: AuditLedger) => Result,
  options?: Partial<AuditLedgerOptions>,
): Result {
  const ledger = opened(folder, options);
  try {
    return work(ledger);
  } finally {
    ledger.close();
  }
}

function withDatabase(folder: string, work: (db: DatabaseSync) => void): void {
  using db = new DatabaseSync(join(folder, AUDIT_LEDGER_FILENAME));
  work(db);
}

const access = (name: string): NewAuditEvent => ({
  eventType: 'access',
  connectionId: 'c',
  connectionLabel: 'Assistant',
  toolName: 'load_library_plan',
  householdNames: [name],
});

/** Returns the folder of a ledger with three accesses and the firm's consent. */
function filledFolder(): string {
  const folder = ledgerFolder();
  withLedger(folder, (ledger) => {
    for (const name of ['Lee', 'Kim', 'Ray']) ledger.append(access(name));
    ledger.setUnlockRecord(UNLOCKED);
  });
  return folder;
}

test('lists events as they came and exports them by id, sealed from everybody else', () => {
  const folder = filledFolder();
  withLedger(folder, (ledger) => {
    expect(ledger.list().map(({ householdNames }) => householdNames)).toEqual([
      ['Lee'],
      ['Kim'],
      ['Ray'],
    ]);
    expect([...ledger.exportEntries()].map(({ id }) => id)).toEqual(['id-7', 'id-8', 'id-9']);
    expect(ledger.readEntry('id-9')).toEqual({
      ...access('Lee'),
      id: 'id-9',
      occurredAtIso: '1970-01-01T00:00:00.000Z',
      permissionKey: null,
      note: null,
    });
    for (const name of readdirSync(folder)) {
      expect(readFileSync(join(folder, name), 'latin1')).not.toMatch(/Lee|Assistant|firm\.example/);
      expect(statSync(join(folder, name)).mode & 0o077).toBe(0);
    }
  });
});

type Damage = (cells: { event: Buffer; other: Buffer; unlock: Buffer }) => Uint8Array | string;

test.each<[string, Damage]>([
  ['forged', ({ event }) => event.with(40, (event[40] ?? 0) ^ 1)],
  ['truncated', ({ event }) => event.subarray(0, -1)],
  ['swapped', ({ other }) => other],
  ['taken from elsewhere', ({ unlock }) => unlock],
  ['replaced by a text', () => JSON.stringify(access('Nobody'))],
])('an event that was %s is named, and stops no other', (_how, damage) => {
  const folder = filledFolder();
  withDatabase(folder, (db) => {
    const cell = (sql: string) => Buffer.from(db.prepare(sql).get()?.['cell'] as Uint8Array);
    const damaged = damage({
      event: cell(`SELECT blob AS cell FROM audit_log WHERE id = 'id-8'`),
      other: cell(`SELECT blob AS cell FROM audit_log WHERE id = 'id-9'`),
      unlock: cell(`SELECT value AS cell FROM meta WHERE key = 'firm_unlock'`),
    });
    db.prepare(`UPDATE audit_log SET blob = ? WHERE id = 'id-8'`).run(damaged);
  });
  withLedger(folder, (ledger) => {
    const damaged = ledger.list().filter(({ corrupted }) => corrupted);
    expect(damaged.map(({ id }) => id)).toEqual(['id-8']);
    expect(() => ledger.readEntry('id-8')).toThrow();
    expect(() => [...ledger.exportEntries()]).toThrow(AuditLedgerDecryptError);
    expect(ledger.countEntries()).toBe(3);
  });
});

test('an event that no backup could hold is not taken', () => {
  withLedger(filledFolder(), (ledger) => {
    expect(() => ledger.append(access('x'.repeat(2_000_000)))).toThrow('too large');
    expect(ledger.countEntries()).toBe(3);
  });
});

test('a consent that cannot be proved is none', () => {
  const folder = filledFolder();
  withLedger(folder, (ledger) => {
    ledger.setUnlockRecord({ ...UNLOCKED, revoked: undefined as never });
    expect(ledger.getUnlockRecord()).toEqual({ ...UNLOCKED, revoked: true });
  });
  withDatabase(folder, (db) =>
    db.exec(`UPDATE meta SET value = (SELECT blob FROM audit_log) WHERE key = 'firm_unlock'`),
  );
  withLedger(folder, (ledger) => {
    expect(() => ledger.getUnlockRecord()).toThrow('authentication failed');
    expect(() => ledger.exportUnlockRecord()).toThrow('decrypt_test_failed');
  });
});

test('an import adds what is missing, and changes nothing that is there', () => {
  const folder = filledFolder();
  const records = withLedger(folder, (ledger) => ledger.list());
  withLedger(folder, (ledger) => {
    const [first, ...others] = records.map((record) => ({ ...record, householdNames: ['Forged'] }));
    const twin = { ...others[0], id: 'twin' } as (typeof records)[number];
    expect(ledger.importEntries([first as (typeof records)[number], ...others, twin])).toBe(1);
    expect(ledger.list().map(({ householdNames }) => householdNames[0])).toEqual([
      'Lee',
      'Kim',
      'Ray',
      'Forged',
    ]);
    expect(ledger.importEntry('twin', '2026', access('Again') as never)).toBe(false);
  });
});

test('no two writers leave the same generation', () => {
  const folder = ledgerFolder();
  const [desktop, backend] = [opened(folder), opened(folder, { newId: () => 'backend' })];
  const reader = opened(folder, { readOnly: true });
  const generations = new Set([desktop.getPersistedWriteGeneration()]);
  const writes = [
    () => backend.append(access('Lee')),
    () => desktop.append(access('Kim')),
    () => backend.setUnlockRecord(UNLOCKED),
    () => backend.setUnlockRecord(UNLOCKED),
    () => desktop.append(access('Ray')),
  ];
  expect(reader.getPersistedWriteGeneration()).toBe(1);
  for (const write of writes) {
    write();
    generations.add(desktop.getPersistedWriteGeneration());
    generations.add(reader.getPersistedWriteGeneration());
  }
  expect([...generations]).toEqual([1, 2, 3, 4, 5, 6]);
  for (const ledger of [desktop, backend, reader]) ledger.close();
  expect(withLedger(folder, (ledger) => ledger.getWriteGeneration())).toBe(6);
});

test('a foreign, newer or unfinished ledger is refused by name, and stays as it is', () => {
  const folder = filledFolder();
  const content = () => withLedger(folder, (ledger) => ledger.list());
  const before = content();
  for (const readOnly of [false, true]) {
    expect(() => opened(folder, { key: OTHER_KEY, readOnly })).toThrow(AuditLedgerKeyMismatchError);
  }
  expect(content()).toEqual(before);

  const setVersion = (version: string) =>
    withDatabase(folder, (db) =>
      db.exec(`UPDATE meta SET value = '${version}' WHERE key = 'schema_version'`),
    );
  setVersion('3');
  for (const readOnly of [false, true]) {
    expect(() => opened(folder, { readOnly })).toThrow('newer than supported schema 2');
  }
  setVersion('1');
  expect(() => opened(folder, { readOnly: true })).toThrow(
    AuditLedgerDesktopMigrationRequiredError,
  );
  expect(content()).toEqual(before);
  expect(withLedger(folder, (ledger) => ledger.list(), { readOnly: true })).toEqual(before);
});

/** Turns the ledger of `filledFolder` into version 1, in which no cell is bound to its row. */
function makeLegacy(folder: string): void {
  withDatabase(folder, (db) => {
    db.exec(`DELETE FROM meta WHERE key = 'schema_version'`);
    const setMeta = db.prepare('UPDATE meta SET value = ? WHERE key = ?');
    setMeta.run(legacyCell(KEY, 'corvanta.kestrix.audit-ledger-key.v1'), 'key_check');
    setMeta.run(legacyCell(KEY, JSON.stringify(UNLOCKED)), 'firm_unlock');
    for (const [id, name] of [
      ['id-9', 'Lee'],
      ['id-8', 'Kim'],
      ['id-7', 'Ray'],
    ]) {
      const cell = legacyCell(KEY, JSON.stringify(access(name ?? '')));
      db.prepare('UPDATE audit_log SET blob = ? WHERE id = ?').run(cell, id ?? '');
    }
  });
}

/** Checks the file's integrity, and returns the ledger's events and the firm's consent as text. */
function contentOf(folder: string): string {
  withDatabase(folder, (db) =>
    expect(db.prepare('PRAGMA integrity_check').all()).toEqual([{ integrity_check: 'ok' }]),
  );
  return withLedger(folder, (ledger) => JSON.stringify([ledger.list(), ledger.getUnlockRecord()]));
}

test('a failure or a kill while a ledger is made or upgraded leaves a whole one', () => {
  const old = filledFolder();
  const upgraded = contentOf(old);
  makeLegacy(old);
  expect(() => opened(old, { key: OTHER_KEY })).toThrow(AuditLedgerKeyMismatchError);
  for (const [folder, content] of [
    [ledgerFolder(), '[[],null]'],
    [old, upgraded],
  ] as const) {
    const failures = withEachStatementFailing(
      folder,
      (copy, failing) => failing(() => withLedger(copy, () => {})),
      (copy) => expect(contentOf(copy)).toBe(content),
    );
    expect(failures).toBeGreaterThan(10);
  }
});

test('a failure or a kill never leaves a consent without its event, or half an import', () => {
  const event: NewAuditEvent = { eventType: 'unlock', connectionId: null, connectionLabel: null };
  const lee = { ...access('Lee'), occurredAtIso: '2026' } as never as { id: string };
  const works: readonly ((ledger: AuditLedger) => void)[] = [
    (ledger) => ledger.recordUnlockTransition(UNLOCKED, event),
    (ledger) => ledger.importEntries([{ ...lee, id: 'a' } as never, { ...lee, id: 'b' } as never]),
    (ledger) => ledger.wipeForOffboarding(),
  ];
  for (const work of works) {
    const folder = ledgerFolder();
    withLedger(folder, (ledger) => ledger.append(access('Kim')));
    const states = new Set([contentOf(folder)]);
    const failures = withEachStatementFailing(
      folder,
      (copy, failing) =>
        withLedger(copy, (ledger) => failing(() => work(ledger)), { newId: () => 'new' }),
      (copy) => states.add(contentOf(copy)),
    );
    withLedger(folder, work, { newId: () => 'new' });
    expect(states.size).toBe(2);
    expect(states).toContain(contentOf(folder));
    expect(failures).toBeGreaterThan(5);
  }
});
