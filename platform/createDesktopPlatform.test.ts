import { subscribe } from 'node:diagnostics_channel';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { SchemeAnswer } from './appScheme.ts';
import type { BrowserWindows } from './chromium/browserWindows.ts';
import type { DevtoolsConnection, DevtoolsSession } from './chromium/devtoolsConnection.ts';
import { createDesktopPlatform } from './createDesktopPlatform.ts';
import type { DesktopPlatform } from './desktopPlatform.ts';
import type { MessageSender } from './messages.ts';
import { openVirtualDisplay } from './testing/virtualDisplay.ts';
import type { AppWindow } from './windows.ts';

const FILES: Record<string, [type: string, text: string]> = {
  '/': ['text/html', '<title>Test</title><script type="module" src="/page.js"></script>'],
  '/page.js': [
    'text/javascript',
    `const worker = new Worker('/worker.js', { type: 'module' });
     const answer = new Promise((done) => worker.onmessage = (event) => done(event.data));
     const kept = localStorage.getItem('kept');
     localStorage.setItem('kept', 'yes');
     bridge.subscribe('test:run', async ({ id, script }) => {
       const value = await new (async () => {}).constructor(script)().catch(String);
       bridge.send('test:ran', { id, value });
     });
     bridge.send('test:started', {
       greeting: bridge.greeting, worker: await answer, kept, isSecureContext,
       leftovers: typeof platformPost,
     });`,
  ],
  '/worker.js': [
    'text/javascript',
    `import { part } from '/part.js'; postMessage(part + await (await fetch('/data.txt')).text());`,
  ],
  '/part.js': ['text/javascript', `export const part = 'imported and ';`],
  '/data.txt': ['text/plain', 'fetched'],
};

let folder: string;
let display: Awaited<ReturnType<typeof openVirtualDisplay>>;
let platform: DesktopPlatform;
let browser: DevtoolsSession;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'platform-'));
  display = await openVirtualDisplay();
  process.env['DISPLAY'] = display.name;
  await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      outDir: folder,
      target: 'esnext',
      lib: {
        entry: join(import.meta.dirname, 'page/bridgeForTests.ts'),
        name: 'bridge',
        formats: ['iife'],
        fileName: () => 'bridge.js',
      },
    },
  });
  platform = createDesktopPlatform({ name: 'Platform test', version: '1' });
  platform.application.moveUserDataFolder(join(folder, 'user-data'));
  platform.appScheme.register('planner');
  platform.appScheme.handle(async ({ host, pathname }): Promise<SchemeAnswer> => {
    const [type, text] = (host === 'app' && FILES[pathname]) || ['text/plain', ''];
    return { status: text ? 200 : 404, headers: { 'Content-Type': type }, body: text };
  });
  platform.messages.handleBlocking('test:greeting', (sender, pageArguments) => ({
    pageArguments,
    from: sender.frameAddress,
  }));
  subscribe('platform.browser-connected', (connection) => {
    browser = (connection as DevtoolsConnection).browser;
  });
  await platform.application.whenReady();
}, 60_000);

afterEach(async () => {
  for (const window of platform.windows.all) window.close();
  await expect.poll(() => platform.windows.all).toEqual([]);
});

afterAll(async () => {
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const processId = processInfo.find(({ type }) => type === 'browser')?.id ?? 0;
  await browser.send('Browser.close');
  // It writes its profile to the last moment.
  await vi.waitFor(() => expect(() => process.kill(processId, 0)).toThrow(), { timeout: 5_000 });
  rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 200 });
  display.close();
});

async function openTestWindow(): Promise<{ window: AppWindow; started: unknown }> {
  const started = next('test:started');
  const window = platform.windows.create({
    bounds: { x: 60, y: 40, width: 800, height: 600 },
    bridgeScript: join(folder, 'bridge.js'),
    pageArguments: ['--first', '--second'],
  });
  const ready = new Promise<void>((done) => window.onReadyToShow(done));
  window.load('planner://app/');
  await ready;
  return { window, started: await started };
}

function next(channel: string): Promise<unknown> {
  return new Promise((done) => {
    const stop = platform.messages.onSent(channel, (_sender, value) => {
      stop();
      done(value);
    });
  });
}

let lastScript = 0;

/** Runs a script in the page of a window and answers with what it returns. */
function run(window: AppWindow, script: string): Promise<unknown> {
  lastScript += 1;
  const id = lastScript;
  window.send('test:run', { id, script });
  return new Promise((done) => {
    const stop = platform.messages.onSent('test:ran', (_sender, answer) => {
      if ((answer as { id: number }).id !== id) return;
      stop();
      done((answer as { value: unknown }).value);
    });
  });
}

test('serves pages and workers at a secure origin whose storage lasts, behind the bridge', async () => {
  const first = await openTestWindow();
  expect(first.started).toEqual({
    greeting: { pageArguments: ['--first', '--second'], from: 'planner://app/' },
    worker: 'imported and fetched',
    kept: null,
    isSecureContext: true,
    leftovers: 'undefined',
  });
  const second = await openTestWindow();
  expect(second.started).toMatchObject({ kept: 'yes' });
});

test('answers requests in order, with values, bytes and the exact text of an error', async () => {
  const { window } = await openTestWindow();
  const order: unknown[] = [];
  platform.messages.handle('test:echo', async (sender: MessageSender, value) => {
    order.push(value instanceof Uint8Array ? value.length : sender.frameAddress);
    return { value };
  });
  platform.messages.handle('test:refuse', () => {
    throw new Error('Die Datei „Plan“ fehlt');
  });
  platform.messages.handle('test:uncopied', () => new Map());
  const answer = await run(
    window,
    `const bytes = new Uint8Array(4_000_000).fill(7);
     const [a, b] = await Promise.all([
       bridge.request('test:echo', bytes), bridge.request('test:echo', undefined)]);
     const refusal = await bridge.request('test:refuse').catch((error) => error.message);
     const lost = await bridge.request('test:uncopied').catch((error) => error.message);
     return [a.value.length, a.value[3_999_999], 'value' in b, b.value, refusal, lost];`,
  );
  expect(answer).toEqual([
    4_000_000,
    7,
    true,
    undefined,
    'Die Datei „Plan“ fehlt',
    expect.stringContaining('cannot carry a Map'),
  ]);
  expect(order).toEqual([4_000_000, 'planner://app/']);
});

test('a listener that fails keeps no message from the others', async () => {
  const { window } = await openTestWindow();
  await run(window, `bridge.subscribe('test:fail', () => { throw new Error('page fault'); });`);
  window.send('test:fail');
  expect(await run(window, 'return 1')).toBe(1);
});

test('keeps a page from leaving and from opening windows, and tells where it wanted to go', async () => {
  const { window } = await openTestWindow();
  const asked: string[] = [];
  window.onNavigationAsked(({ address, cancel }) => {
    asked.push(address);
    cancel();
  });
  window.onNewWindowAsked((address) => asked.push(address));
  const count = platform.windows.all.length;
  // Moves within the document, and must not pass for the permission to leave it.
  window.load('planner://app/#part');
  await run(window, `location.href = 'https://example.com/away';`);
  await expect.poll(() => asked).toEqual(['https://example.com/away']);
  await run(window, `open('https://example.com/beside');`);
  await expect
    .poll(() => asked)
    .toEqual(['https://example.com/away', 'https://example.com/beside']);
  expect(await run(window, 'return document.title')).toBe('Test');
  expect(platform.windows.all.length).toBe(count);
});

test('shows a hidden window where it was asked to stand', async () => {
  const { window } = await openTestWindow();
  const place = 'return [screenX, screenY, outerWidth, outerHeight, document.visibilityState]';
  expect(await run(window, place)).toContain('hidden');
  window.show();
  await expect.poll(() => run(window, place)).toEqual([60, 40, 800, 600, 'visible']);
  window.setBounds({ x: 100, y: 90, width: 900, height: 700 });
  await expect.poll(() => run(window, place)).toEqual([100, 90, 900, 700, 'visible']);
  expect(String.fromCharCode(...(await window.printToPdf(PDF)).slice(0, 5))).toBe('%PDF-');
});

const PDF = {
  pageSize: 'A4',
  marginsInInches: { top: 0.5, bottom: 0.6, left: 0.5, right: 0.5 },
  background: true,
  headerHtml: '<span></span>',
  footerHtml: '<span></span>',
} as const;

test.each(['program', 'page'])(
  'a window closed by the %s sends its last words first',
  async (by) => {
    const { window } = await openTestWindow();
    const events: unknown[] = [];
    const stop = platform.messages.onSent('test:last-words', (_sender, words) => {
      events.push((words as string).length);
    });
    const closed = new Promise<void>((done) => window.onClosed(done));
    window.onClose(() => events.push('close', window.bounds.width));
    window.onClosed(() => events.push('closed', window.isDestroyed));
    if (by === 'page') await run(window, 'setTimeout(close, 10)');
    else window.close();
    await closed;
    stop();
    expect(events).toEqual([300_000, 'close', 800, 'closed', true]);
  },
);

test('closing all windows waits for what their pages asked at the end', async () => {
  const { window } = await openTestWindow();
  let isSaved = false;
  platform.messages.handle('test:save', async () => {
    await new Promise((done) => setTimeout(done, 100));
    isSaved = true;
  });
  await run(window, `addEventListener('pagehide', () => bridge.request('test:save'))`);
  await (platform.windows as BrowserWindows).closeAll();
  expect(isSaved).toBe(true);
});

test('reports a page whose process is gone, and brings it back', async () => {
  const { window } = await openTestWindow();
  const gone = new Promise((done) => platform.application.onPageGone(done));
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  for (const { id, type } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL');
  expect(await gone).toMatchObject({ window, reason: 'killed', exitCode: 9 });
  const started = next('test:started');
  window.reload();
  expect(await started).toMatchObject({ kept: 'yes' });
});
