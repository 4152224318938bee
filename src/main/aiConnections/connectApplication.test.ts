/*
 * Exercises connecting and repairing an AI application against settings files and a connector
 * state on disk. Each test gets its own setup from `firmOfAiUsers`, previews or performs a change,
 * then reads the written entry back and checks its credential against the state. Settings and
 * state thus have to agree: an entry counts as working only while its credential verifies.
 */
import { mkdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { expect, test } from 'vitest';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { performClientConnect, previewClientConnect } from './connectApplication.ts';
import { verifyCredential } from './connectionCredential.ts';
import { revokeConnection } from './connections.ts';
import { performClientRepair, previewClientRepair } from './repairConnection.ts';
import { entryIn, firmOfAiUsers } from './testing/firmOfAiUsers.ts';

const CREDENTIAL = 'ZQ_MCP_CREDENTIAL';

test('an application is connected, and can calculate from then on', () => {
  const { context, state, cursorFile, connect } = firmOfAiUsers();
  const preview = previewClientConnect(context, 'cursor');
  expect(preview).toMatchObject({ targetPath: cursorFile, action: 'create', fingerprint: null });
  expect(preview.ok && preview.maskedAfterText).toContain(`"${CREDENTIAL}": "••••••••"`);

  expect(connect('cursor')).toMatchObject({ status: 'connected', backupPath: null });
  const entry = entryIn(cursorFile);
  expect(entry).toMatchObject({
    command: process.execPath,
    args: [expect.stringMatching(/mcp-host$/)],
  });
  expect(verifyCredential(state(), entry.env[CREDENTIAL])).toMatchObject({
    connection: {
      label: 'Cursor',
      configWrittenTo: cursorFile,
      permissions: { allowCalculations: true, allowLibraryRead: false },
    },
  });
});

test('an entry is replaced once its connection is gone, and not before', () => {
  const { context, state, cursorFile, connect } = firmOfAiUsers();
  const { connectionId } = connect('cursor');
  // As long as the credential in the entry verifies, a second connect is refused, so the working
  // connection is not overwritten.
  const exists = { ok: false, reason: 'entry-exists' };
  expect(previewClientConnect(context, 'cursor')).toEqual(exists);
  expect(revokeConnection(context.userDataFolder, connectionId).ok).toBe(true);
  // Revoking leaves the entry in the file, but its credential no longer verifies. The preview
  // therefore offers `replace-entry`, not `create` as for a missing file.
  expect(previewClientConnect(context, 'cursor')).toMatchObject({ action: 'replace-entry' });
  connect('cursor');
  expect(verifyCredential(state(), entryIn(cursorFile).env[CREDENTIAL]).ok).toBe(true);
});

test('nothing is written unless the person agreed, and the connection can be kept', () => {
  const { context, cursorFile } = firmOfAiUsers();
  // A null fingerprint is what the preview reports when the settings file does not exist yet, as
  // in the first test.
  const connect = (clientId: string, attested = true) =>
    performClientConnect(context, clientId, { attested, expectedFingerprint: null });
  expect(connect('codex')).toEqual({ ok: false, reason: 'manual-only' });
  expect(connect('cursor', false)).toEqual({ ok: false, reason: 'not-attested' });
  mkdirSync(sharedPaths(context.userDataFolder).folder);
  // A lone brace is not valid JSON, so the state cannot be loaded for a change. The refusal has to
  // come before the settings are written, which the last line checks.
  writeFileSync(sharedPaths(context.userDataFolder).connectorState, '{');
  expect(connect('cursor')).toEqual({ ok: false, reason: 'state-corrupt' });
  expect(entryIn(cursorFile)).toBeUndefined();
});

test('of several settings files, the one that the application changed last is written', () => {
  const { claudeFile, otherClaudeFile, connect } = firmOfAiUsers();
  mkdirSync(dirname(otherClaudeFile), { recursive: true });
  for (const file of [claudeFile, otherClaudeFile]) writeFileSync(file, '{}');
  // Sets the modification time to one second after the epoch. The loop wrote this file last, so
  // without this step it could count as the newer one.
  utimesSync(otherClaudeFile, 1, 1);
  expect(connect('claude-desktop')).toMatchObject({
    targetPath: claudeFile,
    status: 'written-divergent',
  });
  expect(readFileSync(otherClaudeFile, 'utf8')).toBe('{}');
});

test('a repair puts back the entry with a new credential, and the firm can see that', async () => {
  const { context, state, events, cursorFile, connect } = firmOfAiUsers();
  const { connectionId } = connect('cursor');
  const old = entryIn(cursorFile).env[CREDENTIAL];
  expect(previewClientRepair(context, connectionId)).toMatchObject({ alreadyConnected: true });
  writeFileSync(cursorFile, '{"mcpServers": {}}');
  const preview = previewClientRepair(context, connectionId);
  expect(preview).toMatchObject({ alreadyConnected: false, action: 'add-entry' });

  // Taken from the preview made after the entry was removed, so that it describes the file which
  // the repair will find.
  const expectedFingerprint = preview.ok ? preview.fingerprint : null;
  const repair = (attested: boolean) =>
    performClientRepair(context, connectionId, { attested, expectedFingerprint });
  expect(await repair(false)).toEqual({ ok: false, reason: 'not-attested' });
  expect(await repair(true)).toMatchObject({ ok: true, connectionId, status: 'connected' });
  // The connection keeps its id, but its stored verifier now belongs to the new secret, so the old
  // credential fails.
  expect(verifyCredential(state(), old).ok).toBe(false);
  expect(verifyCredential(state(), entryIn(cursorFile).env[CREDENTIAL])).toMatchObject({
    connection: { id: connectionId, credentialRevision: 2 },
  });
  // The exact list also shows that neither the first connect nor the refused repair recorded an
  // event.
  expect(events()).toEqual([['rotation', 'Cursor', 'Connection credential rotated (repair)']]);
  expect(previewClientRepair(context, 'gone')).toEqual({ ok: false, reason: 'connection-missing' });
});
