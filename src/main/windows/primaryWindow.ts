import { fileURLToPath } from 'node:url';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow, NavigationStart } from '#platform/windows.ts';
import { getPrimaryWindow, setPrimaryWindow } from './registry.ts';
import type { RendererRecovery } from './rendererRecovery.ts';
import { openSystemBrowser } from './systemBrowser.ts';
import {
  DEFAULT_WINDOW_SIZE,
  loadWindowState,
  MIN_WINDOW_SIZE,
  saveWindowState,
} from './windowState.ts';

const BRIDGE_SCRIPT = fileURLToPath(
  new URL('../../../dist/bridges/plannerBridge.js', import.meta.url),
);

export interface PrimaryWindowSurroundings {
  readonly appUrl: string;
  readonly recovery: RendererRecovery;
  readonly inactivityLock: FirstShowingGate;
  readonly presentation: PresentationController;
}

/**
 * What a window needs of the inactivity lock: its page must know whether the program is locked
 * before anybody sees it.
 */
export interface FirstShowingGate {
  bootArguments(): readonly string[];
  gateShow(window: AppWindow, show: () => void): void;
}

/** Ends the presentation when the window that controls it closes, or loads its page anew. */
export interface PresentationController {
  primaryWindowClosing(): void;
}

/**
 * Opens the planner's window where it stood last, if that place is still on a display. The window
 * shows once its page is there.
 */
export function createPrimaryWindow(
  { application, windows, displays, outsideAddresses }: DesktopPlatform,
  { appUrl, recovery, inactivityLock, presentation }: PrimaryWindowSurroundings,
): AppWindow {
  presentation.primaryWindowClosing();
  recovery.windowCreated();
  const state = loadWindowState(application.userDataFolder, displays.all);
  const window = windows.create({
    bounds: state?.bounds ?? DEFAULT_WINDOW_SIZE,
    minimumSize: MIN_WINDOW_SIZE,
    bridgeScript: BRIDGE_SCRIPT,
    pageArguments: inactivityLock.bootArguments(),
  });
  setPrimaryWindow(window);

  window.onNavigationStart((navigation) =>
    handlePrimaryDocumentNavigation(navigation, presentation),
  );
  if (state?.isMaximized) window.maximize();
  window.onReadyToShow(() => inactivityLock.gateShow(window, () => window.show()));
  window.onClose(() => {
    recovery.windowClosing();
    presentation.primaryWindowClosing();
    // A window that was never shown has no position to save. One that the lock has hidden keeps the
    // position that was saved before.
    if (window.isVisible) saveWindowState(application.userDataFolder, window);
  });
  window.onClosed(() => {
    if (getPrimaryWindow() === window) setPrimaryWindow(null);
  });
  window.onUnresponsive(() => {
    if (getPrimaryWindow() === window) recovery.unresponsive();
  });
  window.onNewWindowAsked((address) => openSystemBrowser(address, outsideAddresses));
  window.onNavigationAsked(({ address, cancel }) => {
    if (!isPrimaryNavigationAllowed(address, appUrl)) cancel();
  });
  window.load(appUrl);
  return window;
}

/**
 * Ends the presentation when the planner's page starts anew. Otherwise the client's display could
 * stay open after the meeting.
 */
function handlePrimaryDocumentNavigation(
  { mainFrame, sameDocument }: NavigationStart,
  presentation: PresentationController,
): void {
  if (mainFrame && !sameDocument) presentation.primaryWindowClosing();
}

/** Whether an address belongs to the planner's own pages. The window navigates to no others. */
export function isPrimaryNavigationAllowed(address: string, appUrl: string): boolean {
  const target = URL.parse(address);
  const app = new URL(appUrl);
  return target?.protocol === app.protocol && target.host === app.host;
}
