import type { LogCrashEvent } from './log/crashLog.ts';
import type { ActivePlanSupervisor, AiConnectionsService } from './optionalServices.ts';
import { registerTeardown } from './teardown.ts';

/** The keeper of the local service through which AI applications see the open plan; not started yet. */
export function superviseActivePlanHost(
  aiConnections: AiConnectionsService,
  log: LogCrashEvent,
  userDataFolder: string,
): ActivePlanSupervisor {
  const supervisor = aiConnections.createActivePlanSupervisor({
    start: (onRuntimeError) =>
      aiConnections.startActivePlanIpcHost(userDataFolder, {
        onRuntimeError,
        onEndpointWriteFallback: () => log('active-plan-endpoint-rename-fallback'),
      }),
    log,
  });
  registerTeardown('active-plan-bridge', () => supervisor.close());
  aiConnections.setActivePlanSupervisor(supervisor);
  return supervisor;
}
