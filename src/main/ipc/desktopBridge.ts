/*
 * Wires the channels of the desktop to the functions that do the work, and gives these the window,
 * the dialogs and the shared objects they need. The list of recent files and the clipboard
 * controller are created once per registration and live as long as the handlers that use them. The
 * controller is also tied to the end of the program, in one way for a quit that can wait and in
 * another for an exit that cannot.
 */
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import {
  createSensitiveClipboardClearController,
  holdQuitForSensitiveClipboard,
  SENSITIVE_CLIPBOARD_CLEAR_MS,
} from '../guards/sensitiveClipboard.ts';
import type { PendingOpenFile } from '../planFiles/pendingOpenFile.ts';
import { openPlanFile, openRecentPlanFile, savePlanFile } from '../planFiles/planFiles.ts';
import { loadRecentFiles } from '../planFiles/recentFiles.ts';
import { registerTeardown } from '../teardown.ts';
import {
  type AiConnectionOperations,
  registerAiConnectionHandlers,
} from './aiConnectionHandlers.ts';
import { exportDataFile } from './dataExport.ts';
import { openIntakeSource } from './intakeSource.ts';
import { printReportPdf } from './reportPdf.ts';
import { fetchTreasuryPrices } from './treasuryPrices.ts';
import { handleTrusted } from './trusted.ts';

/**
 * Answers what the pages ask of the desktop itself, such as opening a file, printing, or clearing
 * the clipboard.
 */
export function registerDesktopBridge(
  { application, messages, dialogs, clipboard }: DesktopPlatform,
  pendingOpenFile: PendingOpenFile,
  aiConnections: AiConnectionOperations | null,
): void {
  // Opening, saving, listing and clearing share this one object, so they work on the same list.
  const recentFiles = loadRecentFiles(application.userDataFolder, application.facts.platform);
  // There is one controller for all pages, so a secret armed by one page replaces the one armed
  // before, and a disarm from any page applies to it.
  const clearing = createSensitiveClipboardClearController(clipboard);
  registerTeardown('sensitive-clipboard', () => clearing.wipeOnForcedExit());
  // An ordinary quit is held until the clear is done. The teardown above cannot wait, so it
  // empties the clipboard without comparing.
  holdQuitForSensitiveClipboard(application, clearing);

  handleTrusted(messages, DESKTOP_CHANNELS, {
    openPlanFile: ({ window }) => openPlanFile(window, dialogs, recentFiles),
    openRecentPlanFile: (_sender, path) => openRecentPlanFile(path, recentFiles),
    savePlanFile: ({ window }, content, options = {}) =>
      savePlanFile(content, options, window, dialogs, recentFiles),
    getPendingOpenPlanFile: () => pendingOpenFile.take(),
    listRecentPlanFiles: () => recentFiles.list(),
    clearRecentPlanFiles: () => recentFiles.clear(),

    exportDataFile: ({ window }, content, options) =>
      exportDataFile(content, options, window, dialogs),
    printReportPdf: ({ window }, options = {}) => printReportPdf(options, window, dialogs),
    openIntakeSource: ({ window }, intent) => openIntakeSource(intent, window, dialogs),
    fetchTreasuryPrices: (_sender, priceDateIso) => fetchTreasuryPrices(priceDateIso),

    // The default stands in for a delay that is left out.
    armSensitiveClipboardClear: (_sender, text, delayMs = SENSITIVE_CLIPBOARD_CLEAR_MS) =>
      clearing.arm(text, delayMs),
    disarmSensitiveClipboardClear: () => clearing.disarm(),
  });

  // With null, the channels for AI connections get no handlers here at all.
  if (aiConnections) registerAiConnectionHandlers(messages, aiConnections);
}
