import type { Application } from '#platform/application.ts';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { formatDiagnosticStderr } from './log/crashEntry.ts';
import type { AiConnectionsService, OptionalServices } from './optionalServices.ts';
import { startDesktop } from './startup.ts';

/** Starts the program as what it was called for: a headless service for AI applications, or the planner. */
export async function startInRole(
  platform: DesktopPlatform,
  aiConnections: AiConnectionsService | null,
  loadServices: () => Promise<OptionalServices>,
): Promise<void> {
  const { application } = platform;
  if (aiConnections?.isMcpBackendMode()) await runBackend(application, aiConnections);
  else if (aiConnections?.isLegacyMcpMode()) refuseLegacyMode(application);
  else await startDesktop(platform, loadServices);
}

async function runBackend(
  application: Application,
  aiConnections: AiConnectionsService,
): Promise<void> {
  aiConnections.installBackendKeyCustody({
    platform: application.facts.platform,
    isReady: () => application.isReady,
    getUserDataPath: () => application.userDataFolder,
    setUserDataPath: (path) => application.moveUserDataFolder(path),
  });
  try {
    const { runMcpBackend } = await aiConnections.loadMcpBackend();
    await runMcpBackend();
  } catch {
    process.stderr.write(formatDiagnosticStderr('mcp-backend.start-failed'));
    application.exit(1);
  }
}

function refuseLegacyMode(application: Application): void {
  process.stderr.write(formatDiagnosticStderr('mcp-legacy-mode-rejected'));
  process.stderr.write(
    'Open Settings -> Connect your AI, then reconnect this AI app to replace the legacy MCP configuration.\n',
  );
  application.exit(1);
}
