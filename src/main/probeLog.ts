import type { Application } from '#platform/application.ts';
import { formatDiagnosticStderr } from './log/crashEntry.ts';
import type { LogCrashEvent } from './log/crashLog.ts';

/**
 * With ZQ_PROBE_LOG=1, writes to standard error what happens to the application and its windows.
 * Returns a function that writes further lines, or does nothing if the variable is not set.
 */
export function startProbeLog(application: Application): LogCrashEvent {
  if (process.env['ZQ_PROBE_LOG'] !== '1') return () => {};
  const probe: LogCrashEvent = (event, detail) => {
    process.stderr.write(formatDiagnosticStderr(event, detail));
  };
  application.onAllWindowsClosed(() => probe('probe.window-all-closed'));
  application.onQuitCalled(() => probe('probe.app-quit'));
  application.onExitCalled((exitCode) => probe('probe.app-exit', { exitCode }));
  application.onQuitRequested(() => probe('probe.before-quit'));
  application.onAboutToQuit(() => probe('probe.will-quit'));
  application.onWindowCreated((window) => {
    probe('probe.browser-window-created');
    window.onReadyToShow(() => probe('probe.ready-to-show'));
    window.onClosed(() => probe('probe.window-closed'));
    window.onConsoleMessage((message) => probe('probe.renderer-console', message));
  });
  application.onPageGone((loss) => probe('probe.render-process-gone', loss));
  application.onChildGone((loss) => probe('probe.child-process-gone', loss));
  application.onPageLoadFailed(() => probe('probe.did-fail-load'));
  return probe;
}
