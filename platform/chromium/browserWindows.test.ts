import { PassThrough } from 'node:stream';
import { fileURLToPath } from 'node:url';
import { expect, test, vi } from 'vitest';
import { MessageHub } from '../messageHub.ts';
import type { BrowserProcess } from './browserProcess.ts';
import { BrowserWindows } from './browserWindows.ts';
import { DevtoolsConnection } from './devtoolsConnection.ts';
import { SchemeServer } from './schemeServer.ts';

test('a window that the browser cannot open closes, so that no program stays without one', async () => {
  const toBrowser = new PassThrough();
  const fromBrowser = new PassThrough();
  toBrowser.on('data', (text) => {
    const { id } = JSON.parse(String(text).slice(0, -1));
    fromBrowser.write(`${JSON.stringify({ id, result: {} })}\0`);
  });
  const browser: Pick<BrowserProcess, 'connection' | 'openWindow'> = {
    connection: new DevtoolsConnection(toBrowser, fromBrowser),
    openWindow: (_address, failed) => failed(21),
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
  expect(losses).toHaveBeenCalledWith({ type: 'browser', reason: 'launch-failed', exitCode: 21 });
  expect(allClosed).toHaveBeenCalledOnce();
  expect(window.isDestroyed).toBe(true);
});
