import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { tellPage } from './ipc/tellPage.ts';
import type { OptionalServices } from './optionalServices.ts';
import { createPendingOpenFile, type PendingOpenFile } from './pendingOpenFile.ts';
import {
  argumentsForOtherProcess,
  MAX_PLAN_FILE_CHARS,
  readPlanFileArg,
} from './planFileArgument.ts';
import { registerPlannerScheme } from './planner-serving/appProtocol.ts';
import { startProbeLog } from './probeLog.ts';
import { createRecoveryDialogs } from './windows/recoveryDialogs.ts';
import { getPrimaryWindow } from './windows/registry.ts';
import { createRendererRecovery } from './windows/rendererRecovery.ts';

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

  const startWindow = async () => {
    // The browser takes as long to start as the rest of the program to load.
    const loading = [application.whenReady(), import('./startServices.ts')] as const;
    const [, { startServices }] = await Promise.all(loading);
    const createWindow = startServices(platform, services, recovery, pendingOpenFile);
    createWindow();
    deliverOpenedFile(pendingOpenFile, null, application.startArguments);
    return createWindow;
  };
  const started = startWindow();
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

/** Keeps the plan file of a command line for the window, and tells a window that is already there. */
function deliverOpenedFile(
  pendingOpenFile: PendingOpenFile,
  window: AppWindow | null,
  startArguments: readonly string[],
): void {
  const file = readPlanFileArg(startArguments, MAX_PLAN_FILE_CHARS);
  if (!file) return;
  pendingOpenFile.set(file);
  tellPage(window, DESKTOP_CHANNELS.onOpenPlanFileRequest, file);
}
