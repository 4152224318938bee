/*
 * Checks that a window whose page never appears is reported as a failed launch and counts as
 * closed, both when the browser refuses and when it stays silent.
 */
import { PassThrough } from 'node:stream';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test, vi } from 'vitest';
import { MessageHub } from '../messageHub.ts';
import type { BrowserProcess } from './browserProcess.ts';
import { BrowserWindows } from './browserWindows.ts';
import { DevtoolsConnection } from './devtoolsConnection.ts';
import { SchemeServer } from './schemeServer.ts';

test.each<[does: string, exitCode: number, openWindow: BrowserProcess['openWindow']]>([
  ['refuses', 21, (_address, failed) => failed(21)],
  ['never opens, because it hangs', 0, () => {}],
])('no program waits for a window that its browser %s', async (_does, exitCode, openWindow) => {
  // Only setTimeout is faked, so the streams and promises that start waits for still run.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const told = vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  onTestFinished(() => {
    vi.useRealTimers();
    told.mockRestore();
  });
  const toBrowser = new PassThrough();
  const fromBrowser = new PassThrough();
  // Answers each command with an empty result, without which start would never finish. The slice
  // removes the zero byte that ends a command.
  toBrowser.on('data', (text) => {
    const { id } = JSON.parse(String(text).slice(0, -1));
    fromBrowser.write(`${JSON.stringify({ id, result: {} })}\0`);
  });
  const browser: Pick<BrowserProcess, 'connection' | 'openWindow'> = {
    connection: new DevtoolsConnection(toBrowser, fromBrowser),
    openWindow,
  };
  const windows = new BrowserWindows(new MessageHub());
  await windows.start(browser as BrowserProcess, new SchemeServer());
  const losses = vi.fn();
  const allClosed = vi.fn();
  windows.onChildGone(losses);
  windows.onAllClosed(allClosed);
  const window = windows.create({
    bounds: { width: 800, height: 600 },
    bridgeScript: fileURLToPath(import.meta.url),
  });
  window.load('planner://app/');
  // Fires the time limit in both cases. After a refusal the window is no longer expected, so the
  // second call of failed does nothing and allClosed stays at one call.
  vi.advanceTimersByTime(60_000);
  expect(losses).toHaveBeenCalledWith({ type: 'browser', reason: 'launch-failed', exitCode });
  expect(told).toHaveBeenCalledWith('The browser could not open a window.\n');
  expect(allClosed).toHaveBeenCalledOnce();
  expect(window.isDestroyed).toBe(true);
});
