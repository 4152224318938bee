import { fileURLToPath } from 'node:url';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/channels.ts';
import { handleTrusted } from './ipc/trusted.ts';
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
import { createPrimaryWindow } from './windows/primaryWindow.ts';
import { getPrimaryWindow } from './windows/registry.ts';

const PAGES_FOLDER = fileURLToPath(new URL('../../dist/pages', import.meta.url));

/** Runs the program with its window, or hands this start over to the one that already runs. */
export async function startDesktop(platform: DesktopPlatform): Promise<void> {
  const { application, appScheme, windows, messages } = platform;
  const isFirst = await application.claimSingleInstance(
    argumentsForOtherProcess(application.startArguments),
  );
  if (!isFirst) {
    application.quit();
    return;
  }

  registerPlannerScheme(appScheme);
  const pendingOpenFile = createPendingOpenFile();
  application.onAllWindowsClosed(() => application.quit());
  application.onSecondStart(async (startArguments) => {
    // It may come while this start is still under way; its plan file must not be lost.
    await application.whenReady();
    const window = getPrimaryWindow() ?? createPrimaryWindow(windows, PLANNER_URL);
    if (window.isMinimized) window.restore();
    window.focus();
    deliverOpenedFile(pendingOpenFile, window, startArguments);
  });

  await application.whenReady();
  installPlannerProtocol(appScheme, PAGES_FOLDER);
  handleTrusted(messages, DESKTOP_CHANNELS.getPendingOpenPlanFile, () => pendingOpenFile.take());
  createPrimaryWindow(windows, PLANNER_URL);
  deliverOpenedFile(pendingOpenFile, null, application.startArguments);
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
