import { type ReactNode, useState } from 'react';
import type {
  ConnectionChange,
  DoctorReport,
  SettablePermission,
} from '#window-bridge/aiConnectionsApi.ts';
import {
  connectorMutationError,
  type DoctorFinding,
  endedSessionsText,
} from './connectionTexts.ts';
import type { AiConnections, AiConnectionsApi } from './useAiConnections.ts';

export type ConnectionChanges = ReturnType<typeof useConnectionChanges>;

/** Changes AI connections and checks them. Holds the notice and the report that the page shows. */
export function useConnectionChanges(mcp: AiConnectionsApi, connections: AiConnections) {
  const { manual, setManual, bridge, setBridge, refreshConnections, refreshSurroundings } =
    connections;
  const [notice, tell] = useState<ReactNode>(null);
  const [report, setReport] = useState<DoctorReport | null>(null);
  const [isChecking, setChecking] = useState(false);
  const [isGenerating, setGenerating] = useState(false);

  async function change(
    asked: Promise<ConnectionChange>,
    // Permissions have no `success` text, because their switch already shows the change.
    { success, failure }: { readonly success?: string; readonly failure: string },
  ): Promise<void> {
    const changed = await asked.catch(() => null);
    if (changed === null) tell(failure);
    else if (!changed.ok) tell(connectorMutationError(changed.error));
    else if (success !== undefined) tell(success);
    await refreshConnections('full');
  }

  // Whether a finding about the bridge is out of date, because the bridge runs again.
  const isOver = ({ repair }: DoctorFinding) =>
    repair === 'retry-bridge' && bridge?.state === 'running';
  return {
    notice,
    tell,
    report: report && { ...report, findings: report.findings.filter((one) => !isOver(one)) },
    isChecking,
    isGenerating,

    switchAccess(isOn: boolean): Promise<void> {
      setReport(null);
      return change(isOn ? mcp.enable() : mcp.disable(), {
        success: isOn ? TURNED_ON : TURNED_OFF,
        failure:
          'Could not change the AI connector setting — the settings file may be locked or unwritable.',
      });
    },

    allow: (connectionId: string, key: SettablePermission, isAllowed: boolean) =>
      change(mcp.setPermission(connectionId, key, isAllowed), {
        failure:
          'Could not change that permission — the settings file may be locked or unwritable.',
      }),

    async disconnect({ id, label }: { readonly id: string; readonly label: string }) {
      setReport(null);
      await change(mcp.revokeConnection(id), {
        success: `Disconnected ${label}. Its saved credential no longer works; other connections are untouched.`,
        failure: `Could not disconnect ${label} — the settings file may be locked or unwritable.`,
      });
      await refreshSurroundings();
    },

    async endSessions(): Promise<void> {
      setReport(null);
      const ended = await mcp.endSessions().catch(() => null);
      tell(ended ? endedSessionsText(ended) : 'Could not end running connections.');
      await refreshConnections('full');
    },

    async check(): Promise<void> {
      setChecking(true);
      const found = await mcp.runDoctor().catch(() => null);
      setChecking(false);
      if (found) setReport(found);
      else tell('Could not run the connection check — restart Corvanta Kestrix and try again.');
      // Updates the rows of the apps, so that they agree with the report.
      await refreshConnections('full');
    },

    async reset(): Promise<void> {
      const reset = await mcp.resetState().catch(() => null);
      if (reset?.ok) setReport(null);
      tell(reset?.ok ? RESET : 'Could not reset the connection settings.');
      await refreshConnections('full');
      await refreshSurroundings();
    },

    async generate(): Promise<void> {
      setGenerating(true);
      const setup = await mcp.generateManualConnection().catch(() => null);
      setGenerating(false);
      if (!setup) return tell('Could not generate the MCP connection.');
      tell(manual?.hasConnection ? GENERATED_ANEW : GENERATED);
      setManual(setup);
      await refreshConnections('full');
    },

    async retryBridge(): Promise<void> {
      const status = await mcp.retryActivePlanBridge().catch(() => null);
      if (status) setBridge(status.activePlanBridge);
      else tell('Could not restart the AI connection — restart Corvanta Kestrix.');
    },
  };
}

const TURNED_ON = 'AI connector turned on. Each connection uses the permissions you set for it.';
const TURNED_OFF =
  'AI connector turned off. Every connection is refused until you turn it back on; the permissions you set for each are kept underneath.';
const RESET =
  'Connection settings were reset and the AI connector is off. Every connection and permission was forgotten — turn the connector back on and set up your apps again to reconnect.';
const GENERATED =
  'AI connection generated — copy it into Claude Desktop, Cursor, Codex, or your local host now; the credential is shown once.';
const GENERATED_ANEW =
  'New credential generated — copy the config now; it is shown once. The old credential no longer works.';
