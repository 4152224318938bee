import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { formatDiagnosticStderr } from './log/crashEntry.ts';
import type { OptionalServices } from './optionalServices.ts';
import { BACKEND_ARGUMENT } from './processes/backendRole.ts';
import { startDesktop } from './startup.ts';

/** The argument in the settings of AI applications that an earlier version connected. */
const LEGACY_ARGUMENT = '--mcp';

/**
 * Starts the program in the role that its arguments name: as the backend for AI applications, or as
 * the planner. With `LEGACY_ARGUMENT`, ends the program.
 */
export async function startInRole(
  platform: DesktopPlatform,
  loadServices: () => Promise<OptionalServices>,
): Promise<void> {
  const { startArguments } = platform.application;
  if (startArguments.includes(BACKEND_ARGUMENT)) await runBackend(platform);
  else if (startArguments.includes(LEGACY_ARGUMENT)) refuseLegacyMode(platform);
  else await startDesktop(platform, loadServices);
}

async function runBackend({ application }: DesktopPlatform): Promise<void> {
  try {
    // Loaded here, because the planner does not need this module.
    const { runMcpBackend } = await import('./aiBackend/runMcpBackend.ts');
    await runMcpBackend(application);
  } catch {
    process.stderr.write(formatDiagnosticStderr('mcp-backend.start-failed'));
    application.exit(1);
  }
}

function refuseLegacyMode({ application }: DesktopPlatform): void {
  process.stderr.write(formatDiagnosticStderr('mcp-legacy-mode-rejected'));
  process.stderr.write(
    'Open Settings -> Connect your AI, then reconnect this AI app to replace the legacy MCP configuration.\n',
  );
  application.exit(1);
}
