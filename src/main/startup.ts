import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { inspect } from 'node:util';
import type { Application } from '#platform/application.ts';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/channels.ts';
import type { PowerState } from '#window-bridge/desktopApi.ts';
import { superviseActivePlanHost } from './activePlanHost.ts';
import { registerDesktopBridge } from './ipc/desktopBridge.ts';
import { registerInactivityLock } from './lock/inactivityLock.ts';
import { createCrashLogger, type LogCrashEvent } from './log/crashLog.ts';
import type { OptionalServices } from './optionalServices.ts';
import { createPendingOpenFile, type PendingOpenFile } from './pendingOpenFile.ts';
import {
  argumentsForOtherProcess,
  MAX_PLAN_FILE_CHARS,
  readPlanFileArg,
} from './planFileArgument.ts';
import {
  installPlannerProtocol,
  PLANNER_URL,
  registerPlannerScheme,
} from './planner-serving/appProtocol.ts';
import { registerPresentationWindow } from './presentation/presentationWindow.ts';
import { startProbeLog } from './probeLog.ts';
import { holdQuitForDrains } from './quitDrain.ts';
import { startIntegrations } from './startIntegrations.ts';
import { runTeardown } from './teardown.ts';
import { registerUpdates } from './updates/register.ts';
import { createPrimaryWindow } from './windows/primaryWindow.ts';
import { createRecoveryDialogs } from './windows/recoveryDialogs.ts';
import { getPrimaryWindow } from './windows/registry.ts';
import { createRendererRecovery, type RendererRecovery } from './windows/rendererRecovery.ts';

const PAGES_FOLDER = fileURLToPath(new URL('../../dist/pages', import.meta.url));

/** Runs the program with its window, or hands this start over to the one that already runs. */
export async function startDesktop(
  platform: DesktopPlatform,
  services: OptionalServices,
): Promise<void> {
  const { application } = platform;
  const probe = startProbeLog(application);
  const isFirst = await application.claimSingleInstance(
    argumentsForOtherProcess(application.startArguments),
  );
  if (!isFirst) {
    probe('probe.single-instance-lock-refused');
    application.quit();
    return;
  }

  registerPlannerScheme(platform.appScheme);
  const pendingOpenFile = createPendingOpenFile();
  const recovery = createRendererRecovery({
    ...createRecoveryDialogs(platform.dialogs),
    now: () => Date.now(),
    reload: () => getPrimaryWindow()?.reload(),
    quit: () => application.quit(),
  });
  application.onAllWindowsClosed(() => application.quit());

  const started = startServices(platform, services, recovery, pendingOpenFile).then(
    (createWindow) => {
      createWindow();
      deliverOpenedFile(pendingOpenFile, null, application.startArguments);
      return createWindow;
    },
  );
  // Another start may come while this one is still under way; its plan file must not be lost.
  application.onSecondStart(async (startArguments) => {
    const createWindow = await started;
    const window = getPrimaryWindow() ?? createWindow();
    if (window.isMinimized) window.restore();
    window.focus();
    deliverOpenedFile(pendingOpenFile, window, startArguments);
  });
  application.onActivate(async () => {
    const createWindow = await started;
    if (!getPrimaryWindow()) createWindow();
  });
  await started;
}

/**
 * Brings up what the window needs and answers with the way to create it. The order matters: later
 * steps take what earlier ones made, and every failure finds the log open.
 */
async function startServices(
  platform: DesktopPlatform,
  { keyProtection, library, integrations, aiConnections }: OptionalServices,
  recovery: RendererRecovery,
  pendingOpenFile: PendingOpenFile,
): Promise<() => AppWindow> {
  const { application, appScheme, power } = platform;
  await application.whenReady();
  const { userDataFolder } = application;
  const logger = createCrashLogger(join(userDataFolder, 'logs'));
  const { log } = logger;
  application.onAboutToQuit(() => runTeardown(log));
  application.onExiting(() => runTeardown(log));
  logProcessErrors(application, log);
  application.onQuitRequested(() => recovery.quitting());
  followLosses(application, log, recovery);

  await keyProtection?.resolveOsKeyProtection((probe) => log('os-key-protection-probe', probe));
  installPlannerProtocol(appScheme, PAGES_FOLDER);
  registerDesktopBridge(platform, pendingOpenFile, aiConnections);
  // The library opens while the window does: its own handlers wait for it.
  library?.registerLibraryBridge(logger);
  if (integrations) {
    const whenIdle = startIntegrations(integrations, library, logger, userDataFolder);
    holdQuitForDrains(application, [whenIdle]);
  }
  const tellPowerState = (state: PowerState) =>
    getPrimaryWindow()?.send(DESKTOP_CHANNELS.powerState, state);
  power.onSuspend(() => tellPowerState('suspend'));
  power.onResume(() => tellPowerState('resume'));
  const inactivityLock = registerInactivityLock(platform);
  const presentation = registerPresentationWindow(platform, {
    appUrl: PLANNER_URL,
    inactivityLock,
  });
  registerUpdates(platform, log, keyProtection);
  if (aiConnections) superviseActivePlanHost(aiConnections, log, userDataFolder).start();
  return () =>
    createPrimaryWindow(platform, { appUrl: PLANNER_URL, recovery, inactivityLock, presentation });
}

function logProcessErrors(application: Application, log: LogCrashEvent): void {
  // The log may not hold what an error says; whoever runs the program from its sources needs it.
  const tellDeveloper = (error: unknown) => {
    if (!application.facts.packaged) process.stderr.write(`${inspect(error)}\n`);
  };
  // Whoever read it may have gone, and a line that nobody reads is no reason to end.
  process.stderr.on('error', () => {});
  process.on('uncaughtException', (error) => {
    log('uncaught-exception');
    tellDeveloper(error);
    application.exit(1);
  });
  process.on('unhandledRejection', (error) => {
    log('unhandled-rejection');
    tellDeveloper(error);
  });
}

function followLosses(
  application: Application,
  log: LogCrashEvent,
  recovery: RendererRecovery,
): void {
  application.onPageGone(({ window, reason, exitCode }) => {
    log('render-process-gone', { reason, exitCode });
    if (window === getPrimaryWindow() && !window.isDestroyed)
      recovery.rendererGone(reason, exitCode);
  });
  application.onChildGone(({ type, reason, exitCode }) =>
    log('child-process-gone', { type, reason, exitCode }),
  );
}

/** Keeps the plan file of a command line for the window, and tells a window that is already there. */
function deliverOpenedFile(
  pendingOpenFile: PendingOpenFile,
  window: AppWindow | null,
  startArguments: readonly string[],
): void {
  const file = readPlanFileArg(startArguments, MAX_PLAN_FILE_CHARS);
  if (!file) return;
  pendingOpenFile.set(file);
  window?.send(DESKTOP_CHANNELS.openPlanFileRequest, file);
}
