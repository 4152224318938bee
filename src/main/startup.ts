import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { OptionalServices } from './optionalServices.ts';
import { createPendingOpenFile } from './planFiles/pendingOpenFile.ts';
import { argumentsForOtherProcess } from './planFiles/planFileArgument.ts';
import { registerPlannerScheme } from './planner-serving/appProtocol.ts';
import { startProbeLog } from './probeLog.ts';
import { createRecoveryDialogs } from './windows/recoveryDialogs.ts';
import { getPrimaryWindow } from './windows/registry.ts';
import { createRendererRecovery } from './windows/rendererRecovery.ts';

/** Runs the program with its window, or hands this start over to the one that already runs. */
export async function startDesktop(
  platform: DesktopPlatform,
  loadServices: () => Promise<OptionalServices>,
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
    // The browser comes first, so that it starts while the program loads the rest.
    const [, services, { startServices }, { deliverOpenedFile }] = await Promise.all([
      application.whenReady(),
      loadServices(),
      import('./startServices.ts'),
      import('./planFiles/deliverOpenedFile.ts'),
      // Where the program runs from its sources, builds the pages if their sources have changed.
      application.facts.packaged || import('../../setup.mjs'),
    ]);
    const createWindow = startServices(platform, services, recovery, pendingOpenFile);
    const deliver = (window: AppWindow | null, startArguments: readonly string[]) =>
      deliverOpenedFile(pendingOpenFile, window, startArguments);
    createWindow();
    deliver(null, application.startArguments);
    return { createWindow, deliver };
  };
  const started = startWindow();
  // Another start may come while this one is still under way; its plan file must not be lost.
  application.onSecondStart(async (startArguments) => {
    const { createWindow, deliver } = await started;
    const window = getPrimaryWindow() ?? createWindow();
    if (window.isMinimized) window.restore();
    window.focus();
    deliver(window, startArguments);
  });
  application.onActivate(async () => {
    const { createWindow } = await started;
    if (!getPrimaryWindow()) createWindow();
  });
  await started;
}
