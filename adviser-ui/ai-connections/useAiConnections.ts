import { useEffect, useEffectEvent, useState } from 'react';
import type {
  AiClient,
  AiConnectionsStatus,
  ConnectionsView,
  FirmUnlockState,
  ManualSetup,
} from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useLibraryUpdated } from '../library/libraryUpdated.ts';

export type AiConnectionsApi = DesktopApi['mcp'];
export type AiConnections = ReturnType<typeof useAiConnections>;

/** How often the page reads which apps have running sessions. */
const SESSIONS_REFRESH_MS = 18_000;
const BRIDGE_POLL_MS = 2_000;

/**
 * Reads the AI apps on this computer, their connections and their permissions. Each value is null
 * until it is read.
 */
export function useAiConnections(mcp: AiConnectionsApi) {
  const [view, setView] = useState<ConnectionsView | null>(null);
  const [apps, setApps] = useState<readonly AiClient[] | null>(null);
  const [unlock, setUnlock] = useState<FirmUnlockState | null>(null);
  const [manual, setManual] = useState<ManualSetup | null>(null);
  /** State of the bridge through which apps see the plan that is open in the window. */
  const [bridge, setBridge] = useState<AiConnectionsStatus['activePlanBridge'] | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);

  /**
   * The mode `sessions` does not read the apps' settings, so connections keep the `health` of the
   * last full refresh.
   */
  async function refreshConnections(mode: 'full' | 'sessions'): Promise<void> {
    const isQuick = mode === 'sessions';
    const next = await mcp.listConnections({ skipDiagnosis: isQuick }).catch(() => null);
    if (!next) return;
    setView((before) => (isQuick && before ? mergeConnectionHealth(next, before) : next));
  }

  async function refreshUnlock(): Promise<void> {
    const state = await mcp.getUnlockState().catch(() => null);
    if (state) setUnlock(state);
  }

  async function refreshSurroundings(): Promise<void> {
    try {
      const [status, found] = await Promise.all([mcp.getStatus(), mcp.detectClients()]);
      setBridge(status.activePlanBridge);
      setApps(found);
      setUnreadable(false);
    } catch {
      return setUnreadable(true);
    }
    const setup = await mcp.ensureClientConfig().catch(() => null);
    // `ensureClientConfig` does not return the credential. So a setup that still shows its
    // credential stays on the page, until its connection is gone or cannot be read.
    setManual((shown) => (shown?.credential && setup?.hasConnection ? shown : setup));
  }

  const readAll = useEffectEvent(() => {
    refreshConnections('full');
    refreshUnlock();
    refreshSurroundings();
  });
  const readSessions = useEffectEvent(() => refreshConnections('sessions'));
  useEffect(() => {
    readAll();
    const timer = setInterval(() => readSessions(), SESSIONS_REFRESH_MS);
    return () => clearInterval(timer);
  }, []);

  // Reads the permissions again, because restoring a complete backup takes the apps' access to the
  // library away.
  useLibraryUpdated(async () => {
    await refreshConnections('full');
    await refreshUnlock();
  });

  useEffect(() => {
    if (bridge?.state !== 'starting') return;
    const timer = setTimeout(() => {
      mcp.getStatus().then(
        (status) => setBridge(status.activePlanBridge),
        () => {
          // Polling ends if the state cannot be read. Any later `setBridge` can start it again.
        },
      );
    }, BRIDGE_POLL_MS);
    return () => clearTimeout(timer);
  }, [mcp, bridge]);

  return {
    view,
    apps,
    unlock,
    setUnlock,
    manual,
    setManual,
    bridge,
    setBridge,
    isUnreadable,
    refreshConnections,
    refreshUnlock,
    refreshSurroundings,
  };
}

/**
 * Copies the `health` of each connection from `before`. A connection that is new in `next` has
 * null.
 */
function mergeConnectionHealth(next: ConnectionsView, before: ConnectionsView): ConnectionsView {
  const known = new Map(before.connections.map(({ id, health }) => [id, health]));
  const connections = next.connections.map((connection) => ({
    ...connection,
    health: known.get(connection.id) ?? null,
  }));
  return { ...next, connections };
}
