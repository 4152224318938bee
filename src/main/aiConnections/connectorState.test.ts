import { mkdirSync, mkdtempSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { mintCredential, verifyCredential } from './connectionCredential.ts';
import {
  type ConnectorState,
  defaultConnectorState,
  loadConnectorState,
  type McpConnection,
  writeConnectorState,
} from './connectorState.ts';

function connection(id: string, change: Partial<McpConnection> = {}): McpConnection {
  return {
    id,
    label: 'Cursor',
    kind: 'issued',
    permissions: {
      allowCalculations: true,
      allowActivePlanRead: false,
      allowLibraryRead: false,
      allowLibraryWrite: false,
    },
    credentialRevision: 1,
    createdAt: '2026-01-01T00:00:00.000Z',
    lastSeenAt: null,
    configWrittenTo: null,
    ...change,
  };
}

test('a state comes back as it was written, with what a later version added', () => {
  const folder = mkdtempSync(join(tmpdir(), 'connector-'));
  expect(loadConnectorState(folder)).toEqual({ kind: 'absent' });
  const doc = { ...defaultConnectorState(), connections: [connection('a')], theme: 'dark' };
  writeConnectorState(folder, doc);
  expect(loadConnectorState(folder)).toEqual({ kind: 'valid', doc });
  if (process.platform !== 'win32') {
    expect(statSync(sharedPaths(folder).connectorState).mode & 0o777).toBe(0o600);
  }
});

test('without the folder of the program’s data nothing is known, not even that there is nothing', () => {
  const folder = join(tmpdir(), 'no-such-folder');
  const why = `connector state profile not found at ${folder}`;
  expect(loadConnectorState(folder)).toEqual({ kind: 'corrupt', why });
});

const state = (change: object) => JSON.stringify({ ...defaultConnectorState(), ...change });

test.each([
  ['  \n', 'connector state file is empty'],
  ['{', 'connector state is not valid JSON'],
  ['null', 'connector state is not an object'],
  ['[]', 'connector state has no schemaVersion'],
  [
    state({ schemaVersion: 2 }),
    'connector state was written by a newer Corvanta Kestrix — restart this AI app so it picks up the updated connector',
  ],
  [state({ enabled: 1 }), 'connector state has no enabled flag'],
  [state({ libraryLockActive: 'no' }), 'connector state has a malformed libraryLockActive flag'],
  [state({ connections: {} }), 'connector state has no connections list'],
  [state({ connections: [null] }), 'connector state has a malformed connection record'],
  [
    state({ connections: [{ ...connection('a'), credentialVerifier: { alg: 'md5' } }, null] }),
    'connector state has a malformed credential verifier',
  ],
])('%s is no state', (text, why) => {
  const folder = mkdtempSync(join(tmpdir(), 'connector-'));
  const path = sharedPaths(folder).connectorState;
  mkdirSync(dirname(path));
  writeFileSync(path, text);
  expect(loadConnectorState(folder)).toEqual({ kind: 'corrupt', why });
});

test('only the newest credential of a connection is believed', () => {
  const { credential, verifier } = mintCredential('a');
  const known = connection('a', { credentialVerifier: verifier });
  const doc: ConnectorState = {
    ...defaultConnectorState(),
    connections: [connection('a'), known, connection('b')],
  };
  expect(credential).toMatch(/^a\.[\w-]{43}$/);
  expect(verifyCredential(doc, credential)).toEqual({ ok: true, connection: known });

  const [, secret] = credential.split('.');
  const others = [
    `b.${secret}`,
    `c.${secret}`,
    `${credential}x`,
    `.${secret}`,
    'a.',
    'a',
    '',
    null,
  ];
  for (const other of others)
    expect(verifyCredential(doc, other), `${other}`).toEqual({ ok: false });

  const renewed = connection('a', { credentialVerifier: mintCredential('a').verifier });
  const { ok } = verifyCredential({ ...doc, connections: [renewed] }, credential);
  expect(ok).toBe(false);
});
