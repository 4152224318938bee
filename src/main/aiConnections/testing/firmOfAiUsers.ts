import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import type { AiConnectionsStatus } from '#window-bridge/aiConnectionsApi.ts';
import { listAuditLedger } from '../../auditLedger/governanceEvents.ts';
import { ADVISERS_FILENAME } from '../../auditLedger/libraryKind.ts';
import { createLiveLedger } from '../../auditLedger/liveLedger.ts';
import { performClientConnect, previewClientConnect } from '../connectApplication.ts';
import { loadConnectorState } from '../connectorState.ts';

/**
 * The home of somebody in a firm who has Claude Desktop and Cursor, and has started neither yet.
 */
export function firmOfAiUsers() {
  const home = mkdtempSync(join(tmpdir(), 'ai-users-'));
  const variables = { HOME: home, XDG_CONFIG_HOME: '', APPDATA: join(home, 'windows') };
  for (const [name, value] of Object.entries(variables)) vi.stubEnv(name, value);
  const claudeFile = join(home, '.config/Claude/claude_desktop_config.json');
  const otherClaudeFile = join(home, 'windows/Claude/claude_desktop_config.json');
  const cursorFile = join(home, '.cursor/mcp.json');
  for (const file of [claudeFile, cursorFile]) mkdirSync(dirname(file), { recursive: true });

  const userDataFolder = join(home, 'planner');
  mkdirSync(userDataFolder);
  writeFileSync(join(userDataFolder, ADVISERS_FILENAME), '');
  const neighbours = { log: () => {}, noteWrite: () => {}, tellUnrecordedEvents: () => {} };
  const ledger = createLiveLedger({ userDataFolder, ...neighbours });
  ledger.configureAuditLedger(new Uint8Array(32).fill(7));
  onTestFinished(() => {
    ledger.configureAuditLedger(null);
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });

  const context = {
    userDataFolder,
    startedLedger: async () => ledger,
    activePlanBridgeStatus: (): AiConnectionsStatus['activePlanBridge'] => ({
      state: 'running',
      attempts: 1,
    }),
  };
  return {
    context,
    ledger,
    claudeFile,
    otherClaudeFile,
    cursorFile,
    state() {
      const state = loadConnectorState(userDataFolder);
      if (state.kind !== 'valid') throw new Error(`The state is ${state.kind}`);
      return state.doc;
    },
    events() {
      const listed = listAuditLedger(ledger);
      return listed.ok
        ? listed.entries.map(({ eventType, connectionLabel, note }) => [
            eventType,
            connectionLabel,
            note,
          ])
        : [];
    },
    /** Connects an application as a user does who sees the preview and agrees. */
    connect(clientId: string) {
      const preview = previewClientConnect(context, clientId);
      if (!preview.ok) throw new Error(preview.reason);
      const consent = { attested: true, expectedFingerprint: preview.fingerprint };
      const connected = performClientConnect(context, clientId, consent);
      if (!connected.ok) throw new Error(connected.reason);
      return connected;
    },
  };
}

/** The program's entry in a settings file, as the AI application reads it. */
export function entryIn(file: string) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).mcpServers?.corvanta : undefined;
}
