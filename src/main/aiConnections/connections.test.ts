import { mkdirSync, mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { mintCredential, verifyCredential } from './connectionCredential.ts';
import {
  grantPermission,
  MANUAL_CONNECTION_ID,
  newConnection,
  persistConnection,
  regenerateManualConnection,
  resetConnectorState,
  revokeConnection,
  rotateConnectionVerifier,
  setConnectorEnabled,
  setPermission,
} from './connections.ts';
import { type ConnectorState, loadConnectorState, writeConnectorState } from './connectorState.ts';

const now = new Date('2026-12-01T10:00:00Z');
const { credential, verifier } = mintCredential('cursor');
const cursor = newConnection({
  id: 'cursor',
  label: 'Cursor',
  credentialVerifier: verifier,
  configWrittenTo: '/home/ann/.cursor/mcp.json',
  now,
});
const unlocked = { isLibraryLocked: () => false };
const locked = { isLibraryLocked: () => true };

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'connections-'));
});

function stored(): ConnectorState {
  const loaded = loadConnectorState(folder);
  if (loaded.kind !== 'valid') throw new Error(`The state is ${loaded.kind}`);
  return loaded.doc;
}

test('a connection is made, renewed and forgotten, and only its newest credential works', () => {
  persistConnection(folder, cursor);
  expect(verifyCredential(stored(), credential).ok).toBe(true);

  const renewed = mintCredential('cursor');
  rotateConnectionVerifier(folder, 'cursor', renewed.verifier, '/other.json');
  expect(verifyCredential(stored(), credential).ok).toBe(false);
  expect(verifyCredential(stored(), renewed.credential)).toMatchObject({
    connection: { credentialRevision: 2, configWrittenTo: '/other.json', label: 'Cursor' },
  });

  expect(revokeConnection(folder, 'cursor')).toEqual({ ok: true });
  expect(verifyCredential(stored(), renewed.credential).ok).toBe(false);
  expect(revokeConnection(folder, 'cursor')).toEqual({ ok: false, error: 'NOT_FOUND' });
});

test.each([
  ['allowActivePlanRead', true, locked, null],
  ['allowLibraryRead', true, unlocked, null],
  ['allowLibraryRead', true, locked, 'FIRM_LOCKED'],
  ['allowLibraryRead', false, locked, null],
  ['allowLibraryWrite', true, unlocked, 'NOT_SETTABLE'],
  ['allowCalculations', false, unlocked, 'NOT_SETTABLE'],
] as const)('%s becomes %s, or is refused', (key, value, lock, error) => {
  const permissions = { ...cursor.permissions, [key]: !value };
  persistConnection(folder, { ...cursor, permissions });
  const answer = setPermission(folder, 'cursor', key, value, lock);
  expect(answer).toEqual(error ? { ok: false, error } : { ok: true });
  expect(stored().connections[0]?.permissions[key]).toBe(error ? !value : value);
});

test('what stays as it is is not written', () => {
  persistConnection(folder, cursor);
  const file = sharedPaths(folder).connectorState;
  const inode = statSync(file).ino;
  setPermission(folder, 'cursor', 'allowLibraryRead', false, unlocked);
  setConnectorEnabled(folder, true);
  expect(statSync(file).ino).toBe(inode);
  grantPermission(folder, 'cursor', 'allowLibraryRead', unlocked);
  expect(statSync(file).ino).not.toBe(inode);
  expect(grantPermission(folder, 'cursor', 'allowLibraryWrite', unlocked)).toEqual({
    ok: false,
    error: 'NOT_GRANTABLE',
  });
});

test('only a reset replaces a damaged state', () => {
  const file = sharedPaths(folder).connectorState;
  mkdirSync(dirname(file));
  writeFileSync(file, '{ "connections": ');
  const corrupt = { ok: false, error: 'STATE_CORRUPT' };
  expect(persistConnection(folder, cursor)).toEqual(corrupt);
  expect(setConnectorEnabled(folder, false)).toEqual(corrupt);
  const writeConfig = () => {
    throw new Error('written');
  };
  expect(regenerateManualConnection(folder, { now, writeConfig })).toEqual(corrupt);
  expect(readFileSync(file, 'utf8')).toBe('{ "connections": ');
  resetConnectorState(folder);
  expect(stored()).toMatchObject({ enabled: false, connections: [] });
});

test('the manual connection gets another credential each time, and keeps what it may do', () => {
  const written: string[] = [];
  const writeConfig = (text: string) => void written.push(text);
  const first = regenerateManualConnection(folder, { now, writeConfig });
  grantPermission(folder, MANUAL_CONNECTION_ID, 'allowLibraryRead', unlocked);
  const state = stored();
  const connections = state.connections.map((one) => ({ ...one, configWrittenTo: '/old.json' }));
  writeConnectorState(folder, { ...state, connections });

  const second = regenerateManualConnection(folder, { now: new Date(), writeConfig });
  if (!first.ok || !second.ok) throw new Error('Refused');
  expect(written).toEqual([first.credential, second.credential]);
  expect(verifyCredential(stored(), first.credential).ok).toBe(false);
  expect(verifyCredential(stored(), second.credential)).toEqual({
    ok: true,
    connection: {
      ...first.record,
      permissions: { ...first.record.permissions, allowLibraryRead: true },
      credentialRevision: 2,
      credentialVerifier: second.record.credentialVerifier,
    },
  });

  const fail = () => {
    throw new Error('No space');
  };
  expect(() => regenerateManualConnection(folder, { now, writeConfig: fail })).toThrow('No space');
  expect(verifyCredential(stored(), second.credential).ok).toBe(true);
});
