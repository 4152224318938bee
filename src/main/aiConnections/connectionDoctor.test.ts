/*
 * Checks the doctor's findings together with the connection view, since both rest on the same
 * diagnosis. The tests first make a working connection, then damage one file or setting and look
 * at which code appears. Further tests cover the order of findings, where sessions are shown,
 * connections set up by hand, and the firm's agreement to library access. Session, endpoint and
 * state files are written directly, in place of running processes.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { performFirmUnlock } from '../auditLedger/firmUnlock.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { listConnectionDetails, setConnectionPermission } from './connectionDetails.ts';
import { runConnectorDoctor } from './connectionDoctor.ts';
import { revokeConnection, setConnectorEnabled } from './connections.ts';
import { generateManualConnection, getMcpStatus, manualSetup } from './manualConnection.ts';
import { entryIn, firmOfAiUsers } from './testing/firmOfAiUsers.ts';

type Firm = ReturnType<typeof firmOfAiUsers>;

/**
 * Passes the present entry to `change`, which modifies it in place, then rewrites the settings
 * file with that entry alone.
 */
const withEntry = ({ claudeFile }: Firm, change: (entry: ReturnType<typeof entryIn>) => void) => {
  const entry = entryIn(claudeFile);
  change(entry);
  writeFileSync(claudeFile, JSON.stringify({ mcpServers: { corvanta: entry } }));
};

// Each row names the expected code and the damage done after connecting. The first row does no
// damage: the settings are healthy, but no session is running. `[]` is valid JSON that holds no
// entry, whereas `{,` cannot be parsed.
test.each<[string, (firm: Firm) => void]>([
  ['connection-idle', () => {}],
  ['config-missing', ({ claudeFile }) => rmSync(claudeFile)],
  ['config-unreadable', ({ claudeFile }) => writeFileSync(claudeFile, '{,')],
  ['entry-missing', ({ claudeFile }) => writeFileSync(claudeFile, '[]')],
  [
    'credential-stale',
    (firm) =>
      withEntry(firm, (entry) => {
        // The digest covers the secret as text, so one extra character is enough to make
        // verification fail.
        entry.env.ZQ_MCP_CREDENTIAL += '0';
        // The launch is wrong now too. Expecting `credential-stale` alone shows that the
        // credential is checked before the launch.
        entry.command = 'elsewhere';
      }),
  ],
  ['path-drift', (firm) => withEntry(firm, (entry) => entry.args.push('--old'))],
  [
    'divergent-copy',
    ({ otherClaudeFile }) => {
      mkdirSync(dirname(otherClaudeFile), { recursive: true });
      // The second file need not be readable to count as divergent; it is enough that it exists
      // without a usable entry.
      writeFileSync(otherClaudeFile, 'unreadable');
    },
  ],
])('%s is found', async (code, damage) => {
  const firm = firmOfAiUsers();
  const { connectionId } = firm.connect('claude-desktop');
  damage(firm);
  const { findings } = await runConnectorDoctor(firm.context);
  // An array pattern must match in length, so this also proves that there is no second finding.
  expect(findings).toMatchObject([
    { code, connectionId, message: expect.stringContaining('Claude Desktop') },
  ]);
  // `connection-idle` exists only in the doctor's report. The view calls the same connection
  // `healthy`, because its diagnosis does not look at sessions.
  const health = code === 'connection-idle' ? 'healthy' : code;
  const view = listConnectionDetails(firm.context, { skipDiagnosis: false });
  expect(view.connections).toMatchObject([{ health, rotation: 'config' }]);
});

test('what is wrong beside the connections is told in its order', async () => {
  const { context, connect } = firmOfAiUsers();
  const { connectionId } = connect('cursor');
  const { sessions, backendEndpoint, connectorState } = sharedPaths(context.userDataFolder);
  mkdirSync(sessions);
  // The session carries the id of the connection, which therefore does not count as idle. Its
  // version differs from the program's, which yields `version-mismatch`.
  const session = { instanceId: 'a', connectionId, mcpVersion: '0.0.1' };
  writeFileSync(join(sessions, 'a.json'), JSON.stringify(session));
  writeFileSync(backendEndpoint, '{}');
  setConnectorEnabled(context.userDataFolder, false);
  const failed = {
    ...context,
    // Overrides only the bridge status; the rest of the context stays as it was set up.
    activePlanBridgeStatus: () => ({ state: 'failed', attempts: 9 }) as const,
  };
  const codes = async () => (await runConnectorDoctor(failed)).findings.map(({ code }) => code);
  const others = ['gui-bridge-failed', 'version-mismatch', 'backend-endpoint-stale'];
  expect(await codes()).toEqual(['master-switch-off', ...others]);
  // With a damaged state, neither the switch nor the connections can be judged, so one finding
  // replaces them. The others do not depend on the state and remain.
  writeFileSync(connectorState, '{');
  expect(await codes()).toEqual(['connector-state-corrupt', ...others]);
});

test('sessions stand in the row of their connection, or show that it is gone', () => {
  const { context, connect } = firmOfAiUsers();
  const { connectionId } = connect('cursor');
  const { sessions } = sharedPaths(context.userDataFolder);
  mkdirSync(sessions);
  const session = { instanceId: 'a', connectionId, clientName: 'Cursor' };
  writeFileSync(join(sessions, 'a.json'), JSON.stringify(session));
  const view = () => listConnectionDetails(context, { skipDiagnosis: true });
  const row = { instanceId: 'a', clientName: 'Cursor', connected: true };
  expect(view().connections).toMatchObject([{ health: null, sessions: [row] }]);
  // The session file stays where it is. Only the connection is gone, so the same row moves to
  // `orphanSessions`.
  revokeConnection(context.userDataFolder, connectionId);
  expect(view()).toMatchObject({ stateStatus: 'ok', connections: [], orphanSessions: [row] });
});

test('a connection that is set up by hand gets a new credential each time', async () => {
  const { context, events } = firmOfAiUsers();
  const { manualConfig } = sharedPaths(context.userDataFolder);
  expect(manualSetup(context)).toMatchObject({ hasConnection: false, configPath: manualConfig });
  // `manualSetup` names the path before anything is generated, but the status reports it only once
  // a connection exists.
  expect(getMcpStatus(context).configPath).toBeNull();
  const first = await generateManualConnection(context);
  const second = await generateManualConnection(context);
  expect(second.credential).not.toBe(first.credential);
  expect(entryIn(manualConfig).env.ZQ_MCP_CREDENTIAL).toBe(second.credential);
  expect(second.codexToml).toContain(`ZQ_MCP_CREDENTIAL = "${second.credential}"`);
  // The setup information can be fetched again at any time, so it must not give away the
  // credential, which is returned only when generated.
  expect(JSON.stringify(manualSetup(context))).not.toContain(second.credential);
  expect(manualSetup(context).hasConnection).toBe(true);
  expect(getMcpStatus(context).configPath).toBe(manualConfig);
  // No settings file is recorded for this connection, so there is nothing to diagnose, and a new
  // credential comes from generating it again.
  expect(listConnectionDetails(context, { skipDiagnosis: false }).connections).toMatchObject([
    { health: null, rotation: 'regenerate' },
  ]);
  const rotated = ['rotation', 'Manual connection', 'Manual connection credential rotated'];
  // The first generation is recorded as a rotation as well, so two calls give two equal events.
  expect(events()).toEqual([rotated, rotated]);
});

test('an application may read the library once the firm has agreed, and each grant is recorded', async () => {
  const { context, ledger, events, connect } = firmOfAiUsers();
  const { connectionId } = connect('cursor');
  const allow = () => setConnectionPermission(context, connectionId, 'allowLibraryRead', true);
  expect(await allow()).toEqual({ ok: false, error: 'FIRM_LOCKED' });
  const stateFile = { load: () => ({ connections: [] }), write: () => {} };
  performFirmUnlock(ledger, stateFile, { attested: true, account: 'Ann' });
  expect(await allow()).toEqual({ ok: true });
  expect(await allow()).toEqual({ ok: true });
  const granted = ['grant', 'Cursor', null];
  // Skips the event that the unlock itself recorded. The refused attempt before it left none.
  expect(events().slice(1)).toEqual([granted, granted]);
});
