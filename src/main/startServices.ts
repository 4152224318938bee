import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { inspect } from 'node:util';
import type { Application } from '#platform/application.ts';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS, type PowerState } from '#window-bridge/desktopApi.ts';
import { registerDesktopBridge } from './ipc/desktopBridge.ts';
import { registerInactivityLock } from './lock/inactivityLock.ts';
import { type CrashLogger, createCrashLogger, type LogCrashEvent } from './log/crashLog.ts';
import type { OptionalServices, WhenWindowIsThere } from './optionalServices.ts';
import { registerPlanCopies } from './planCopies/register.ts';
import type { PendingOpenFile } from './planFiles/pendingOpenFile.ts';
import { installPlannerProtocol, PLANNER_URL } from './planner-serving/appProtocol.ts';
import { registerPresentationWindow } from './presentation/presentationWindow.ts';
import { holdQuitForDrains } from './quitDrain.ts';
import { runTeardown } from './teardown.ts';
import { registerUpdates } from './updates/register.ts';
import { createPrimaryWindow } from './windows/primaryWindow.ts';
import { getPrimaryWindow } from './windows/registry.ts';
import type { RendererRecovery } from './windows/rendererRecovery.ts';
import { tellPage } from './windows/tellPage.ts';

const PAGES_FOLDER = fileURLToPath(new URL('../../dist/pages', import.meta.url));

/**
 * Delays `whenWindowIsThere` after the page has loaded, so that the page can first get its data and
 * its fonts. The value is a choice.
 */
const FIRST_PAINT_MS = 300;

/**
 * Starts the program's services, and returns a function that creates the window. The order matters:
 * later steps use the results of earlier ones, and the log must be open before anything can fail.
 */
export function startServices(
  platform: DesktopPlatform,
  { keyProtection, library, integrations, aiConnections }: OptionalServices,
  recovery: RendererRecovery,
  pendingOpenFile: PendingOpenFile,
): () => AppWindow {
  const { application, appScheme, power } = platform;
  const { userDataFolder } = application;
  const crashLogger = createCrashLogger(join(userDataFolder, 'logs'));
  const logger = application.facts.packaged ? crashLogger : showingErrors(crashLogger);
  const { log } = logger;
  application.onAboutToQuit(() => runTeardown(log));
  application.onExiting(() => runTeardown(log));
  logProcessErrors(application, log);
  application.onQuitRequested(() => recovery.quitting());
  followLosses(application, log, recovery);

  keyProtection?.reportOsKeyProtection((probe) => log('os-key-protection-probe', probe));
  installPlannerProtocol(appScheme, PAGES_FOLDER);
  registerDesktopBridge(platform, pendingOpenFile, aiConnections);
  registerPlanCopies(platform);
  // The library opens while the window does. Meanwhile, requests to the library wait.
  const opening = library?.registerLibraryBridge(logger);
  const whenWindowIsThere = firstWindowOf(application);
  if (integrations) {
    const { whenIdle } = integrations.registerExternalIntegrationsBridge({
      log,
      library: () => library?.liveLibraryExportSourceHandle() ?? null,
      whenLibraryStarted: Promise.allSettled([opening]),
      whenWindowIsThere,
    });
    holdQuitForDrains(application, [whenIdle]);
  }
  const tellPowerState = (state: PowerState) =>
    tellPage(getPrimaryWindow(), DESKTOP_CHANNELS.onPowerState, state);
  power.onSuspend(() => tellPowerState('suspend'));
  power.onResume(() => tellPowerState('resume'));
  const inactivityLock = registerInactivityLock(platform);
  const presentation = registerPresentationWindow(platform, {
    appUrl: PLANNER_URL,
    inactivityLock,
  });
  registerUpdates(platform, log, keyProtection);
  aiConnections?.startActivePlanBridge(log, whenWindowIsThere);
  return () =>
    createPrimaryWindow(platform, { appUrl: PLANNER_URL, recovery, inactivityLock, presentation });
}

function firstWindowOf(application: Application): WhenWindowIsThere {
  const { promise, resolve } = Promise.withResolvers<void>();
  application.onWindowCreated((window) => {
    window.onLoadFinished(() => setTimeout(resolve, FIRST_PAINT_MS));
    window.onClosed(resolve);
  });
  application.onQuitRequested(() => resolve());
  return promise;
}

/**
 * Also writes errors to standard error, for people who run the program from its sources. The log
 * must not contain what an error says.
 */
function showingErrors(logger: CrashLogger): CrashLogger {
  const log: LogCrashEvent = (event, detail) => {
    logger.log(event, detail);
    if (detail instanceof Error) process.stderr.write(`${inspect(detail)}\n`);
  };
  return { ...logger, log };
}

function logProcessErrors(application: Application, log: LogCrashEvent): void {
  // The terminal that showed these lines may be gone. A line that nobody reads must not end the
  // program.
  process.stderr.on('error', () => {});
  process.on('uncaughtException', (error) => {
    log('uncaught-exception', error);
    application.exit(1);
  });
  process.on('unhandledRejection', (error) => log('unhandled-rejection', error));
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
