import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { tellPage } from '../windows/tellPage.ts';
import type { PendingOpenFile } from './pendingOpenFile.ts';
import { MAX_PLAN_FILE_CHARS, readPlanFileArg } from './planFileArgument.ts';

/**
 * Keeps the plan file that a command line names until the window takes it, and tells a window that
 * is already open.
 */
export function deliverOpenedFile(
  pendingOpenFile: PendingOpenFile,
  window: AppWindow | null,
  startArguments: readonly string[],
): void {
  const file = readPlanFileArg(startArguments, MAX_PLAN_FILE_CHARS);
  if (!file) return;
  pendingOpenFile.set(file);
  tellPage(window, DESKTOP_CHANNELS.onOpenPlanFileRequest, file);
}
